import { memo } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { unitName, unitStatus, withStatus, type Unit, type Wing } from '../../protocol/units.ts';
import { FormPage } from '../common/blocks/form.tsx';
import { Press } from '../common/blocks/press.tsx';
import { Empty } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useStableCallback } from '../common/society/unit-grid.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { useSetUp, WingForm } from './wing-setup.tsx';

const isLive = ({ status }: Unit) => status !== unitStatus.noUnit && status !== unitStatus.closed;

/** A simpler set-up for a commercial wing: each position either has a unit or has none. */
export function AdminManageCommercialWings({ route }: ScreenProps<{ data: Wing }>) {
  const setUp = useSetUp(route.params.data, 'commercial', 'Commercial');
  const { wing, setWing, step, busy, back } = setUp;
  const tap = useStableCallback((unit: Unit, floor: number, position: number) =>
    setWing(before => withStatus(before, floor, position, isLive(unit) ? unitStatus.noUnit : unitStatus.owner)),
  );
  if (step === 1) return <WingForm title="Commercial" setUp={setUp} onSave={() => setUp.save()} />;
  return (
    <FormPage title="Commercial" onBack={back} busy={busy} saveText="Next" onSave={() => setUp.save()}>
      {!wing.total_floor && <Empty text="This wing has no floors yet." />}
      {wing.floor_info.map((units, floor) => (
        <Floor key={floor} name={wing.name} units={units} floor={floor} onPress={tap} />
      ))}
    </FormPage>
  );
}

type FloorProps = {
  name: string;
  units: readonly Unit[];
  floor: number;
  onPress: (unit: Unit, floor: number, position: number) => void;
};

const Floor = memo(function Floor({ name, units, floor, onPress }: FloorProps) {
  const theme = useTheme();
  return (
    <View style={s.gap}>
      <Text style={theme.textLabel}>Floor {floor + 1}</Text>
      <ScrollView horizontal contentContainerStyle={s.gap}>
        {units.map((unit, position) => (
          <Press
            key={position}
            role="checkbox"
            label={unitName({ name }, unit)}
            checked={isLive(unit)}
            onPress={() => onPress(unit, floor, position)}
            style={s.touch}
          >
            <Text style={isLive(unit) ? theme.live_unit : theme.dead_unit}>{unitName({ name }, unit)}</Text>
          </Press>
        ))}
      </ScrollView>
    </View>
  );
});
