import { NavigationContext } from '@react-navigation/native';
import {
  createContext,
  use,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
  type ReactNode,
} from 'react';
import { Animated, Keyboard, KeyboardAvoidingView, Platform, Pressable, StyleSheet, View } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';
import { FocusScope } from '../../platform/focus-scope';
import { useBackKey } from '../navigation/navigation.tsx';
import { RoleProvider, useRole } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { markUncovered, useTap } from './double-taps.ts';
import { PanelBoundary } from './error-boundary.tsx';

type OpenLayer = LayerProps & { id: string };
type Layers = { show: (layer: OpenLayer) => void; hide: (id: string) => void };
const LayersContext = createContext<Layers>({ show() {}, hide() {} });

/**
 * Renders the app and every open `Layer` above it, the latest on top. Dialogs don't use native modals because a phone
 * shows only one of those at a time, and an alert must never be lost behind another dialog.
 */
export function LayerHost({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState<OpenLayer[]>([]);
  const [layers] = useState<Layers>(() => ({
    show: layer =>
      setOpen(before =>
        before.some(({ id }) => id === layer.id)
          ? before.map(other => (other.id === layer.id ? layer : other))
          : [...before.filter(other => !other.topmost), layer, ...before.filter(other => other.topmost)],
      ),
    hide: id => setOpen(before => before.filter(layer => layer.id !== id)),
  }));
  // The host is outside every screen, so it gets the back key whichever screen is in front.
  useBackKey(open.at(-1)?.onBack);
  return (
    <LayersContext value={layers}>
      <AboveKeyboard>
        <FocusScope style={s.fill} covered={open.length > 0}>
          {children}
        </FocusScope>
        {open.map(({ id, children: content, onBack, onEscape = onBack }, index) => (
          <FocusScope key={id} style={StyleSheet.absoluteFill} covered={index < open.length - 1} onEscape={onEscape}>
            <FadeIn>{content}</FadeIn>
          </FocusScope>
        ))}
      </AboveKeyboard>
    </LayersContext>
  );
}

/** The whole app ends where the keyboard begins, so no screen or dialog has to make room for it by itself. */
function AboveKeyboard({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets();
  const [typing, setTyping] = useState(false);
  useEffect(() => {
    const when = Platform.OS === 'ios' ? 'Will' : 'Did';
    const shown = Keyboard.addListener(`keyboard${when}Show`, () => setTyping(true));
    const hidden = Keyboard.addListener(`keyboard${when}Hide`, () => setTyping(false));
    return () => [shown, hidden].forEach(listener => listener.remove());
  }, []);
  return (
    <KeyboardAvoidingView behavior="padding" style={s.fill}>
      <SafeAreaInsetsContext value={typing ? { ...insets, bottom: 0 } : insets}>
        <View style={s.fill}>{children}</View>
      </SafeAreaInsetsContext>
    </KeyboardAvoidingView>
  );
}

type LayerProps = {
  onBack: () => void;
  /** What Escape does in a browser: `onBack` unless given. */
  onEscape?: () => void;
  /** Stays above layers that open later. */
  topmost?: boolean;
  children: ReactNode;
};

/**
 * Renders its children above the whole app, in the current role's theme. It takes the back key, Escape and the focus.
 * A screen's layer is hidden while another screen is in front.
 */
export const Layer = (props: LayerProps) => (useInFront() ? <Portal {...props} /> : null);

function useInFront() {
  const screen = use(NavigationContext);
  const subscribe = useCallback(
    (changed: () => void) => {
      const stops = [screen?.addListener('focus', changed), screen?.addListener('blur', changed)];
      return () => stops.forEach(stop => stop?.());
    },
    [screen],
  );
  return useSyncExternalStore(subscribe, () => screen?.isFocused() ?? true);
}

function Portal({ onBack, onEscape, topmost, children }: LayerProps) {
  const id = useId();
  const role = useRole();
  const { show, hide } = use(LayersContext);
  // A layout effect, because a text field in a layer would lose its caret if its value came after the paint.
  useLayoutEffect(() => {
    // Some layers ignore `onBack`. One that has failed must go away all the same.
    const close = () => {
      hide(id);
      onBack();
    };
    const content = (
      <RoleProvider role={role}>
        <PanelBoundary onClose={close}>{children}</PanelBoundary>
      </RoleProvider>
    );
    show({ id, onBack, onEscape, topmost, children: content });
  }, [show, hide, id, role, onBack, onEscape, topmost, children]);
  useLayoutEffect(() => {
    Keyboard.dismiss();
    return () => {
      hide(id);
      markUncovered();
    };
  }, [hide, id]);
  return null;
}

function FadeIn({ children }: { children: ReactNode }) {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    Animated.timing(opacity, { toValue: 1, duration: 120, useNativeDriver: Platform.OS !== 'web' }).start();
  }, [opacity]);
  return <Animated.View style={[s.fill, { opacity }]}>{children}</Animated.View>;
}

/** Blocks taps on whatever is under a dialog, and dims it unless `clear` is set. */
export function Backdrop({ onPress, clear }: { onPress?: () => void; clear?: boolean }) {
  const style = [StyleSheet.absoluteFill, !clear && styles.dimmed];
  return <Pressable aria-hidden tabIndex={-1} onPress={useTap(onPress)} style={style} />;
}

const styles = StyleSheet.create({ dimmed: { backgroundColor: 'rgba(20, 20, 40, 0.45)' } });
