import { useState, type ComponentRef, type ReactNode, type Ref } from 'react';
import { Image, Platform, StyleSheet, Text, TextInput, View, type TextInputProps } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { format } from '../../protocol/dates.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import { assign_empty } from '../../protocol/values.ts';
import type { DateInputProps } from '../platform/date-input.tsx';
import { DateInput } from '../platform/date-input';
import { Icon } from './icon.tsx';
import { Button, IconButton, Press } from './press.tsx';
import { IMAGE_PICKER } from './pickers.ts';
import { useRole, useTheme } from './role.tsx';
import { Page, type FrameProps } from './screen.tsx';
import { s, space } from './theme.ts';

/** The values of a form while they are edited. `of` gives a field its value and takes what is typed. */
export function useForm<Values extends object>(first: Values) {
  const [values, setValues] = useState(first);
  const set = (change: Partial<Values>) => setValues(before => ({ ...before, ...change }));
  const of = <Key extends keyof Values>(key: Key) => ({
    value: values[key],
    onChange: (value: Values[Key]) => set({ [key]: value } as unknown as Partial<Values>),
  });
  return { values, set, of };
}

type FormPageProps = Omit<FrameProps, 'footer' | 'busy' | 'children'> & {
  onSave: () => void;
  busy: boolean;
  saveText?: string;
  children: ReactNode;
};

/** A form that fills the screen, with its button at the foot. It shows once what it has to `load` is there. */
export const FormPage = ({ onSave, busy, saveText = 'Save', children, load, ...frame }: FormPageProps) => (
  <Page
    {...frame}
    load={load}
    footer={(!load || load.response) && <FootButton text={saveText} onPress={onSave} busy={busy} />}
  >
    {children}
  </Page>
);

/** The button across the foot of a screen. Its colour reaches down to the phone's edge. */
export function FootButton(props: { text: string; onPress: () => void; busy?: boolean; color?: string }) {
  const theme = useTheme();
  const { bottom } = useSafeAreaInsets();
  const toEdge = { height: theme.formButton.height + bottom, paddingBottom: bottom, marginBottom: -bottom };
  return <Button {...props} style={[theme.formButton, toEdge]} textStyle={theme.formButtonText} />;
}

/** The name of a field above the field. */
export function Labelled({ label, note, children }: { label: string; note?: string; children: ReactNode }) {
  const theme = useTheme();
  return (
    <View style={theme.textInputWrap}>
      <Text style={theme.textLabel}>{label}</Text>
      {children}
      {note && <Text style={theme.notification_desc}>{note}</Text>}
    </View>
  );
}

export const Heading = ({ text }: { text: string }) => {
  const theme = useTheme();
  return (
    <Text role="heading" style={[theme.main_title, styles.heading]}>
      {text}
    </Text>
  );
};

/** What may be typed, and with which keyboard. */
const kinds = {
  text: {},
  digits: { keyboardType: 'number-pad', inputMode: 'numeric' },
  amount: { keyboardType: 'decimal-pad', inputMode: 'decimal' },
  search: { returnKeyType: 'search', autoCapitalize: 'none', autoCorrect: false },
  email: { keyboardType: 'email-address', autoCapitalize: 'none', autoCorrect: false },
  password: { autoCapitalize: 'none', autoCorrect: false },
  lines: { multiline: true },
} satisfies Record<string, Partial<TextInputProps>>;

type TextFieldProps = Pick<TextInputProps, 'autoComplete' | 'autoFocus' | 'readOnly'> & {
  ref?: Ref<ComponentRef<typeof TextInput>>;
  label: string;
  value: string | number | null | undefined;
  onChange: (value: any) => void;
  kind?: keyof typeof kinds;
  /** The most characters that it takes. */
  max?: number;
  note?: string;
  placeholder?: string;
  onSubmit?: () => void;
};

export const TextField = ({ note, ...field }: TextFieldProps) => (
  <Labelled label={field.label} note={note}>
    <TextEntry {...field} />
  </Labelled>
);

const ring = (color: string) => ({ borderColor: color, boxShadow: `0px 0px 0px 1px ${color}` });

/** The box of a text field alone. */
export function TextEntry({ label, value, onChange, kind = 'text', max, onSubmit, ...native }: TextFieldProps) {
  const theme = useTheme();
  const [hidden, setHidden] = useState(kind === 'password');
  const [focused, setFocused] = useState(false);
  const entry = (
    <TextInput
      aria-label={label}
      // "null" is no value when it was loaded, but the beginning of a word when it is typed.
      value={focused && typeof value === 'string' ? value : assign_empty(value)}
      onChangeText={onChange}
      maxLength={max}
      placeholderTextColor={theme.placeholder.color}
      secureTextEntry={hidden}
      onSubmitEditing={onSubmit}
      cursorColor={theme.primaryColor}
      selectionColor={theme.primaryColor}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[
        kind === 'lines' ? theme.textMultiInput : theme.textInput,
        styles.entry,
        kind === 'password' && styles.beforeEye,
        kind === 'search' && styles.afterGlass,
        native.readOnly ? styles.readOnly : focused && ring(theme.primary),
      ]}
      {...kinds[kind]}
      {...native}
    />
  );
  if (kind === 'search')
    return (
      <View style={s.row}>
        {entry}
        <Icon name="search" style={[theme.field_icon, styles.glass]} />
      </View>
    );
  if (kind !== 'password') return entry;
  return (
    <View style={s.row}>
      {entry}
      <View style={styles.eye}>
        <IconButton
          icon={hidden ? 'eye-slash' : 'eye'}
          label={hidden ? 'Show password' : 'Hide password'}
          color={theme.field_icon.color}
          onPress={() => setHidden(!hidden)}
        />
      </View>
    </View>
  );
}

