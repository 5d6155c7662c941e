import { useImperativeHandle, useState, type ReactNode, type Ref } from 'react';
import { Image, Platform, StyleSheet, Text, TextInput, View, type TextInputProps } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { format } from '../../../protocol/dates.ts';
import type { Upload, Versioned } from '../../../protocol/endpoint.ts';
import { mobileDigits } from '../../../protocol/mobile-numbers.ts';
import { assign_empty } from '../../../protocol/values.ts';
import { DateInput } from '../../platform/date-input';
import type { DateInputProps } from '../../platform/date-input.tsx';
import { ink, surface } from '../theme/colors.ts';
import { Icon } from '../theme/icon.tsx';
import { useRole, useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Form, useEnterKey, type Input } from './form-keys.tsx';
import { editAmount, editDigits, editMobile, editPhone, fitsMobile, plainDigits } from './number-entry.ts';
import { IMAGE_PICKER, rolesWithCamera, usePicking } from './pickers.ts';
import { Enlargeable, Picture } from './picture.tsx';
import { Button, FileButton, IconButton, Press } from './press.tsx';
import { Page, type FrameProps } from './screen.tsx';

/** The values of a form while they are edited. `of(key)` returns a field's `value` and `onChange`. */
export function useForm<Values extends object>(initial: Values) {
  const [values, setValues] = useState(initial);
  const set = (change: Partial<Values>) => setValues(before => ({ ...before, ...change }));
  return { values, set, of: fieldsOf(values, set) };
}

const fieldsOf =
  <Values extends object>(values: Values, set: (change: Partial<Values>) => void) =>
  <Key extends keyof Values>(key: Key) => ({
    value: values[key],
    onChange: (value: Values[Key]) => set({ [key]: value } as unknown as Partial<Values>),
  });

/**
 * The same over a record that may change meanwhile, because it loads again or proposes today's date: what was `typed`
 * stays, and the rest is the newest. The `version` remains that of what the first entry was typed over.
 */
export function useLoadedForm<Values extends object>(loaded: Values & Versioned) {
  const [typed, setTyped] = useState<Partial<Values>>({});
  const values: Values = { ...loaded, ...typed };
  const set = (change: Partial<Values>) => setTyped(before => ({ version: loaded.version, ...before, ...change }));
  return { values, typed, set, of: fieldsOf(values, set), forget: () => setTyped({}) };
}

type FormPageProps = Omit<FrameProps, 'footer' | 'busy' | 'saving' | 'children'> & {
  onSave: () => void;
  busy: boolean;
  saveText?: string;
  children: ReactNode;
};

/** A form that fills the screen, with its button at the foot. It appears once its `load` has a response. */
export const FormPage = ({ onSave, busy, saveText = 'Save', children, load, ...frame }: FormPageProps) => (
  <Page
    {...frame}
    isForm
    saving={busy}
    load={load}
    footer={(!load || load.response) && <FootButton text={saveText} onPress={onSave} busy={busy} />}
  >
    <Form onSubmit={onSave} busy={busy}>
      {children}
    </Form>
  </Page>
);

/** The button across the foot of a screen, down to the phone's edge. It is busy while a picked file is prepared. */
export function FootButton(props: { text: string; onPress: () => void; busy?: boolean; color?: string }) {
  const theme = useTheme();
  const { bottom } = useSafeAreaInsets();
  const picking = usePicking();
  const toEdge = { height: theme.formButton.height + bottom, paddingBottom: bottom, marginBottom: -bottom };
  return (
    <Button
      {...props}
      busy={props.busy || picking}
      style={[theme.formButton, toEdge]}
      textStyle={theme.formButtonText}
    />
  );
}

