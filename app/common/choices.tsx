import { useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { Card, CardTitle, DropDown, useDropDown } from './dialogs.tsx';
import { Labelled, TextEntry, Tick } from './form.tsx';
import { Icon } from './icon.tsx';
import { Layer } from './layers.tsx';
import { Button, Press } from './press.tsx';
import { useRole, useTheme } from './role.tsx';
import { s, space } from './theme.ts';

type Id = number | string;
export type Choice = { id: Id; name: string };

/** 5 and "5" are one id; 0 and the empty text, which stands for no choice, are two. */
const is = (option: Choice, id: Id | null | undefined) => `${option.id}` === `${id ?? ''}`;

type Common = {
  label: string;
  options: readonly Choice[];
  placeholder?: string;
  /** What stands in the empty search box. With it even a short list has one. */
  search?: string;
  /** Of the closed box, where it stands on a coloured bar. */
  color?: string;
};
type OneProps = Common & { value: Id | null | undefined; onChange: (value: any) => void };
type ManyProps = Common & { value: readonly Id[]; onChange: (value: any[]) => void };

/** Chooses one entry. Without a match among the entries nothing counts as chosen, and it says "Select". */
export const Picker = (props: OneProps) => (
  <Labelled label={props.label}>
    <PickerBox {...props} />
  </Labelled>
);

/** The same without its label above, for filter bars. */
export function PickerBox({ value, onChange, ...props }: OneProps) {
  const chosen = props.options.find(option => is(option, value));
  return <Chooser {...props} chosen={chosen ? [chosen] : []} onPress={({ id }) => onChange(id)} />;
}

/** Chooses any number of entries in a list with a search box. The chosen ones stand below it as tags. */
export function MultiPicker({ value, onChange, ...props }: ManyProps) {
  const { primaryColor: color, cardLabel } = useTheme();
  const ids = new Set(value.map(String));
  const chosen = props.options.filter(({ id }) => ids.has(`${id}`));
  const toggle = (option: Choice) =>
    onChange(chosen.includes(option) ? value.filter(id => !is(option, id)) : [...value, option.id]);
  return (
    <Labelled label={props.label}>
      <Chooser {...props} many chosen={chosen} onPress={toggle} />
      <View style={[s.wrap, styles.tags]}>
        {chosen.map(option => (
          <Press
            key={option.id}
            label={`Remove ${option.name}`}
            onPress={() => toggle(option)}
            style={[s.row, s.gap, styles.tag, { borderColor: color }]}
          >
            <Text numberOfLines={1} style={[cardLabel, s.shrink, { color }]}>
              {option.name}
            </Text>
            <Icon name="remove" style={{ fontSize: 14, color }} />
          </Press>
        ))}
      </View>
    </Labelled>
  );
}

/** A radio button for each of a few entries. */
export function Radios({
  label,
  options,
  value,
  onChange,
}: Pick<OneProps, 'label' | 'options' | 'value' | 'onChange'>) {
  const theme = useTheme();
  return (
    <View role="radiogroup" aria-label={label} style={[s.wrap, styles.radios]}>
      {options.map(option => (
        <Press
          key={option.id}
          role="radio"
          checked={is(option, value)}
          onPress={() => onChange(option.id)}
          style={theme.radioContainer}
        >
          <View style={[s.center, styles.ring, { borderColor: theme.radioButtonNormal }]}>
            {is(option, value) && <View style={[styles.dot, { backgroundColor: theme.radioButtonSelected }]} />}
          </View>
          <Text style={theme.radioLabel}>{option.name}</Text>
        </Press>
      ))}
    </View>
  );
}

type ChooserProps = Common & { many?: boolean; chosen: Choice[]; onPress: (option: Choice) => void };

/** More entries than these can be searched. */
const few = 13;

function Chooser({ label, options, placeholder = 'Select', search, color, many, chosen, onPress }: ChooserProps) {
  const theme = useTheme();
  const { anchor, place, open, close } = useDropDown();
  const hint = search ?? (many || options.length > few ? `Search ${label}` : undefined);
  // The residents' list drops down under its box, unless it needs room for a keyboard.
  const drops = useRole() === 'user' && !hint;
  const names = chosen.map(({ name }) => name).join(', ');
  const choose = (option: Choice) => {
    if (!many) close();
    onPress(option);
  };
  const list = <Options {...{ options, many, chosen, hint }} onPress={choose} />;
  const isEmpty = !names || chosen[0].id === '';
  return (
    <View ref={anchor} collapsable={false}>
      <Press
        label={`${label}: ${names || placeholder}`}
        onPress={open}
        style={[theme.ddInput, s.between, s.gap, color ? { borderColor: color, backgroundColor: 'transparent' } : null]}
      >
        <Text numberOfLines={1} style={[theme.entry, s.fill, isEmpty && theme.unset, color ? { color } : null]}>
          {many && chosen.length ? `${chosen.length} selected` : names || placeholder}
        </Text>
        <Icon name="chevron-down" style={[theme.field_icon, color ? { color } : null]} />
      </Press>
      {place && drops && (
        <DropDown role="dialog" label={label} under={place} onClose={close}>
          {list}
        </DropDown>
      )}
      {place && !drops && (
        <Layer onBack={close}>
          <Card label={label} onOutside={close}>
            <CardTitle title={label} onClose={close} />
            {list}
            <View style={many ? s.pad : styles.foot}>{many && <Button text="Done" onPress={close} />}</View>
          </Card>
        </Layer>
      )}
    </View>
  );
}

type OptionsProps = Pick<ChooserProps, 'options' | 'many' | 'chosen' | 'onPress'> & { hint?: string };

function Options({ options, many, chosen, hint, onPress }: OptionsProps) {
  const theme = useTheme();
  const [typed, setTyped] = useState('');
  const sought = typed.trim().toLowerCase();
  const row = ({ item }: { item: Choice }) => {
    const checked = chosen.includes(item);
    const ground = many ? theme.section_selection.selectedItem.backgroundColor : theme.unread_bg_color;
    return (
      <Press
        role={many ? 'checkbox' : 'radio'}
        label={item.name}
        checked={checked}
        onPress={() => onPress(item)}
        style={[s.row, styles.option, checked && { backgroundColor: ground }]}
      >
        {many && <Tick checked={checked} />}
        <Text style={[theme.entry, s.fill]}>{item.name}</Text>
        {checked && !many && <Icon name="check" style={[theme.field_icon, { color: theme.primary }]} />}
      </Press>
    );
  };
  return (
    <>
      {hint && (
        <View style={styles.search}>
          <TextEntry kind="search" label="Search" placeholder={hint} value={typed} onChange={setTyped} />
        </View>
      )}
      <FlatList
        data={options.filter(({ name }) => `${name}`.toLowerCase().includes(sought))}
        keyExtractor={({ id }) => `${id}`}
        renderItem={row}
        initialNumToRender={20}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={<Text style={[theme.description, styles.option]}>Nothing found.</Text>}
        // The card keeps its height while a search narrows the list.
        style={[styles.list, !!hint && { height: Math.min(options.length || 1, 8.5) * optionHeight }]}
      />
    </>
  );
}

const optionHeight = 48;

const styles = StyleSheet.create({
  list: { flexGrow: 0 },
  search: { paddingHorizontal: 20, paddingBottom: space.small },
  option: { minHeight: optionHeight, gap: space.medium, paddingHorizontal: 20, paddingVertical: space.medium },
  foot: { height: space.small },
  tags: { columnGap: space.small },
  tag: {
    maxWidth: '100%',
    minHeight: 36,
    marginTop: space.tiny,
    paddingHorizontal: space.medium,
    borderWidth: 1,
    borderRadius: 18,
  },
  radios: { columnGap: space.huge },
  ring: { width: 22, height: 22, borderWidth: 2, borderRadius: 11 },
  dot: { width: 12, height: 12, borderRadius: 6 },
});