type DateFieldProps = Omit<DateInputProps, 'children' | 'value'> & { value?: string | null; placeholder?: string };

/** A day as "YYYY-MM-DD", or the empty text. */
export const DateField = (props: DateFieldProps) => (
  <Labelled label={props.label}>
    <DateBox {...props} />
  </Labelled>
);

/** The same without its label above, for filter bars. */
export function DateBox({ value, placeholder = 'YYYY-MM-DD', ...input }: DateFieldProps) {
  const theme = useTheme();
  const day = format(value, 'YYYY-MM-DD');
  return (
    <DateInput {...input} value={day}>
      {focused => (
        <View style={[theme.date_picker_input, s.between, s.gap, focused && ring(theme.primary)]}>
          <Text numberOfLines={1} style={[theme.entry, s.fill, !day && theme.unset]}>
            {day || placeholder}
          </Text>
          <Icon name="calendar" style={theme.field_icon} />
        </View>
      )}
    </DateInput>
  );
}

type PhoneFieldProps = { label: string; code: TextValue; number: TextValue };
type TextValue = Pick<TextFieldProps, 'value' | 'onChange' | 'autoComplete'>;

/** A country code beside a number. */
export const PhoneField = ({ label, code, number }: PhoneFieldProps) => (
  <Labelled label={label}>
    <View style={[s.row, s.gap]}>
      <View style={styles.code}>
        <TextEntry label={`${label}, country code`} kind="digits" max={3} {...code} />
      </View>
      <View style={s.fill}>
        <TextEntry label={label} kind="digits" max={10} {...number} />
      </View>
    </View>
  </Labelled>
);

type Checked = boolean | 'mixed';

type CheckBoxProps = { text: string; checked: Checked; disabled?: boolean; onPress: () => void };

export function CheckBox({ text, ...box }: CheckBoxProps) {
  const theme = useTheme();
  return (
    <Press role="checkbox" label={text} {...box} style={[s.row, styles.check]}>
      <Tick checked={box.checked} />
      <Text style={[theme.cardLabel, s.fill]}>{text}</Text>
    </Press>
  );
}

/** The box alone; "mixed" where it stands for several of which some are ticked. */
export function Tick({ checked }: { checked: Checked }) {
  const theme = useTheme();
  return (
    <View style={[s.center, styles.box, checked && { backgroundColor: theme.primary, borderColor: theme.primary }]}>
      {checked && <Icon name={checked === 'mixed' ? 'minus' : 'check'} style={styles.tick} />}
    </View>
  );
}

type PictureFieldProps = {
  title: string;
  /** The address of the stored picture, where there is one. */
  stored?: string;
  value?: Upload;
  /** The form is being saved: no other picture is picked. */
  busy?: boolean;
  onChange: (picture: Upload) => void;
};

/** Shows the picture of a record, or the one picked for it, and picks another. */
export function PictureField({ title, stored, value, busy, onChange }: PictureFieldProps) {
  const theme = useTheme();
  const role = useRole();
  const shown = value?.uri ?? stored;
  const pick = async () => {
    const picked = await IMAGE_PICKER(title, role);
    if (picked) onChange(picked);
  };
  return (
    <View style={[s.gap, styles.picture]}>
      {shown && <Image source={{ uri: shown }} accessibilityLabel="The chosen picture" style={styles.preview} />}
      <Press onPress={pick} disabled={busy} label={title} style={[theme.photoButton, styles.pick]}>
        <Icon name="camera" style={theme.photoButtonText} />
        <Text style={theme.photoButtonText}>{title}</Text>
      </Press>
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { marginTop: space.small },
  // In a browser the frame takes the role's colour in place of an outline, and several lines grow as on a phone.
  entry: { width: '100%', ...(Platform.OS === 'web' && ({ outlineStyle: 'none', fieldSizing: 'content' } as object)) },
  eye: { position: 'absolute', right: 0 },
  beforeEye: { paddingRight: 44 },
  glass: { position: 'absolute', left: space.medium, pointerEvents: 'none' },
  afterGlass: { paddingLeft: 40 },
  readOnly: { backgroundColor: '#F5F5F8' },
  code: { width: 72 },
  check: { minHeight: 44, gap: space.medium },
  box: { width: 20, height: 20, borderWidth: 1.5, borderColor: '#9A9AAE', borderRadius: 4 },
  tick: { fontSize: 15, color: '#fff' },
  picture: { alignItems: 'center' },
  preview: { width: 100, height: 100, borderRadius: 8, backgroundColor: '#f0f0f5' },
  pick: { alignSelf: 'stretch', borderRadius: 5, height: 48 },
});
