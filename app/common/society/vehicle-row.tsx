import { StyleSheet, Text, View } from 'react-native';
import { visitorKind } from '../../../protocol/facilities/search.ts';
import type { VehicleChip, VehicleOwner } from '../../../protocol/security/vehicles.ts';
import { check_not_empty, fullName, same } from '../../../protocol/values.ts';
import { Row, Tag } from '../blocks/list.tsx';
import { listOf } from '../requests/responses.ts';
import { ink } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Avatar, CallButton, type PersonLike } from './people.tsx';
import { VehicleIcon } from './vehicles.tsx';

type OwnerRowProps = {
  owner: PersonLike & Pick<VehicleOwner, 'country_code_1' | 'show_number' | 'vehicle' | 'is_visitor' | 'visitor_color'>;
  /** The number to call. Without one there is no phone button. */
  contact?: string;
  /** In a search, a tag tells members from visitors. */
  tagged?: boolean;
  onPress?: () => void;
};

/** A person with their unit and a chip for each vehicle. */
export function OwnerRow({ owner, contact, tagged, onPress }: OwnerRowProps) {
  const theme = useTheme();
  return (
    <Row left={<Avatar person={owner} />} beside={<CallButton person={{ ...owner, contact }} />} onPress={onPress}>
      <Text style={theme.cardTitle}>{check_not_empty(owner.first_name) ? fullName(owner) : 'No Name'}</Text>
      <View style={[s.row, s.wrap, styles.unit]}>
        <Text style={[theme.cardLabel, s.shrink]}>{owner.show_number}</Text>
        {tagged && <KindTag {...owner} />}
      </View>
      <VehicleChips vehicles={listOf(owner.vehicle)} />
    </Row>
  );
}

function KindTag({ is_visitor, visitor_color }: OwnerRowProps['owner']) {
  const theme = useTheme();
  if (is_visitor === undefined) return <Tag text="Member" color={theme.credit_color} />;
  return <Tag text={same(is_visitor, visitorKind.other) ? 'Other' : 'Guest'} color={visitor_color || undefined} />;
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
