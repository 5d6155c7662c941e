import { useRef, useState, type ComponentRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { divider } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { Backdrop, Layer } from './layers.tsx';
import { Held, IconButton } from './press.tsx';

type CardProps = { role?: 'dialog' | 'alertdialog'; label: string; onOutside?: () => void; children: ReactNode };

/** A card in the middle of the dimmed window, never higher than the window. Use it inside a `Layer`. */
export function Card({ role = 'dialog', label, onOutside, children }: CardProps) {
  const { top, bottom } = useSafeAreaInsets();
  const margins = { paddingTop: top + space.huge, paddingBottom: bottom + space.huge };
  return (
    <View style={[s.fill, s.center, styles.window, margins]}>
      <Backdrop onPress={onOutside} />
      <View role={role} aria-label={label} aria-modal style={styles.card}>
        {children}
      </View>
    </View>
  );
}

/** The part of a card that scrolls when there is too much of it. */
export const CardBody = ({ children }: { children: ReactNode }) => (
  <ScrollView style={styles.body} contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
    {children}
  </ScrollView>
);

/** A card's title with its close button. */
export function CardTitle({ title, onClose }: Pick<DialogProps, 'title' | 'onClose'>) {
  const theme = useTheme();
  return (
    <View style={[s.between, styles.title]}>
      <Text role="heading" style={[theme.main_title, s.fill]}>
        {title}
      </Text>
      <IconButton icon="remove" label="Close" color={theme.grayColor} onPress={onClose} />
    </View>
  );
}

type DialogProps = {
  title: string;
  onClose: () => void;
  /** A tap outside does not close it, so that nothing typed into it is lost. */
  modal?: boolean;
  /** Escape does not close it: for a dialog that opens by itself and waits for a decision. */
  ignoresEscape?: boolean;
  /** Its form is being saved, and takes no changes meanwhile. */
  saving?: boolean;
  /** What stays in sight below a long form: its buttons. */
  foot?: ReactNode;
  children: ReactNode;
};

/** A card above the screen, closed by its close button, the back key, Escape, or a tap outside. */
export const Dialog = ({ title, onClose, modal, ignoresEscape, saving, foot, children }: DialogProps) => (
  <Layer onBack={onClose} onEscape={ignoresEscape ? () => {} : onClose}>
    <Card label={title} onOutside={modal ? undefined : onClose}>
      <CardTitle title={title} onClose={onClose} />
      <Held when={saving} style={s.shrink}>
        <CardBody>{children}</CardBody>
      </Held>
      {foot && <View style={styles.foot}>{foot}</View>}
    </Card>
  </Layer>
);

export function HelpDialog({ text, ...dialog }: Omit<DialogProps, 'children'> & { text: string }) {
  const theme = useTheme();
  return (
    <Dialog {...dialog}>
      <Text style={theme.paragraph}>{text}</Text>
    </Dialog>
  );
}

/** Where a control is in the window. */
export type Place = { x: number; y: number; width: number; height: number };

/** For a control that opens a `DropDown`. Give `anchor` to the control's view; `place` is set while it is open. */
export function useDropDown() {
  const anchor = useRef<ComponentRef<typeof View>>(null);
  const [place, setPlace] = useState<Place>();
  const open = () => anchor.current?.measureInWindow((x, y, width, height) => setPlace({ x, y, width, height }));
  return { anchor, place, open, close: () => setPlace(undefined) };
}

type DropDownProps = { role: 'menu' | 'dialog'; label: string; under: Place; onClose: () => void; children: ReactNode };

/** A card under a control, at least as wide as it. It opens upwards when there is little room below. */
export function DropDown({ role, label, under, onClose, children }: DropDownProps) {
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const top = under.y + under.height + space.tiny;
  const below = window.height - insets.bottom - top - space.small;
  const above = under.y - insets.top - space.medium;
  const vertical =
    below >= Math.min(above, 300)
      ? { top, maxHeight: below }
      : { bottom: window.height - under.y + space.tiny, maxHeight: above };
  const right = window.width - under.x - under.width;
  const horizontal = under.x <= right ? { left: under.x } : { right };
  const width = { minWidth: Math.max(under.width, 200), maxWidth: Math.max(under.width, 300) };
  return (
    <Layer onBack={onClose}>
      <Backdrop clear onPress={onClose} />
      <View role={role} aria-label={label} style={[styles.dropped, vertical, horizontal, width]}>
        {children}
      </View>
    </Layer>
  );
}

const floating = {
  backgroundColor: '#fff',
  boxShadow: '0px 6px 24px rgba(20, 20, 40, 0.22)',
  overflow: 'hidden',
} as const;

const styles = StyleSheet.create({
  window: { paddingHorizontal: '5%' },
  card: { ...floating, width: '100%', maxWidth: 400, maxHeight: '100%', borderRadius: 12 },
  title: { minHeight: 56, paddingLeft: 20, paddingRight: space.small },
  body: { flexGrow: 0 },
  content: { gap: space.large, paddingHorizontal: 20, paddingBottom: 20 },
  foot: { paddingHorizontal: 20, paddingVertical: space.medium, borderTopWidth: 1, borderColor: divider },
  dropped: { ...floating, position: 'absolute', paddingVertical: space.tiny, borderRadius: 8 },
});
