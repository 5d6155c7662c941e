import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { assign_empty } from '../../../protocol/values.ts';
import { ink } from '../theme/colors.ts';
import { Icon, type IconFamily } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { Press } from './press.tsx';

/** Fields or facts that belong together, on a page with the background "shaded". */
export function Section({ title, children }: { title?: string; children: ReactNode }) {
  const { main_title, primary } = useTheme();
  return (
    <View style={[s.card, styles.section]}>
      {!!title && (
        <Text role="heading" style={[main_title, { color: primary }]}>
          {title}
        </Text>
      )}
      {children}
    </View>
  );
}

/** A label, with its colon, and the value at its right. */
export function Pair({ label, value, isFault }: { label: string; value: unknown; isFault?: boolean }) {
  const { debit_color: color } = useTheme();
  return (
    <View style={styles.pair}>
      <Text style={[styles.label, isFault && { color }]}>{label}</Text>
      <Text style={[s.fill, styles.value, isFault && { color }]}>{assign_empty(value)}</Text>
    </View>
  );
}

/** A value under its label. `atEnd` sets both to the right. */
export const Captioned = (props: { label: string; value: string; color?: string; atEnd?: boolean }) => (
  <View style={props.atEnd ? styles.atEnd : s.shrink}>
    <Text style={styles.small}>{props.label}</Text>
    <Text style={[styles.captioned, props.atEnd && styles.toRight, !!props.color && { color: props.color }]}>
      {props.value}
    </Text>
  </View>
);

/** A sentence about a bill, in the theme's colour of notices. A `warning` of our own is darker, to be read easily. */
export function Notice({ text, warning }: { text?: string; warning?: boolean }) {
  const theme = useTheme();
  const color = warning ? ink.danger : theme.member_notes_text.color;
  return !!text && <Text style={[styles.label, styles.notice, { color, borderColor: color }]}>{text}</Text>;
}

/** `type` is the icon's family: SimpleLineIcons unless given. */
type MenuCardProps = { name: string; desc: string; icon: string; type?: IconFamily; onPress: () => void };

/** A menu entry with a description, on a page with the background "shaded". */
export function MenuCard({ name, desc, icon, type = 'SimpleLineIcons', onPress }: MenuCardProps) {
  const { cardTitle, primaryColor: color } = useTheme();
  return (
    <Press onPress={onPress} style={[s.card, s.row, s.pad, s.gapWide]}>
      <Icon family={type} name={icon} style={[styles.icon, { color }]} />
      <View style={[s.fill, styles.lines]}>
        <Text style={[cardTitle, { color }]}>{name}</Text>
        <Text style={styles.small}>{desc}</Text>
      </View>
    </Press>
  );
}

const styles = StyleSheet.create({
  section: { padding: space.large, gap: space.medium },
  pair: { flexDirection: 'row', gap: space.small },
  label: { color: ink.muted, fontFamily: font.regular, fontSize: 14, lineHeight: 20 },
  value: { color: ink.strong, fontFamily: font.medium, fontSize: 14, lineHeight: 20, textAlign: 'right' },
  atEnd: { alignItems: 'flex-end' },
  toRight: { textAlign: 'right' },
  small: { color: ink.muted, fontFamily: font.regular, fontSize: 13, lineHeight: 18 },
  captioned: { color: ink.strong, fontFamily: font.medium, fontSize: 15, lineHeight: 20 },
  notice: { paddingLeft: space.medium, borderLeftWidth: 3 },
  icon: { width: 24, fontSize: 22, textAlign: 'center' },
  lines: { gap: space.tiny },
});
