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
import { useBackKey } from './navigation.tsx';
import { RoleProvider, useRole } from './role.tsx';
import { s } from './theme.ts';

type Open = { id: string; content: ReactNode; onBack: () => void; topmost?: boolean };
type Layers = { put: (layer: Open) => void; drop: (id: string) => void };
const LayersContext = createContext<Layers>({ put() {}, drop() {} });

/**
 * Draws the app and, above it, whatever stands in a `Layer`, the latest on top. Dialogs stand here rather than in the
 * phone's own modals, of which a phone shows only one at a time: an alert must never be lost behind another dialog.
 */
export function LayerHost({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState<Open[]>([]);
  const [layers] = useState<Layers>(() => ({
    put: layer =>
      setOpen(before =>
        before.some(({ id }) => id === layer.id)
          ? before.map(other => (other.id === layer.id ? layer : other))
          : [...before.filter(other => !other.topmost), layer, ...before.filter(other => other.topmost)],
      ),
    drop: id => setOpen(before => before.filter(layer => layer.id !== id)),
  }));
  // This stands outside of every screen, so the back key reaches it whatever screen is in front.
  useBackKey(open.at(-1)?.onBack);
  return (
    <LayersContext value={layers}>
      <AboveKeyboard>
        <View style={s.fill} {...covered(open.length > 0)}>
          {children}
        </View>
        {open.map(({ id, content }, index) => (
          <View key={id} style={StyleSheet.absoluteFill} {...covered(index < open.length - 1)}>
            <Appearing>{content}</Appearing>
          </View>
        ))}
      </AboveKeyboard>
    </LayersContext>
  );
}

/** What lies under a layer is out of reach also for a screen reader and for a browser's keys. */
const covered = (is: boolean) => ({ 'aria-hidden': is, inert: is });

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
  /** Stays above what opens after it. */
  topmost?: boolean;
  children: ReactNode;
};

/**
 * Draws its children above the whole app, in the look of the role app that it stands in. It takes the back key.
 * A screen's layer is away while another screen is in front.
 */
export const Layer = (props: LayerProps) => (useInFront() ? <Lifted {...props} /> : null);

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

function Lifted({ onBack, topmost, children }: LayerProps) {
  const id = useId();
  const role = useRole();
  const { put, drop } = use(LayersContext);
  // Before anything is painted: a text field in a layer that got its value later would lose its caret.
  useLayoutEffect(() => {
    put({ id, onBack, topmost, content: <RoleProvider role={role}>{children}</RoleProvider> });
  }, [put, id, role, onBack, topmost, children]);
  useLayoutEffect(() => {
    Keyboard.dismiss();
    return () => drop(id);
  }, [drop, id]);
  return null;
}

function Appearing({ children }: { children: ReactNode }) {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    Animated.timing(opacity, { toValue: 1, duration: 120, useNativeDriver: Platform.OS !== 'web' }).start();
  }, [opacity]);
  return <Animated.View style={[s.fill, { opacity }]}>{children}</Animated.View>;
}

/** Keeps taps from what lies under a dialog, and dims it unless it is `clear`. */
export const Backdrop = ({ onPress, clear }: { onPress?: () => void; clear?: boolean }) => (
  <Pressable aria-hidden tabIndex={-1} onPress={onPress} style={[StyleSheet.absoluteFill, !clear && styles.dimmed]} />
);

const styles = StyleSheet.create({ dimmed: { backgroundColor: 'rgba(20, 20, 40, 0.45)' } });
