import { createContext, use, useEffect, useId, useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBackKey } from './navigation.tsx';
import { RoleProvider, useRole } from './role.tsx';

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
  const covered = open.length > 0;
  return (
    <LayersContext value={layers}>
      <View
        style={styles.fill}
        aria-hidden={covered}
        importantForAccessibility={covered ? 'no-hide-descendants' : 'auto'}
      >
        {children}
      </View>
      {open.map(({ id, content }) => (
        <View key={id} style={StyleSheet.absoluteFill}>
          {content}
        </View>
      ))}
    </LayersContext>
  );
}

type LayerProps = {
  onBack: () => void;
  /** Stays above what opens after it. */
  topmost?: boolean;
  children: ReactNode;
};

/** Draws its children above the whole app, in the look of the role app that it stands in. It takes the back key. */
export function Layer({ onBack, topmost, children }: LayerProps) {
  const id = useId();
  const role = useRole();
  const { put, drop } = use(LayersContext);
  useEffect(() => {
    put({ id, onBack, topmost, content: <RoleProvider role={role}>{children}</RoleProvider> });
  }, [put, id, role, onBack, topmost, children]);
  useEffect(() => () => drop(id), [drop, id]);
  return null;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
