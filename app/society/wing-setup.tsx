import { useState } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { IMAGE_URL } from '../../protocol/pictures.ts';
import { WINGS_SAVE_URL, type WingSetUp } from '../../protocol/society/wings.ts';
import { numberUnits, readWing, type SentWing } from '../../protocol/units.ts';
import { toNumber } from '../../protocol/values.ts';
import { FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { Press } from '../common/blocks/press.tsx';
import { useBackKey, useNavigation } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { openNextRoute } from './onward.ts';

const floors = { total_floor: 'Total Floor', max_unit_per_floor: 'Maximum Unit Per Floor' };

const byFloor = '101, 102, next floor 201, 202';

/** The fields of step 1 for each kind of wing. `formats` describes the number formats 1, 2, … in that order. */
const kinds = {
  building: {
    dimensions: floors,
    heading: 'Choose Number Format from below Example',
    formats: [
      byFloor,
      '1, 2, 3 from the top floor down',
      'G1, G2 on the ground, next floor 101, 102',
      'G1, G2 on the ground, 1, 2, 3 from the top floor down',
      '101, 201, next floor 102, 202',
    ],
  },
  row: {
    dimensions: { max_unit_per_floor: 'Total Unit' },
    heading: 'Choose Number Format',
    formats: ['101, 102, 103 along the row', '1, 2, 3 along the row'],
  },
  commercial: {
    dimensions: floors,
    heading: 'Choose Number Format',
    formats: [byFloor, '1, 2, 3 from the lowest floor up'],
  },
};
type Kind = keyof typeof kinds;

const pictures = ['box.jpg', 'box1.jpg', 'box2.jpg', 'NewBox.jpg', 'NewBOX2.jpg'];

const renumbering =
  'All units of this wing get new numbers. Members stay where they are on the drawing, so each gets the number that is drawn there. Is that what you want?';

const newWing = { id: 0, name: '', number_format: 1, is_setup: 0, is_custom: 0 };

/**
 * The state of a wing set-up, held in a copy of the wing. Step 1 edits its name, dimensions and number format, step 2
 * its units. A wing that already has floors opens at step 2.
 */
export function useSetUp(sent: Partial<SentWing> | undefined, kind: Kind, title: string) {
  const navigation = useNavigation();
  const [wing, setWing] = useState(() => numberUnits(readWing(sent?.id ? sent : newWing), kind));
  const [isNew] = useState(kind === 'commercial' ? !wing.id : !wing.total_floor);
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
  const leave = (route = 'Wings') => openNextRoute(navigation, route);
  const isInUse = wing.is_setup && !wing.is_reset;
  const renumbers = step === 1 && isInUse && !wing.is_custom && entered.number_format !== wing.number_format;
  const action = useAction(WINGS_SAVE_URL, {
    title,
    question: renumbers ? renumbering : undefined,
    silent: step === 1,
    done: ({ wing: { id }, route }) => {
      if (step === 2) return leave(kind === 'commercial' ? 'Wings' : route);
      const floor_info = wing.is_setup || kind === 'commercial' ? wing.floor_info : [];
      // Whoever comes back to step 1 saves over their own values.
      setWing(numberUnits(readWing({ ...wing, ...entered, id, floor_info, version: undefined }), kind));
      setStep(2);
    },
  });
  // A server may store the grid that comes with step 1, so a finished wing must never post an empty one.
  const firstStep = { ...wing, ...entered, floor_info: wing.is_setup ? wing.floor_info : [] };
  const save = (steps: Pick<WingSetUp, 'step1' | 'step2'> = {}) =>
    action.run({ ...(step === 1 ? firstStep : wing), ...steps });
  const back = () => (step === 2 && isNew ? setStep(1) : leave());
  useBackKey(back);
  return { kind, wing, setWing, isNew, step, setStep, form, save, busy: action.busy, leave, back };
}
type SetUp = ReturnType<typeof useSetUp>;

/** Step 1. The dimensions are read-only for a wing that was opened with floors. */
export function WingForm({ title, setUp, onSave }: { title: string; setUp: SetUp; onSave: () => void }) {
  const theme = useTheme();
  const { kind, wing, isNew, form, busy, back } = setUp;
  const { dimensions, heading, formats } = kinds[kind];
  const format = form.of('number_format');
  return (
    <FormPage title={title} onBack={back} busy={busy} saveText="Next" onSave={onSave}>
      <TextField label="Name" max={30} {...form.of('name')} />
      {(Object.entries(dimensions) as [keyof typeof floors, string][]).map(([key, label]) =>
        isNew ? (
          <TextField key={key} label={label} kind="digits" max={3} {...form.of(key)} />
        ) : (
          <Text key={key} style={theme.cardTitle}>{`${label} : ${wing[key]}`}</Text>
        ),
      )}
      <Heading text={heading} />
      <View role="radiogroup" aria-label={heading} style={[s.wrap, s.gap]}>
        {formats.map((description, at) => {
          const checked = format.value === at + 1;
          return (
            <Press
              key={description}
              role="radio"
              label={description}
              checked={checked}
              onPress={() => format.onChange(at + 1)}
              style={[checked ? theme.active_choose_format : theme.choose_format, styles.format]}
            >
              <Image source={{ uri: IMAGE_URL + pictures[at] }} resizeMode="contain" style={styles.picture} />
            </Press>
          );
        })}
      </View>
      <Text style={theme.cardLabel}>{formats[format.value - 1]}</Text>
    </FormPage>
  );
}

const styles = StyleSheet.create({
  format: { width: '31%', maxWidth: 128, borderWidth: 3, borderRadius: space.medium },
  picture: { width: '94%', height: '94%', borderRadius: space.small },
});
