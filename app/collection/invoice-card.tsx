import { StyleSheet, Text, View } from 'react-native';
import { BILL_IMAGE_URL } from '../../protocol/billing/meters.ts';
import { invoiceStatus, type InvoiceDetails } from '../../protocol/collection/invoices.ts';
import { format_date } from '../../protocol/dates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { UnitInvoice, UnitInvoiceItem } from '../../protocol/money/records.ts';
import { assign_empty, check_not_empty, exact, fileAt, same, toNumber, twoDecimals } from '../../protocol/values.ts';
import { StoredAttachment } from '../common/blocks/attachment-field.tsx';
import { Captioned, Notice, Section } from '../common/blocks/cards.tsx';
import { Amount, AmountLine } from '../common/blocks/money.tsx';
import { Button, Press } from '../common/blocks/press.tsx';
import { listOf } from '../common/requests/responses.ts';
import { divider, ink } from '../common/theme/colors.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';

/** The lines of a response of `BILL_DETAILS_URL`. */
export const itemsIn = (details?: Pick<InvoiceDetails, 'data'>) => (Array.isArray(details?.data) ? details.data : []);

/** Servers send a meter's photo as a file name or as a full address. */
export const meterPhotoOf = (image?: string) =>
  image && /^https?:/.test(image) ? image : fileAt(BILL_IMAGE_URL, image);

export const MeterPhoto = ({ image }: { image?: string }) => (
  <StoredAttachment picture label="Meter photo" url={meterPhotoOf(image)} />
);

/** 0 without the current reading, where the difference would be negative. */
export const unitsConsumed = ({ unit, previous_reading }: Partial<UnitInvoiceItem>) =>
  assign_empty(unit) ? exact(toNumber(unit) - toNumber(previous_reading)) : 0;

type InvoiceProps = {
  details: Pick<InvoiceDetails, 'bill' | 'data' | 'bill_payments'>;
  /** Without it, a line that waits for its reading has no button. */
  onReading?: (item: UnitInvoiceItem) => void;
  /** A received payment was tapped. */
  onPayment: () => void;
};

/** One unit's bill as three cards: dates and status, lines, totals. An invoice without lines shows nothing. */
export function InvoiceCards({ details, onReading, onPayment }: InvoiceProps) {
  const theme = useTheme();
  const isCommittee = useRole() === 'admin';
  const { bill } = details;
  const items = itemsIn(details);
  if (!bill || !items.length) return null;
  const sign = isCommittee ? 'Rs' : '₹';
  return (
    <>
      <Head bill={bill} />
      <Section title="Items">
        {items.map((item, index) => (
          <Item key={index} {...{ item, sign, onReading, isCommittee }} />
        ))}
      </Section>
      <Section>
        <View>
          <AmountLine label="Sub Total" value={bill.total_amount} sign={sign} />
          {listOf(details.bill_payments).map(({ payment_date, amount }, index) => (
            <Press key={index} onPress={onPayment} style={styles.payment}>
              <AmountLine
                label={`Received on ${format_date(payment_date)}`}
                value={amount}
                sign="(-) Rs"
                color={theme.credit_color}
              />
            </Press>
          ))}
          <AmountLine
            total
            label="Total Due"
            value={twoDecimals(bill.partial_amount)}
            sign={sign}
            color={theme.debit_color}
          />
        </View>
      </Section>
    </>
  );
}

export const PenaltyNotice = ({ text }: { text: string }) => <Notice text={`* Notice: ${text}. *`} />;

function Head({ bill }: { bill: UnitInvoice }) {
  const theme = useTheme();
  const statuses: Record<number, { text: string; color: string }> = {
    [invoiceStatus.unpaid]: { text: 'Unpaid', color: theme.debit_color },
    [invoiceStatus.paid]: { text: 'Paid', color: '#2ED573' },
  };
  const status = statuses[bill.status_id];
  const billFor = [bill.name, bill.interval_text].map(assign_empty).join('\n').trim();
  return (
    <Section>
      <View style={styles.pair}>
        <Captioned label="Bill For" value={billFor} color={theme.primary} />
        <Captioned atEnd label="Bill Date" value={format_date(bill.created_at)} />
      </View>
      {[bill.notes, bill.member_notes].filter(check_not_empty).map((note, index) => (
        <Text key={index} style={styles.small}>
          {note}
        </Text>
      ))}
      <View style={s.between}>
        <Captioned label="Due Date" value={format_date(bill.due_date)} />
        {status && <Text style={[styles.status, { color: status.color }]}>{status.text}</Text>}
      </View>
      {same(bill.is_penalty, 1) && <PenaltyNotice text={bill.penalty_msg} />}
    </Section>
  );
}

type ItemProps = Pick<InvoiceProps, 'onReading'> & { item: UnitInvoiceItem; sign: 'Rs' | '₹'; isCommittee: boolean };

function Item({ item, sign, isCommittee, onReading }: ItemProps) {
  // A resident has entered the current reading, and only the committee can add the previous one.
  const lacksPrevious = same(item.status_id, invoiceStatus.readingAdded);
  const canRead = !lacksPrevious || isCommittee;
  const isMetered = same(item.type, priceType.metered);
  const lines = [
    assign_empty(item.desc),
    isMetered && `Unit Price: ${assign_empty(item.unit_price)}`,
    isMetered && `Previous Reading: ${assign_empty(item.previous_reading)}`,
    isMetered && `Current Reading: ${assign_empty(item.current_reading)}`,
    lacksPrevious && 'The committee still has to add the previous reading.',
  ];
  return (
    <View style={styles.item}>
      <View style={[s.between, s.gapWide]}>
        <Text numberOfLines={1} style={[styles.value, s.fill]}>
          {item.name}
        </Text>
        {lacksPrevious || same(item.status_id, invoiceStatus.readingNeeded) ? (
          canRead && onReading && <Button text="Add Reading" onPress={() => onReading(item)} />
        ) : (
          <Amount value={item.total_amount} sign={sign} style={styles.value} />
        )}
      </View>
      {lines.filter(Boolean).map((line, index) => (
        <Text key={index} style={styles.small}>
          {line}
        </Text>
      ))}
      {isMetered && same(item.is_minimum, 1) && <Notice text={`Minimum usages bill ${item.minimum_amount}`} />}
      {isCommittee && <MeterPhoto image={item.image} />}
    </View>
  );
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', justifyContent: 'space-between', gap: space.large },
  small: { color: ink.muted, fontFamily: font.regular, fontSize: 13, lineHeight: 18 },
  value: { color: ink.strong, fontFamily: font.medium, fontSize: 15, lineHeight: 20 },
  status: { fontFamily: font.bold, fontSize: 18 },
  item: { gap: 2, paddingTop: space.medium, borderTopWidth: 1, borderColor: divider },
  payment: { minHeight: 44, justifyContent: 'center' },
});
