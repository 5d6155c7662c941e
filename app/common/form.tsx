import { useState, type ComponentRef, type ReactNode, type Ref } from 'react';
import {
  Image,
  KeyboardAvoidingView,
  Platform,
  StyleSheet,
  Text,
  TextInput,
  View,
  type TextInputProps,
} from 'react-native';
import type { Upload } from '../../protocol/endpoint.ts';
import { assign_empty } from '../../protocol/values.ts';
import type { DateInputProps } from '../platform/dateinput.tsx';
import { DateInput } from '../platform/dateinput';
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

type FormPageProps = Omit<FrameProps, 'footer' | 'children'> & {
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
    footer={(!load || load.answer) && <FootButton text={saveText} onPress={onSave} busy={busy} />}
  >
    <KeyboardAvoidingView behavior={Platform.OS === 'ios' ? 'padding' : undefined} style={s.gapWide}>
      {children}
    </KeyboardAvoidingView>
  </Page>
);

export function FootButton(props: { text: string; onPress: () => void; busy?: boolean }) {
  const theme = useTheme();
  return <Button {...props} style={theme.formButton} textStyle={theme.formButtonText} />;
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
  email: { keyboardType: 'email-address', autoCapitalize: 'none', autoCorrect: false },
  password: { autoCapitalize: 'none', autoCorrect: false },
  lines: { multiline: true },
} satisfies Record<string, Partial<TextInputProps>>;

type TextFieldProps = Pick<TextInputProps, 'autoComplete'> & {
  ref?: Ref<ComponentRef<typeof TextInput>>;
  label: string;
  value: string | number | null | undefined;
  onChange: (value: any) => void;
  kind?: keyof typeof kinds;
  /** The most characters that it takes. */
  most?: number;
  note?: string;
  placeholder?: string;
  onSubmit?: () => void;
};

export const TextField = ({ note, ...field }: TextFieldProps) => (
  <Labelled label={field.label} note={note}>
    <TextEntry {...field} />
  </Labelled>
);

/** The box of a text field alone. */
export function TextEntry({ label, value, onChange, kind = 'text', most, onSubmit, ...native }: TextFieldProps) {
  const theme = useTheme();
  const [hidden, setHidden] = useState(kind === 'password');
  const [focused, setFocused] = useState(false);
  const entry = (
    <TextInput
      aria-label={label}
      value={assign_empty(value)}
      onChangeText={onChange}
      maxLength={most}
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
        focused && { borderColor: theme.primary, boxShadow: `0px 0px 0px 1px ${theme.primary}` },
      ]}
      {...kinds[kind]}
      {...native}
    />
  );
  if (kind !== 'password') return entry;
  return (
    <View style={s.row}>
      {entry}
      <View style={styles.eye}>
        <IconButton
          icon={hidden ? 'eye-slash' : 'eye'}
          label={hidden ? 'Show password' : 'Hide password'}
          color="#7F7F94"
          onPress={() => setHidden(!hidden)}
        />
      </View>
    </View>
  );
}

/** A day as "YYYY-MM-DD", or the empty text. */
export function DateField(props: Omit<DateInputProps, 'style'>) {
  const theme = useTheme();
  return (
    <Labelled label={props.label}>
      <DateInput {...props} style={theme.date_picker_input} />
    </Labelled>
  );
}

type PhoneFieldProps = { label: string; code: TextValue; number: TextValue };
type TextValue = Pick<TextFieldProps, 'value' | 'onChange' | 'autoComplete'>;

/** A country code beside a number. */
export const PhoneField = ({ label, code, number }: PhoneFieldProps) => (
  <Labelled label={label}>
    <View style={[s.row, s.gap]}>
      <View style={styles.code}>
        <TextEntry label={`${label}, country code`} kind="digits" most={3} {...code} />
      </View>
      <View style={s.fill}>
        <TextEntry label={label} kind="digits" most={10} {...number} />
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
  const icon = checked === 'mixed' ? 'minus-square' : checked ? 'check-square' : 'square-o';
  return <Icon name={icon} style={[styles.box, { color: theme.primary }]} />;
}

type PictureFieldProps = {
  title: string;
  /** The address of the stored picture, where there is one. */
  stored?: string;
  value?: Upload;
  onChange: (picture: Upload) => void;
};

/** Shows the picture of a record, or the one picked for it, and picks another. */
export function PictureField({ title, stored, value, onChange }: PictureFieldProps) {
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
      <Press onPress={pick} label={title} style={[theme.photoButton, styles.pick]}>
        <Icon name="camera" style={theme.photoButtonText} />
        <Text style={theme.photoButtonText}>{title}</Text>
      </Press>
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { marginTop: space.small },
  // The frame takes the role's colour in place of the browser's outline.
  entry: { width: '100%', outlineStyle: 'none' as 'solid' },
  eye: { position: 'absolute', right: 0 },
  code: { width: 72 },
  check: { minHeight: 44, gap: space.small },
  box: { fontSize: 20, width: 24 },
  picture: { alignItems: 'center' },
  preview: { width: 100, height: 100, borderRadius: 8, backgroundColor: '#f0f0f5' },
  pick: { alignSelf: 'stretch', borderRadius: 5, height: 48 },
});
