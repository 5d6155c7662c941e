import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { VehicleChip, VehicleOwner } from '../../protocol/security/vehicles.ts';
import { check_not_empty, fullName } from '../../protocol/values.ts';
import { ink } from './colors.ts';
import { Row } from './list.tsx';
import { Avatar, CallButton, type PersonLike } from './people.tsx';
import { listOf } from './responses.ts';
import { useTheme } from './role.tsx';
import { s, space } from './theme.ts';
import { VehicleIcon } from './vehicles.tsx';

type OwnerRowProps = {
  owner: PersonLike & Pick<VehicleOwner, 'show_number' | 'vehicle'>;
  /** The number to call. Without one there is no phone button. */
  contact?: string;
  badge?: ReactNode;
  onPress?: () => void;
};

/** A person with their unit and a chip for each vehicle. */
export function OwnerRow({ owner, contact, badge, onPress }: OwnerRowProps) {
  const theme = useTheme();
  return (
    <Row left={<Avatar person={owner} />} beside={<CallButton person={{ ...owner, contact }} />} onPress={onPress}>
      <Text style={theme.cardTitle}>{check_not_empty(owner.first_name) ? fullName(owner) : 'No Name'}</Text>
      <View style={[s.row, s.wrap, styles.unit]}>
        <Text style={[theme.cardLabel, s.shrink]}>{owner.show_number}</Text>
        {badge}
      </View>
      <VehicleChips vehicles={listOf(owner.vehicle)} />
    </Row>
  );
}

/** Each vehicle's icon and number on the colour of its type. */
export function VehicleChips({ vehicles }: { vehicles: VehicleChip[] }) {
  const theme = useTheme();
  return (
    <View style={[s.wrap, styles.chips]}>
      {vehicles.map(({ number, icon, vcolor }, index) => (
        <View key={index} style={[s.row, styles.chip, { backgroundColor: vcolor || ink.normal }]}>
          <VehicleIcon icon={icon} mode="lists" styles={theme.vehicle_list_icon} />
          <Text style={[theme.notify_text, s.shrink]}>{number}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  unit: { columnGap: space.small },
  chips: { gap: 6, marginTop: space.tiny },
  chip: { maxWidth: '100%', gap: 6, paddingHorizontal: space.small, paddingVertical: space.tiny, borderRadius: 5 },
});
