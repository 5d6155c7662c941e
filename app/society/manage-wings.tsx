import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { changesOf, nextStatus, withStatus, type SentWing, type Unit, type UnitLegend } from '../../protocol/units.ts';
import { FootButton } from '../common/blocks/form.tsx';
import { IconButton, Press } from '../common/blocks/press.tsx';
import { Frame } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import type { PasswordAskRequest } from '../common/society/password-ask.tsx';
import { Floors, Legend, useStableCallback } from '../common/society/unit-grid.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { useSetUp, WingForm } from './wing-setup.tsx';

type Props = ScreenProps<{ data: SentWing; legend: UnitLegend[] }>;

export const AdminManageApartmentWings = (props: Props) => <ManageWing {...props} kind="building" />;
export const AdminManageSocietyWings = (props: Props) => <ManageWing {...props} kind="row" />;

/** Sets up a wing. Status changes to a finished wing are saved by the confirmation screen only. */
function ManageWing({ kind, navigation, route }: Props & { kind: 'building' | 'row' }) {
  const theme = useTheme();
  const { data, legend = [] } = route.params;
  const setUp = useSetUp(data, kind, 'Wing');
  const { wing, isNew, step, form, busy } = setUp;
  // The status that each tapped unit had before its first tap, by unit id.
  const [before, setBefore] = useState<Record<number, number>>({});
  const tap = useStableCallback((unit: Unit, floor: number, position: number) => {
    if (unit.id) setBefore(known => ({ [unit.id!]: unit.status, ...known }));
    setUp.setWing(held => withStatus(held, floor, position, nextStatus(unit.status, legend)));
  });

  if (step === 1) {
    const title = kind === 'row' ? 'Wing' : `Wing - ${form.values.name}`;
    return <WingForm title={title} setUp={setUp} onSave={() => setUp.save({ step1: true, step2: 0 })} />;
  }
  const save = () => {
    if (!wing.is_setup) return void setUp.save({ step1: false, step2: 1 });
    const changed = Object.entries(before).map(([id, status]): [number, number] => [Number(id), status]);
    if (!changed.length) return setUp.leave();
    const formData = { ...wing, step1: false, step2: 1 as const, changed };
    navigation.navigate('WingConfirmation', { formData, confirmation_str: changesOf(wing, before, legend) });
  };
  const again = async () => {
    if (await confirm('Wing', setUpAgain)) {
      const action: PasswordAskRequest = { id: wing.id as number, type: 'manage_wing_reset', navigate: 'Wings' };
      navigation.navigate('PasswordAsk', { data: { ...wing, ...action } });
    }
  };
  return (
    <Frame
      title="Wing"
      onBack={setUp.back}
      saving={busy}
      right={!isNew && <IconButton icon="pencil" label="Edit" onPress={() => setUp.setStep(1)} />}
      footer={<FootButton text={wing.is_setup ? 'Continue' : 'Save'} busy={busy} onPress={save} />}
    >
      <View style={[s.between, styles.top]}>
        <Text style={[theme.cardLabel, s.fill]}>{`Tap a unit of ${wing.name} to change its status.`}</Text>
        {!!wing.is_setup && !!wing.is_reset && (
          <Press role="link" onPress={again} style={s.touch}>
            <Text style={theme.moreTitle}>Setup Again?</Text>
          </Press>
        )}
      </View>
      <Legend legend={legend} />
      <Floors floors={wing.floor_info} legend={legend} rows={kind === 'row'} withClosed onPress={tap} />
    </Frame>
  );
}

const setUpAgain = "Do you want to setup again? \n\nThis will removed your current setup and can't be recover again.";

const styles = StyleSheet.create({ top: { minHeight: 52, paddingHorizontal: space.large } });
