import { useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { SelectPlaceholderOption } from '../../../protocol/options.ts';
import { initialFocus } from '../../platform/focus-scope';
import { listOf } from '../requests/responses.ts';
import { Icon } from '../theme/icon.tsx';
import { useRole, useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Tick } from './check-box.tsx';
import { Card, CardTitle, DropDown, useDropDown } from './dialogs.tsx';
import { Labelled, TextEntry } from './form.tsx';
import { Layer } from './layers.tsx';
import { Button, Press } from './press.tsx';

type Id = number | string;
export type Choice<Value extends Id = Id> = {
  id: Value;
  name: string;
  /** Makes it a group of a `MultiPicker`, which opens and closes. Only its children can be chosen. */
  children?: readonly Choice<Value>[];
};

/** The entries of a picker whose choice can be taken back. */
export const withSelect = (choices: readonly Choice[] | undefined): Choice[] => [
  SelectPlaceholderOption,
  ...listOf(choices),
];

/** The entries that can be chosen, those inside groups too. */
export const leavesOf = <Value extends Id>(options: readonly Choice<Value>[]) =>
  options.flatMap(option => option.children ?? option);

/** 5 matches "5", but 0 does not match the empty text, which means no choice. */
const hasId = (option: Choice, id: Id | null | undefined) => `${option.id}` === `${id ?? ''}`;

type Common<Value extends Id> = {
  label: string;
  options: readonly Choice<Value>[];
  placeholder?: string;
  /** The placeholder of the search box. Giving one adds the box to a short list too. */
  search?: string;
};
type OneProps<Value extends Id> = Common<Value> & {
  value: Id | null | undefined;
  onChange: (value: NoInfer<Value>) => void;
};
type ManyProps<Value extends Id> = Common<Value> & { value: readonly Value[]; onChange: (value: Value[]) => void };

/** Chooses one entry. When no entry matches the value, it shows "Select". */
export const Picker = <Value extends Id>({ note, ...props }: OneProps<Value> & { note?: string }) => (
  <Labelled label={props.label} note={note}>
    <PickerBox {...props} />
  </Labelled>
);

/** The same without its label above, for filter bars. */
export function PickerBox<Value extends Id>({ value, onChange, ...props }: OneProps<Value>) {
  const chosen = props.options.find(option => hasId(option, value));
  return <Chooser {...props} chosen={chosen ? [chosen] : []} onPress={({ id }) => onChange(id)} />;
}

const maxTags = 20;

/** Chooses any number of entries in a list with a search box. The chosen ones show below it as tags. */
export function MultiPicker<Value extends Id>({ value, onChange, ...props }: ManyProps<Value>) {
  const { primaryColor: color, cardLabel } = useTheme();
  const ids = new Set(value.map(String));
  const chosen = leavesOf(props.options).filter(({ id }) => ids.has(`${id}`));
  const toggle = (option: Choice<Value>) => {
    const own = leavesOf([option]).map(({ id }) => id);
    const missing = own.filter(id => !ids.has(`${id}`));
    const dropped = new Set(own.map(String));
    onChange(missing.length ? [...value, ...missing] : value.filter(id => !dropped.has(`${id}`)));
  };
  return (
    <Labelled label={props.label}>
      <Chooser {...props} many chosen={chosen} onPress={toggle} />
      <View style={[s.wrap, styles.tags]}>
        {chosen.slice(0, maxTags).map((option, at) => (
          <Press
            // A new one wherever it moves, so that the second half of a double tap doesn't remove the next one as well.
            key={`${at} ${option.id}`}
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
      {chosen.length > maxTags && <Text style={cardLabel}>{`and ${chosen.length - maxTags} more`}</Text>}
    </Labelled>
  );
}

/** A radio button for each of a few entries: side by side, or `stacked` for long texts. */
export function Radios<Value extends Id>({
  label,
  options,
  value,
  onChange,
  stacked,
}: Pick<OneProps<Value>, 'label' | 'options' | 'value' | 'onChange'> & { stacked?: boolean }) {
  const theme = useTheme();
  return (
    <View role="radiogroup" aria-label={label} style={!stacked && [s.wrap, styles.radios]}>
      {options.map(option => (
        <Press
          key={option.id}
          role="radio"
          checked={hasId(option, value)}
          onPress={() => onChange(option.id)}
          style={[theme.radioContainer, s.focusRoom]}
        >
          <View style={[s.center, styles.ring, { borderColor: theme.radioButtonNormal }]}>
            {hasId(option, value) && <View style={[styles.dot, { backgroundColor: theme.radioButtonSelected }]} />}
          </View>
          <Text style={stacked ? [theme.cardLabel, s.fill] : theme.radioLabel}>{option.name}</Text>
        </Press>
      ))}
    </View>
  );
}

type ChooserProps<Value extends Id> = Common<Value> & {
  many?: boolean;
  chosen: Choice<Value>[];
  onPress: (option: Choice<Value>) => void;
};

const maxWithoutSearch = 13;

function Chooser<Value extends Id>(props: ChooserProps<Value>) {
  const { label, options, placeholder = 'Select', search, many, chosen, onPress } = props;
  const theme = useTheme();
  const { anchor, place, open, close } = useDropDown();
  const hint = search ?? (many || options.length > maxWithoutSearch ? `Search ${label}` : undefined);
  // The residents' list drops down under its box, unless it needs room for a keyboard.
  const drops = useRole() === 'user' && !hint;
  const names = chosen.map(({ name }) => name).join(', ');
  const count = many && chosen.length ? `${chosen.length} selected` : '';
  const choose = (option: Choice<Value>) => {
    if (!many) close();
    onPress(option);
  };
  const list = <Options {...{ options, many, chosen, hint }} onPress={choose} />;
  const isEmpty = !names || chosen[0].id === '';
  return (
    <View ref={anchor} collapsable={false}>
      <Press
        label={`${label}: ${[count, names || placeholder].filter(Boolean).join(', ')}`}
        onPress={open}
        style={[theme.ddInput, s.between, s.gap]}
      >
        <Text numberOfLines={1} style={[theme.entry, s.fill, isEmpty && theme.unset]}>
          {count || names || placeholder}
        </Text>
        <Icon name="chevron-down" style={theme.field_icon} />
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

type OptionsProps<Value extends Id> = Pick<ChooserProps<Value>, 'options' | 'many' | 'chosen' | 'onPress'> & {
  hint?: string;
};

function Options<Value extends Id>({ options, many, chosen, hint, onPress }: OptionsProps<Value>) {
  const theme = useTheme();
  const [typed, setTyped] = useState('');
  const query = typed.trim().toLowerCase();
  const [opened, setOpened] = useState<Value>();
  const ticked = new Set(chosen);
  const rows = query
    ? leavesOf(options).filter(({ name }) => `${name}`.toLowerCase().includes(query))
    : options.flatMap(option => [option, ...((option.id === opened && option.children) || [])]);
  const row = ({ item }: { item: Choice<Value> }) => {
    if (item.children) {
      const count = item.children.filter(child => ticked.has(child)).length;
      const all = count > 0 && (count === item.children.length || ('mixed' as const));
      const isOpen = item.id === opened;
      return (
        <View style={s.row}>
          <Press
            role="checkbox"
            label={`All of ${item.name}`}
            checked={all}
            onPress={() => onPress(item)}
            style={[s.row, styles.option]}
          >
            <Tick checked={all} />
          </Press>
          <Press
            label={item.name}
            onPress={() => setOpened(isOpen ? undefined : item.id)}
            style={[s.row, s.fill, styles.option, styles.group]}
          >
            <Text style={[theme.main_title, s.fill]}>{item.name}</Text>
            <Text style={theme.caption}>{`${count} of ${item.children.length}`}</Text>
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} style={theme.field_icon} />
          </Press>
        </View>
      );
    }
    const checked = ticked.has(item);
    const background = many ? theme.selected_bg_color : theme.unread_bg_color;
    return (
      <Press
        role={many ? 'checkbox' : 'radio'}
        label={item.name}
        checked={checked}
        autoFocus={!hint && item === (chosen[0] ?? options[0])}
        onPress={() => onPress(item)}
        style={[s.row, styles.option, checked && { backgroundColor: background }]}
      >
        {many && <Tick checked={checked} />}
        <Text style={[theme.entry, s.fill]}>{item.name}</Text>
        {checked && !many && <Icon name="check" style={[theme.field_icon, { color: theme.primary }]} />}
      </Press>
    );
  };
  return (
    <View role="group" style={s.shrink}>
      {hint && (
        <View style={styles.search}>
          <TextEntry
            kind="search"
            label="Search"
            placeholder={hint}
            value={typed}
            onChange={setTyped}
            {...initialFocus}
          />
        </View>
      )}
      <FlatList
        data={rows}
        keyExtractor={({ id }) => `${id}`}
        renderItem={row}
        initialNumToRender={20}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={<Text style={[theme.description, styles.option]}>Nothing found.</Text>}
        // The card keeps its height while a search narrows the list.
        style={[styles.list, !!hint && { height: Math.min(leavesOf(options).length || 1, 8.5) * optionHeight }]}
      />
    </View>
  );
}

const optionHeight = 48;

const styles = StyleSheet.create({
  list: { flexGrow: 0 },
  search: { paddingHorizontal: 20, paddingBottom: space.small },
  option: { minHeight: optionHeight, gap: space.medium, paddingHorizontal: 20, paddingVertical: space.medium },
  group: { paddingLeft: 0 },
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
