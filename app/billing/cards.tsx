import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { assign_empty, same } from '../../protocol/values.ts';
import { ink, surface } from '../common/colors.ts';
import { listOf } from '../common/responses.ts';
import { useTheme } from '../common/role.tsx';
import { font, s, space } from '../common/theme.ts';

/** A record's switch is off when it is missing, empty or 0. */
export const isOn = (value: unknown) => !['', '0', 'false'].includes(assign_empty(value));

export const withId = <Row extends { id: number | string }>(
  rows: readonly Row[] | undefined,
  id: number | string | undefined,
) => listOf(rows).find(row => same(row.id, id));

/** Fields or facts that belong together, on a page with the background "shaded". */
export function Section({ title, children }: { title?: string; children: ReactNode }) {
  const { main_title, primary } = useTheme();
  return (
    <View style={styles.card}>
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
export const Pair = ({ label, value, isFault }: { label: string; value: unknown; isFault?: boolean }) => (
  <View style={styles.pair}>
    <Text style={[styles.label, isFault && styles.fault]}>{label}</Text>
    <Text style={[s.fill, styles.value, isFault && styles.fault]}>{assign_empty(value)}</Text>
  </View>
);

/** A sentence that says what will happen. */
export function Notice({ text }: { text?: string }) {
  const { primary } = useTheme();
  return !!text && <Text style={[styles.label, styles.notice, { borderColor: primary }]}>{text}</Text>;
}

const styles = StyleSheet.create({
  card: {
    ...s.pad,
    gap: space.medium,
    borderRadius: 12,
    backgroundColor: surface.card,
    boxShadow: '0px 1px 2px rgba(0, 0, 0, 0.08)',
  },
  pair: { flexDirection: 'row', gap: space.small },
  label: { color: ink.muted, fontFamily: font.regular, fontSize: 14, lineHeight: 20 },
  value: { color: ink.strong, fontFamily: font.medium, fontSize: 14, lineHeight: 20, textAlign: 'right' },
  fault: { color: ink.danger },
  notice: { color: ink.normal, paddingLeft: space.medium, borderLeftWidth: 3 },
});
