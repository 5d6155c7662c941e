import { useState } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { IMAGE_URL } from '../../protocol/pictures.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { numberUnits, readWing, type Wing } from '../../protocol/units.ts';
import { toNumber } from '../../protocol/values.ts';
import { WINGS_SAVE_URL, type WingSetUp } from '../../protocol/wings.ts';
import { FormPage, Heading, TextField, useForm } from '../common/form.tsx';
import { useAction } from '../common/loading.ts';
import { useBackKey, useNavigation } from '../common/navigation.tsx';
import { IconButton, Press } from '../common/press.tsx';
import { useTheme } from '../common/role.tsx';
import { s } from '../common/theme.ts';

const floors = { total_floor: 'Total Floor', max_unit_per_floor: 'Maximum Unit Per Floor' };

/** What the first step asks for, by the kind of wing. */
const kinds = {
  building: { dimensions: floors, heading: 'Choose Number Format from below Example', formats: [1, 2, 3, 4, 5] },
  row: { dimensions: { max_unit_per_floor: 'Total Unit' }, heading: 'Choose Number Format', formats: [1, 2] },
  commercial: { dimensions: floors, heading: 'Choose Number Format', formats: [1, 2] },
};
type Kind = keyof typeof kinds;

const formats: Record<number, { picture: string; words: string }> = {
  1: { picture: 'box.jpg', words: '101, 102, next floor 201, 202' },
  2: { picture: 'box1.jpg', words: '1, 2, 3 from one floor to the next' },
  3: { picture: 'box2.jpg', words: 'G1, G2 on the ground, next floor 101, 102' },
  4: { picture: 'NewBox.jpg', words: 'G1, G2 on the ground, 1, 2, 3 above' },
  5: { picture: 'NewBOX2.jpg', words: '101, 201, next floor 102, 202' },
};

const newWing = { id: 0, name: '', number_format: 1, is_setup: 0, is_custom: 0 };

/**
 * A wing in the making, in a copy: first its name, dimensions and number format, then its units. A wing that has its
 * floors opens at the units.
 */
export function useSetUp(sent: Partial<Wing> | undefined, kind: Kind, title: string) {
  const { navigate } = useNavigation();
  const [wing, setWing] = useState(() => numberUnits(readWing(sent?.id ? sent : newWing), kind));
  const [isNew] = useState(!wing.total_floor);
  const [step, setStep] = useState(isNew ? 1 : 2);
  const form = useForm({
    name: wing.name,
    total_floor: String(wing.total_floor || ''),
    max_unit_per_floor: String(wing.max_unit_per_floor || ''),
    number_format: wing.number_format,
  });
  const entered = {
    ...form.values,
    total_floor: kind === 'row' ? 1 : toNumber(form.values.total_floor),
    max_unit_per_floor: toNumber(form.values.max_unit_per_floor),
  };
  const action = useAction(WINGS_SAVE_URL, {
    title,
    silent: step === 1,
    done: ({ wing: { id }, route }) => {
      if (step === 2) return navigate((route ?? 'Wings') as RouteName, { refresh: true });
      const keeps = wing.total_floor === entered.total_floor && wing.max_unit_per_floor === entered.max_unit_per_floor;
      const floor_info = keeps ? wing.floor_info : [];
      setWing(numberUnits(readWing({ ...wing, ...entered, id, floor_info }), kind));
      setStep(2);
    },
  });
  const save = (steps: Pick<WingSetUp, 'step1' | 'step2'> = {}) =>
    action.run(step === 1 ? { ...wing, ...entered, floor_info: [], ...steps } : { ...wing, ...steps });
  const leave = () => navigate('Wings', { refresh: true });
  const back = () => (step === 2 && isNew ? setStep(1) : leave());
  useBackKey(back);
  return { kind, wing, setWing, isNew, step, setStep, form, save, busy: action.busy, leave, back };
}
export type SetUp = ReturnType<typeof useSetUp>;

export const BackToWings = ({ back }: Pick<SetUp, 'back'>) => (
  <IconButton icon="chevron-left" label="Back" onPress={back} />
);

/** The first step. A finished wing keeps its dimensions. */
export function WingForm({ title, setUp, onSave }: { title: string; setUp: SetUp; onSave: () => void }) {
  const theme = useTheme();
  const { kind, wing, form, busy, back } = setUp;
  const { dimensions, heading, formats: offered } = kinds[kind];
  const format = form.of('number_format');
  return (
    <FormPage title={title} left={<BackToWings back={back} />} busy={busy} saveText="Next" onSave={onSave}>
      <TextField label="Name" most={30} {...form.of('name')} />
      {(Object.entries(dimensions) as [keyof typeof floors, string][]).map(([key, label]) =>
        wing.is_setup ? (
          <Text key={key} style={theme.cardTitle}>{`${label} : ${wing[key]}`}</Text>
        ) : (
          <TextField key={key} label={label} kind="digits" most={3} {...form.of(key)} />
        ),
      )}
      <Heading text={heading} />
      <View role="radiogroup" style={[s.wrap, s.gap]}>
        {offered.map(id => (
          <Press
            key={id}
            role="radio"
            label={formats[id].words}
            checked={format.value === id}
            onPress={() => format.onChange(id)}
            style={[format.value === id ? theme.active_choose_format : theme.choose_format, styles.format]}
          >
            <Image source={{ uri: IMAGE_URL + formats[id].picture }} resizeMode="contain" style={styles.picture} />
          </Press>
        ))}
      </View>
    </FormPage>
  );
}

const styles = StyleSheet.create({
  format: { width: '31%' },
  picture: { width: '94%', height: '94%' },
});
