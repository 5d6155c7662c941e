import { Text, View } from 'react-native';
import { BILL_DETAILS_URL, BILL_DOWNLOAD, invoiceDocument, invoiceStatus } from '../../protocol/collection/invoices.ts';
import type { NotifiedInvoice } from '../../protocol/collection/my-bills.ts';
import { format_date } from '../../protocol/dates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { assign_empty, check_not_empty, phoneNumber, rupees, same, toNumber } from '../../protocol/values.ts';
import { Captioned, Notice, Section } from '../common/blocks/cards.tsx';
import { Tag } from '../common/blocks/list.tsx';
import { AmountLine } from '../common/blocks/money.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useLoad, useMarksRead } from '../common/requests/loading.ts';
import { Refused } from '../common/requests/requests.ts';
import { listOf } from '../common/requests/responses.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { itemsIn, MeterPhoto, PenaltyNotice, unitsConsumed } from './invoice-card.tsx';
import { DownloadButtons } from './invoice-downloads.tsx';

/**
 * The notification's copy of an invoice shows at once. It may have been paid since, so the server's newer one replaces
 * it; if that can't be loaded, the copy stays. A push outlives a deleted bill, so `refusal` tells what the server said.
 */
function useNewest(copy: NotifiedInvoice): NotifiedInvoice & { refusal?: string } {
  const load = useLoad(BILL_DETAILS_URL, { id: copy.generate_bill_id, unit_id: copy.unit_id });
  useMarksRead(load);
  const { bill, bill_payments } = load.response ?? {};
  if (load.failure instanceof Refused) return { ...copy, refusal: load.failure.message };
  if (!bill || !same(bill.id, copy.id)) return copy;
  const meter = itemsIn(load.response).find(({ type }) => same(type, priceType.metered));
  const { previous_reading, unit, unit_price, image } = meter ?? copy;
  return { ...copy, ...bill, bill_payments, previous_reading, unit, unit_price, image };
}

const pair = [s.between, s.gapWide];
const captionedPair = [...pair, { alignItems: 'flex-start' } as const];

function Status({ invoice, isMetered }: { invoice: NotifiedInvoice; isMetered: boolean }) {
  const theme = useTheme();
  const is = (status: number) => same(invoice.status_id, status);
  if (is(invoiceStatus.unpaid)) return <Tag text="UnPaid" color={theme.debit_color} />;
  if (is(invoiceStatus.paid))
    return (
      <View style={s.fill}>
        <Captioned atEnd label="Received By" value={assign_empty(invoice.receiver_name)} />
      </View>
    );
  return (
    is(invoiceStatus.paymentWaiting) && !isMetered && <Tag text="Waiting for approval" color={theme.credit_color} />
  );
}

function Readings({ previous_reading, unit, unit_price }: NotifiedInvoice) {
  return (
    <>
      <View style={captionedPair}>
        <Captioned label="Previous Reading" value={assign_empty(previous_reading)} />
        <Captioned atEnd label="Current Reading" value={assign_empty(unit)} />
      </View>
      <View style={pair}>
        <Captioned label="Unit Price" value={rupees(unit_price)} />
        <Captioned atEnd label="Units Consumed" value={String(unitsConsumed({ unit, previous_reading }))} />
      </View>
    </>
  );
}

/** What a bill's notification opens. */
export function UserInvoice({ route }: ScreenProps<{ data?: NotifiedInvoice }>) {
  const theme = useTheme();
  const invoice = useNewest(route.params.data ?? {});
  const address = useAddress(BILL_DOWNLOAD);
  const isMetered = route.name === 'InvoiceVariable';
  const isPaid = same(invoice.status_id, invoiceStatus.paid);
  const { id, generate_bill_id, show_number, billing_name, billing_email, total_amount } = invoice;
  const mobile = phoneNumber(invoice.billing_mobile, invoice.country_code_billing);
  const number = assign_empty(invoice.invoice_id);
  const payments = listOf(invoice.bill_payments);
  const lines = (...texts: unknown[]) => texts.filter(check_not_empty).join('\n');
  const description = lines(invoice.notes, invoice.member_notes);
  const download = (status_id: number) => () =>
    DOWNLOAD_PDF(address({ id, generated_bill_id: generate_bill_id, status_id }), number);
  return (
    <Page title="Invoice" background="shaded">
      <Notice warning text={invoice.refusal} />
      <Section>
        <Captioned label="Billed To" value={lines(show_number, billing_name, billing_email, mobile)} />
        {isMetered && <MeterPhoto image={invoice.image} />}
      </Section>
      <Section>
        <View style={[...pair, s.wrap]}>
          <Text role="heading" style={theme.cardTitle}>
            Invoice Summary
          </Text>
          <Text style={theme.caption}>{`${isMetered ? 'Bill No.' : 'Invoice No.'} ${number}`}</Text>
        </View>
        <View style={captionedPair}>
          <Captioned label="Bill For" value={assign_empty(invoice.bill_type_name)} color={theme.primary} />
          <Captioned atEnd label="Bill Date" value={format_date(invoice.created_at)} />
        </View>
        <View style={captionedPair}>
          <Captioned label="Due Date" value={format_date(invoice.due_date)} />
          <Status {...{ invoice, isMetered }} />
        </View>
        {isMetered && <Readings {...invoice} />}
        {(isMetered ? same(invoice.is_penalty, 1) : toNumber(invoice.is_penalty) > 0) && (
          <PenaltyNotice text={assign_empty(invoice.penalty_msg)} />
        )}
        {isPaid && (
          <View style={pair}>
            <Captioned label="Payment Date" value={format_date(invoice.payment_date)} />
            <Tag text="Paid" color={theme.paid_color} />
          </View>
        )}
        {!!description && <Captioned label="Description" value={description} />}
        <AmountLine total label="Total Amount:" value={total_amount} />
      </Section>
      {payments.length > 0 && (
        <Section>
          <View>
            <AmountLine label="Total Due" value={total_amount} sign="Rs" />
            {payments.map(({ payment_date, amount }, index) => (
              <AmountLine key={index} label={`Paid on ${format_date(payment_date)}`} value={amount} sign="Rs" />
            ))}
            <AmountLine total label="Total" value={invoice.partial_amount} sign="Rs" />
          </View>
        </Section>
      )}
      <DownloadButtons
        isPaid={isPaid}
        saveBill={download(invoiceDocument.bill)}
        saveReceipt={download(invoiceDocument.receipt)}
      />
    </Page>
  );
}
