import { createContext, use, useEffect, type ReactNode } from 'react';
import {
  ActivityIndicator,
  Keyboard,
  Pressable,
  StyleSheet,
  Text,
  View,
  type StyleProp,
  type TextStyle,
  type ViewStyle,
} from 'react-native';
import { initialFocus } from '../../platform/focus-scope';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { useTap } from './double-taps.ts';

type PressProps = {
  /** Without one the content is only shown. */
  onPress: (() => void) | undefined;
  /** What a screen reader says where the content does not say it. */
  label?: string;
  role?: 'button' | 'link' | 'tab' | 'checkbox' | 'radio' | 'switch' | 'menuitem';
  /** "mixed" is for a group that is partly ticked. */
  checked?: boolean | 'mixed';
  disabled?: boolean;
  /** In a browser it gets the focus when its dialog or screen opens. */
  autoFocus?: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

const PausedContext = createContext(false);

type PausedProps = { when?: boolean; style?: StyleProp<ViewStyle>; children: ReactNode };

/** Dims its children and ignores presses on them for a moment. Unlike a disabled control, they keep the focus. */
export const Paused = ({ when = false, style, children }: PausedProps) => (
  <View aria-disabled={when} collapsable={false} style={[style, when && s.pressed]}>
    <PausedContext value={use(PausedContext) || when}>{children}</PausedContext>
  </View>
);

/** Takes no changes to what is on its way to the server: they would be lost, and look saved. */
export function Held({ when = false, style, children }: PausedProps) {
  useEffect(() => {
    if (when) Keyboard.dismiss();
  }, [when]);
  // Only browsers know "inert". It keeps the keyboard out, too.
  return (
    <View {...{ inert: when }} collapsable={false} style={[style, when && styles.held]}>
      {children}
    </View>
  );
}

/** Anything that reacts to a tap or, in a browser, to Enter and Space. */
export function Press(props: PressProps) {
  const { onPress, label, role = 'button', checked, disabled, autoFocus, style, children } = props;
  const isPaused = use(PausedContext);
  const tap = useTap(onPress);
  if (!onPress) return <View style={style}>{children}</View>;
  return (
    <Pressable
      role={role}
      aria-label={label}
      aria-checked={['checkbox', 'radio', 'switch'].includes(role) ? checked : undefined}
      aria-selected={role === 'tab' ? checked === true : undefined}
      disabled={disabled}
      onPress={isPaused ? undefined : tap}
      {...(autoFocus && initialFocus)}
      style={({ pressed }) => [style, (pressed || disabled) && s.pressed]}
    >
      {children}
    </Pressable>
  );
}

type IconButtonProps = { icon: string; label: string; onPress: () => void; color?: string };

export function IconButton({ icon, label, onPress, color }: IconButtonProps) {
  const theme = useTheme();
  return (
    <Press label={label} onPress={onPress} style={s.touch}>
      <Icon name={icon} style={[theme.icon, color ? { color } : null]} />
    </Press>
  );
}

type ButtonProps = {
  text: string;
  onPress: () => void;
  icon?: string;
  busy?: boolean;
  disabled?: boolean;
  color?: string;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
};

/** A button with a text. While `busy` it shows a spinner and ignores taps. */
export function Button({ text, onPress, icon, busy, disabled, color, style, textStyle }: ButtonProps) {
  const theme = useTheme();
  return (
    <Press
      onPress={onPress}
      disabled={busy || disabled}
      label={text}
      style={[theme.new_button, style, color ? { backgroundColor: color } : null]}
    >
      {busy ? (
        <ActivityIndicator color={theme.bright} />
      ) : (
        <>
          {icon && <Icon name={icon} style={[theme.buttonText, textStyle, styles.icon]} />}
          <Text style={[theme.buttonText, styles.text, textStyle]}>{text}</Text>
        </>
      )}
    </Press>
  );
}

type FileButtonProps = { icon: string; text: string; disabled?: boolean; onPress: () => void };

/** An outlined button that picks or opens a picture or a document. */
export function FileButton({ icon, text, ...press }: FileButtonProps) {
  const theme = useTheme();
  return (
    <Press {...press} label={text} style={theme.photoButton}>
      <Icon family="Feather" name={icon} style={theme.photoButtonText} />
      <Text style={[theme.photoButtonText, s.shrink]}>{text}</Text>
    </Press>
  );
}

/** A spinner with a text, in the middle of the room it is given. */
export function Loading({ text = 'Loading...' }: { text?: string }) {
  const theme = useTheme();
  return (
    <View role="status" style={[s.fill, s.center, s.pad, s.gap]}>
      <ActivityIndicator aria-hidden color={theme.primary} size="large" />
      <Text style={theme.spinner_design}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  held: { pointerEvents: 'none' },
  icon: { fontSize: 18 },
  text: { flexShrink: 1, textAlign: 'center' },
});
