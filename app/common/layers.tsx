import { createContext, use, useEffect, useId, useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBackKey } from './navigation.tsx';
import { RoleProvider, useRole } from './role.tsx';

type Layers = { put: (id: string, content: ReactNode) => void; drop: (id: string) => void };
const LayersContext = createContext<Layers>({ put() {}, drop() {} });

/**
 * Draws the app and, above it, whatever stands in a `Layer`, the latest on top. Dialogs stand here rather than in the
 * phone's own modals, of which a phone shows only one at a time: an alert must never be lost behind another dialog.
 */
export function LayerHost({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState<{ id: string; content: ReactNode }[]>([]);
  const [layers] = useState<Layers>(() => ({
    put: (id, content) =>
      setOpen(before =>
        before.some(layer => layer.id === id)
          ? before.map(layer => (layer.id === id ? { id, content } : layer))
          : [...before, { id, content }],
      ),
    drop: id => setOpen(before => before.filter(layer => layer.id !== id)),
  }));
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

type LayerProps = { onBack: () => void; children: ReactNode };

/** Draws its children above the whole app, in the look of the role app that it stands in. It takes the back key. */
export function Layer({ onBack, children }: LayerProps) {
  const id = useId();
  const role = useRole();
  const { put, drop } = use(LayersContext);
  useEffect(() => {
    const content = <Above onBack={onBack}>{children}</Above>;
    put(id, <RoleProvider role={role}>{content}</RoleProvider>);
  }, [put, id, role, onBack, children]);
  useEffect(() => () => drop(id), [drop, id]);
  return null;
}

/** Stands outside of every screen, so that the back key reaches it whatever screen is in front. */
function Above({ onBack, children }: LayerProps) {
  useBackKey(onBack);
  return children;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
