import { useRef, useState, type ComponentRef, type ReactNode } from 'react';
import { FlatList, StyleSheet, Text, TextInput, useWindowDimensions, View } from 'react-native';
import { same } from '../../protocol/values.ts';
import { Backdrop } from './alerts.tsx';
import { Labelled } from './form.tsx';
import { Icon } from './icon.tsx';
import { Layer } from './layers.tsx';
import { Press } from './press.tsx';
import { useRole, useTheme } from './role.tsx';
import { s, space } from './theme.ts';

type Id = number | string;
export type Choice = { id: Id; name: string };

type Common = { label: string; options: readonly Choice[]; placeholder?: string; color?: string };
type OneProps = Common & { value: Id | null | undefined; onChange: (value: any) => void };
type ManyProps = Common & { value: readonly Id[]; onChange: (value: any[]) => void };

/** Chooses one entry. Without a match among the entries nothing counts as chosen, and it says "Select". */
export const Picker = (props: OneProps) => (
  <Labelled label={props.label}>
    <PickerBox {...props} />
  </Labelled>
);

/** The same without its label above, for filter bars. */
export const PickerBox = ({ value, onChange, ...props }: OneProps) => (
  <Chooser
    {...props}
    chosen={props.options.filter(option => same(option.id, value))}
    onPress={(option, close) => {
      onChange(option.id);
      close();
    }}
  />
);

/** Chooses any number of entries, in a list with a search box. */
export const MultiPicker = ({ value, onChange, ...props }: ManyProps) => {
  const isChosen = (option: Choice) => value.some(id => same(id, option.id));
  return (
    <Labelled label={props.label}>
      <Chooser
        {...props}
        many
        chosen={props.options.filter(isChosen)}
        onPress={option =>
          onChange(isChosen(option) ? value.filter(id => !same(id, option.id)) : [...value, option.id])
        }
      />
    </Labelled>
  );
};

type ChooserProps = Common & { many?: boolean; chosen: Choice[]; onPress: (option: Choice, close: () => void) => void };
type Place = { top: number; left: number; width: number };

function Chooser({ label, options, placeholder = 'Select', color, many, chosen, onPress }: ChooserProps) {
  const theme = useTheme();
  const drops = useRole() === 'user';
  const box = useRef<ComponentRef<typeof View>>(null);
  const [place, setPlace] = useState<Place | 'middle'>();
  const close = () => setPlace(undefined);
  // The residents' list drops down under its box, the others open in the middle.
  const open = () =>
    drops && options.length <= 8
      ? box.current?.measureInWindow((left, top, width, height) => setPlace({ left, top: top + height, width }))
      : setPlace('middle');
  const text = chosen.map(({ name }) => name).join(', ');
  return (
    <>
      <View ref={box}>
        <Press
          role="button"
          label={`${label}: ${text || placeholder}`}
          onPress={open}
          style={[theme.ddInput, s.between, s.gap, color ? { borderColor: color } : null]}
        >
          <Text numberOfLines={1} style={[theme.cardLabel, s.fill, { color: color ?? (text ? '#333336' : '#7F7F94') }]}>
            {text || placeholder}
          </Text>
          <Icon name="chevron-down" style={{ fontSize: 12, color: color ?? '#7F7F94' }} />
        </Press>
      </View>
      {place && (
        <Layer onBack={close}>
          <Choices {...{ label, options, many, chosen, place, close }} onPress={option => onPress(option, close)} />
        </Layer>
      )}
    </>
  );
}

type ChoicesProps = Pick<ChooserProps, 'label' | 'options' | 'many' | 'chosen'> & {
  place: Place | 'middle';
  onPress: (option: Choice) => void;
  close: () => void;
};

function Choices({ label, options, many, chosen, place, onPress, close }: ChoicesProps) {
  const theme = useTheme();
  const window = useWindowDimensions();
  const [search, setSearch] = useState('');
  const found = options.filter(({ name }) => name.toLowerCase().includes(search.trim().toLowerCase()));
  const dropped =
    place !== 'middle' &&
    ({ position: 'absolute', ...place, top: Math.min(place.top, window.height - 60 - 48 * options.length) } as const);
  return (
    <View style={[s.fill, s.center, s.pad]}>
      <Backdrop onPress={close} clear={place !== 'middle'} />
      <View
        role="dialog"
        aria-label={label}
        style={[theme.shadow_container, styles.card, { maxHeight: window.height * 0.7 }, dropped]}
      >
        {place === 'middle' && <Text style={[theme.main_title, styles.title]}>{label}</Text>}
        {options.length > 8 && (
          <TextInput
            aria-label="Search"
            placeholder={`Search ${label}`}
            placeholderTextColor={theme.placeholder.color}
            value={search}
            onChangeText={setSearch}
            style={[theme.textInput, styles.search]}
          />
        )}
        <FlatList
          data={found}
          keyExtractor={option => String(option.id)}
          keyboardShouldPersistTaps="handled"
          ListEmptyComponent={<Text style={[theme.description, s.pad]}>Nothing found.</Text>}
          renderItem={({ item }) => {
            const checked = chosen.includes(item);
            return (
              <Press
                role={many ? 'checkbox' : 'radio'}
                label={item.name}
                checked={checked}
                onPress={() => onPress(item)}
                style={styles.option}
              >
                <Text style={[theme.cardLabel, s.fill, checked && { color: theme.primary }]}>{item.name}</Text>
                {checked && <Icon name="check" style={{ color: theme.primary }} />}
              </Press>
            );
          }}
        />
        {many && (
          <Press onPress={close} style={[s.touch, styles.done]}>
            <Text style={[theme.buttonText, { color: theme.primary }]}>Done</Text>
          </Press>
        )}
      </View>
    </View>
  );
}

type DialogProps = { title: string; onClose: () => void; children: ReactNode };

/** A card above the screen, closed by its cross, the back key, or a tap beside it. */
export const Dialog = ({ title, onClose, children }: DialogProps) => (
  <Layer onBack={onClose}>
    <DialogCard title={title} onClose={onClose}>
      {children}
    </DialogCard>
  </Layer>
);

function DialogCard({ title, onClose, children }: DialogProps) {
  const theme = useTheme();
  return (
    <View style={[s.fill, s.center, s.pad]}>
      <Backdrop onPress={onClose} />
      <View role="dialog" aria-label={title} style={[theme.shadow_container, s.gapWide, styles.card]}>
        <View style={s.between}>
          <Text style={[theme.main_title, s.fill]}>{title}</Text>
          <Press label="Close" onPress={onClose} style={s.touch}>
            <Icon name="remove" style={theme.modal_close_icon} />
          </Press>
        </View>
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { width: '100%', maxWidth: 400 },
  title: { marginBottom: space.small },
  search: { marginBottom: space.small },
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 48,
    gap: space.small,
    paddingHorizontal: space.small,
  },
  done: { alignSelf: 'flex-end', paddingHorizontal: space.large },
});