/** A field with its label above it. The mark of what must be filled in, a "*" at its end, is red. */
export function Labelled({ label, note, children }: { label: string; note?: string; children: ReactNode }) {
  const theme = useTheme();
  const [text, mark] = label.split(/(\*)$/);
  return (
    <View style={theme.textInputWrap}>
      <Text style={theme.textLabel}>
        {/* In a translated page a bare text beside the mark would stay the old one. */}
        <Text>{text}</Text>
        {mark && <Text style={{ color: theme.debit_color }}>{mark}</Text>}
      </Text>
      {children}
      {note && <Text style={theme.caption}>{note}</Text>}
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

/** The kinds of text field, each with its keyboard. */
const kinds = {
  text: {},
  /** A number that is typed replaces the one that is there: a 3 after a proposed 1 would make 13. */
  digits: { keyboardType: 'number-pad', inputMode: 'numeric', selectTextOnFocus: true },
  mobile: { keyboardType: 'number-pad', inputMode: 'numeric' },
  /** A mobile number or a landline's. */
  phone: { keyboardType: 'number-pad', inputMode: 'numeric' },
  amount: { keyboardType: 'decimal-pad', inputMode: 'decimal', selectTextOnFocus: true },
  search: { returnKeyType: 'search', autoCapitalize: 'none', autoCorrect: false },
  email: { keyboardType: 'email-address', autoCapitalize: 'none', autoCorrect: false },
  password: { autoCapitalize: 'none', autoCorrect: false },
  capitals: { autoCapitalize: 'characters', autoCorrect: false },
  lines: { multiline: true },
} satisfies Record<string, Partial<TextInputProps>>;

/** These kinds apply `max` themselves: the field's own limit would cut a paste. */
const numberEdits: { [Kind in keyof typeof kinds]?: typeof editMobile } = {
  mobile: editMobile,
  phone: editPhone,
  digits: editDigits,
  amount: editAmount,
};

type TextFieldProps = Pick<
  TextInputProps,
  'autoCapitalize' | 'autoComplete' | 'autoFocus' | 'readOnly' | 'selectTextOnFocus'
> & {
  ref?: Ref<Input>;
  label: string;
  value: string | number | null | undefined;
  onChange: (value: string) => void;
  kind?: keyof typeof kinds;
  /** The maximum length: 10 for a mobile number unless given. A longer paste of a number is not cut. */
  max?: number;
  /** The code that is dropped from the front of a mobile number: 91 unless given. */
  countryCode?: string;
  note?: string;
  placeholder?: string;
  borderColor?: string;
  /** What Enter does. Inside a `Form` it needs none. */
  onSubmit?: () => void;
};

export const TextField = ({ note, ...field }: TextFieldProps) => (
  <Labelled label={field.label} note={note}>
    <TextEntry {...field} />
    {(field.kind === 'mobile' || field.kind === 'phone') && <MobileWarning {...field} />}
  </Labelled>
);

function MobileWarning({ value, max = mobileDigits }: Pick<TextFieldProps, 'value' | 'max'>) {
  const theme = useTheme();
  if (fitsMobile(assign_empty(value), max)) return null;
  return (
    <Text role="alert" style={[theme.caption, styles.warning]}>
      Check this number: at most {max} digits, without a country code.
    </Text>
  );
}

const ring = (color: string) => ({ borderColor: color, boxShadow: `0px 0px 0px 1px ${color}` });

/** React would do it, too, but with the cursor at the end, and the next digit would go there. */
function replaceText(field: HTMLInputElement, text: string) {
  const cursor = field.selectionStart;
  field.value = text;
  field.setSelectionRange(cursor, cursor);
}

/**
 * Selects a field's text a moment after the focus, since a click first sets the cursor. A busy computer may get a key
 * before that, and selects it then, so that the key replaces the text and the next one does not replace the first.
 */
async function selectText(field: HTMLInputElement) {
  await new Promise(resolve => {
    setTimeout(resolve);
    field.addEventListener('keydown', resolve, { once: true });
  });
  if (document.activeElement === field) field.select();
}

/** A text field without its label. */
export function TextEntry(props: TextFieldProps) {
  const { ref, label, value, onChange, kind = 'text', max, countryCode, borderColor, onSubmit, ...native } = props;
  const theme = useTheme();
  const [hidden, setHidden] = useState(kind === 'password');
  const [focused, setFocused] = useState(false);
  const [input, setInput] = useState<Input | null>(null);
  useImperativeHandle(ref, () => input!, [input]);
  const settings: TextInputProps = { ...kinds[kind], ...native };
  const enterKey = useEnterKey(input, settings, onSubmit);
  const selects = !!settings.selectTextOnFocus && !focused;
  const edit = numberEdits[kind];
  const change = (text: string) => {
    if (!edit) return onChange(text);
    const plain = plainDigits(text);
    if (Platform.OS === 'web' && plain !== text) replaceText(input as unknown as HTMLInputElement, plain);
    onChange(edit(assign_empty(value), plain, { countryCode, max }));
  };
  const entry = (
    <TextInput
      ref={setInput}
      aria-label={label}
      // A loaded "null" shows as empty, but a typed one may be the start of a word.
      value={focused && typeof value === 'string' ? value : assign_empty(value)}
      onChangeText={change}
      maxLength={edit ? undefined : max}
      placeholderTextColor={theme.placeholder.color}
      secureTextEntry={hidden}
      cursorColor={theme.primaryColor}
      selectionColor={theme.primaryColor}
      onFocus={({ target }) => {
        if (selects && Platform.OS === 'web') void selectText(target as unknown as HTMLInputElement);
        setFocused(true);
      }}
      // The focus also goes and comes with the browser's window. Whoever looked something up elsewhere goes on typing.
      onBlur={() => setFocused(Platform.OS === 'web' && document.activeElement === (input as object | null))}
      style={[
        kind === 'lines' ? theme.textMultiInput : theme.textInput,
        styles.entry,
        kind === 'password' && styles.beforeEye,
        kind === 'search' && styles.afterGlass,
        native.readOnly && styles.readOnly,
        !!borderColor && { borderColor },
        focused && ring(theme.primary),
      ]}
      {...enterKey}
      {...settings}
      selectTextOnFocus={selects && Platform.OS !== 'web'}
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

type DateFieldProps = Omit<DateInputProps, 'children' | 'value'> & {
  value?: string | null;
  placeholder?: string;
  /** The pattern in which the box shows the value. */
  shownAs?: string;
};

/** A day as "YYYY-MM-DD", `withTime` as "YYYY-MM-DD HH:mm", or the empty text. */
export const DateField = (props: DateFieldProps) => (
  <Labelled label={props.label}>
    <DateBox {...props} />
  </Labelled>
);

/** The same without its label above, for filter bars. */
export function DateBox({ value, placeholder, shownAs, ...input }: DateFieldProps) {
  const theme = useTheme();
  const pattern = input.withTime ? 'YYYY-MM-DD HH:mm' : 'YYYY-MM-DD';
  const day = format(value, pattern);
  const shown = format(value, shownAs ?? (input.withTime ? 'DD MMM YYYY HH:mm' : pattern));
  return (
    <DateInput {...input} value={day}>
      {focused => (
        <View style={[theme.date_picker_input, focused && ring(theme.primary)]}>
          <Text numberOfLines={1} style={[theme.entry, !day && theme.unset]}>
            {shown || (placeholder ?? pattern)}
          </Text>
        </View>
      )}
    </DateInput>
  );
}

type PhoneFieldProps = {
  label: string;
  code: TextValue;
  number: TextValue;
  /** For a number that may be a landline's: "phone", with its greatest length. */
  kind?: 'mobile' | 'phone';
  max?: number;
};
type TextValue = Pick<TextFieldProps, 'value' | 'onChange' | 'autoComplete'>;

/** A mobile number with its country code. For the number alone, use a `TextField` of the kind "mobile". */
export const PhoneField = ({ label, code, number, kind = 'mobile', max }: PhoneFieldProps) => (
  <Labelled label={label}>
    <View style={[s.row, s.gap]}>
      <View style={styles.code}>
        <TextEntry label={`${label}, country code`} kind="digits" max={3} {...code} />
      </View>
      <View style={s.fill}>
        <TextEntry label={label} kind={kind} max={max} countryCode={assign_empty(code.value)} {...number} />
      </View>
    </View>
    <MobileWarning value={number.value} max={max} />
  </Labelled>
);

type PictureFieldProps = {
  title: string;
  /** The address of the stored picture, where there is one. */
  stored?: string;
  value?: Upload;
  /** Disables the button while the form is being saved. */
  busy?: boolean;
  /** Offers the camera in every role, in a question with this title. With `false` it is offered in none. */
  cameraTitle?: string | false;
  /** Sends the picture as it was picked. */
  unshrunk?: boolean;
  /** A portrait or a logo: a tap on it, or on its empty place, picks one. Elsewhere a tap shows the preview. */
  round?: boolean;
  onChange: (picture: Upload) => void;
};

/** A record's stored or newly picked picture, with a button to pick another. */
export function PictureField(props: PictureFieldProps) {
  const { title, stored, value, busy, cameraTitle, unshrunk, round, onChange } = props;
  const role = useRole();
  const theme = useTheme();
  const shown = value?.uri ?? stored;
  const pick = async () => {
    const withCamera = !!(cameraTitle ?? rolesWithCamera.includes(role));
    const picked = await IMAGE_PICKER(cameraTitle || title, withCamera, unshrunk);
    if (picked) onChange(picked);
  };
  return (
    <View style={s.gap}>
      {round ? (
        <Press label={value ? 'The chosen picture' : 'Picture'} disabled={busy} onPress={pick} style={styles.picked}>
          <Picture
            uri={shown}
            fallback={<Icon name="camera" style={[theme.field_icon, styles.camera]} />}
            style={[styles.picture, styles.round]}
          />
        </Press>
      ) : (
        <Enlargeable uri={value?.uri} style={styles.picked}>
          {shown && <Image source={{ uri: shown }} accessibilityLabel="The chosen picture" style={styles.picture} />}
        </Enlargeable>
      )}
      <FileButton icon="camera" text={title} disabled={busy} onPress={pick} />
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { marginTop: space.small },
  // In a browser the coloured border replaces the focus outline, and a multi-line field grows as on a phone.
  entry: { width: '100%', ...(Platform.OS === 'web' && ({ outlineStyle: 'none', fieldSizing: 'content' } as object)) },
  eye: { position: 'absolute', right: 0 },
  beforeEye: { paddingRight: 44 },
  glass: { position: 'absolute', left: space.medium, pointerEvents: 'none' },
  afterGlass: { paddingLeft: 40 },
  readOnly: { backgroundColor: '#F5F5F8' },
  warning: { color: ink.danger },
  code: { width: 72 },
  picked: { alignSelf: 'center' },
  picture: { alignSelf: 'center', width: 100, height: 100, borderRadius: 8, backgroundColor: surface.shaded },
  round: { borderRadius: 50 },
  camera: { fontSize: 30 },
});
