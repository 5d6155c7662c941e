import type { ReactNode } from 'react';
import { StyleSheet, Text, View, type StyleProp, type TextStyle } from 'react-native';
import { format_date } from '../../../protocol/dates.ts';
import { entryType } from '../../../protocol/money/records.ts';
import { amountText, assign_empty, same } from '../../../protocol/values.ts';
import { divider, ink } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { Press } from './press.tsx';

/** A text is shown as the server wrote it. Pass a computed total through `twoDecimals`. */
export type Money = string | number | null | undefined;

type AmountProps = {
  value: Money;
  /** What stands before the figure. */
  sign?: '₹' | '+ ₹' | '- ₹' | 'Rs' | '(-) Rs' | '';
  color?: string;
  style?: StyleProp<TextStyle>;
};

/** An amount with its currency. It wraps rather than being cut, because half a figure is another figure. */
export const Amount = ({ value, sign = '₹', color, style }: AmountProps) => (
  <Text style={[styles.amount, style, !!color && { color }]}>
    {[sign, amountText(value) || '0'].filter(Boolean).join(' ')}
  </Text>
);

export function useEntryColor() {
  const theme = useTheme();
  return ({ type }: { type?: number }) => (same(type, entryType.debit) ? theme.debit_color : theme.credit_color);
}

type Line = string | false | null | undefined;

type MoneyRowProps = Pick<AmountProps, 'sign' | 'color'> & {
  title: string;
  /** Small lines under the title. Empty ones are left out. */
  lines?: Line[];
  amount: Money;
  /** The server's date, shown under the amount. */
  date?: string | null;
  /** Says in words that the money does not count yet, such as "Pending". */
  status?: Line;
  statusColor?: string;
  /** Across the row, on at most two lines. */
  notes?: string | null;
  background?: string;
  /** Before the texts: a `Tick`. */
  left?: ReactNode;
  /** Makes the row a check box. */
  checked?: boolean;
  onPress?: () => void;
  /** Under the lines: a `Tag`. */
  children?: ReactNode;
};

/** A voucher, receipt, bill or wallet entry in a list: what it is on the left, amount and date on the right. */
export function MoneyRow(props: MoneyRowProps) {
  const { title, lines = [], amount, sign, color, status, statusColor = ink.normal, checked, onPress } = props;
  const theme = useTheme();
  const date = format_date(props.date);
  const notes = assign_empty(props.notes);
  return (
    <Press
      role={checked === undefined ? 'button' : 'checkbox'}
      checked={checked}
      onPress={onPress}
      style={[styles.row, { backgroundColor: props.background }]}
    >
      <View style={styles.columns}>
        {props.left}
        <View style={[s.fill, styles.lines]}>
          <Text numberOfLines={2} style={styles.title}>
            {title}
          </Text>
          {lines.filter(Boolean).map((line, index) => (
            <Text key={index} style={styles.line}>
              {line}
            </Text>
          ))}
          {props.children}
        </View>
        <View style={[styles.lines, styles.right]}>
          <Amount value={amount} sign={sign} color={color} />
          {!!date && <Text style={theme.caption}>{date}</Text>}
          {!!status && (
            <Text style={[theme.caption, styles.status, { color: statusColor, borderColor: statusColor }]}>
              {status}
            </Text>
          )}
        </View>
      </View>
      {!!notes && (
        <Text numberOfLines={2} style={styles.line}>
          {notes}
        </Text>
      )}
    </Press>
  );
}

/** A label and its amount on one line of an invoice or a report; `total` sets it in bold under a rule. */
export const AmountLine = ({ label, total, ...amount }: AmountProps & { label: string; total?: boolean }) => (
  <View style={[s.between, s.gapWide, styles.pair, total && styles.ruled]}>
    <Text style={[styles.label, s.fill, total && styles.bold]}>{label}</Text>
    <Amount {...amount} style={[styles.paired, total && styles.bold]} />
  </View>
);

const styles = StyleSheet.create({
  amount: { color: ink.strong, fontFamily: font.medium, fontSize: 16, fontVariant: ['tabular-nums'] },
  row: {
    gap: space.tiny,
    paddingVertical: space.medium,
    paddingHorizontal: space.large,
    borderBottomWidth: 1,
    borderColor: divider,
  },
  columns: { flexDirection: 'row', gap: space.medium },
  lines: { gap: 2 },
  right: { alignItems: 'flex-end', maxWidth: '50%' },
  title: { color: ink.strong, fontFamily: font.medium, fontSize: 15, lineHeight: 20 },
  line: { color: ink.muted, fontFamily: font.regular, fontSize: 13, lineHeight: 18 },
  status: { marginTop: 2, paddingHorizontal: 6, paddingVertical: 1, borderWidth: 1, borderRadius: 3 },
  pair: { paddingVertical: space.small },
  ruled: { borderTopWidth: 1, borderColor: ink.normal },
  label: { color: ink.normal, fontFamily: font.regular, fontSize: 14 },
  paired: { fontSize: 14 },
  bold: { fontFamily: font.bold },
});
