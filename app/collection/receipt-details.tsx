import { StyleSheet, Text, View } from 'react-native';
import { RECEIPT_UNIT_PDF_URL, RECEIPT_VIEW_SUMMERY_URL, type PaidBill } from '../../protocol/collection/receipts.ts';
import { format_date } from '../../protocol/dates.ts';
import { paymentMode, voucherKind } from '../../protocol/money/kinds.ts';
import type { PaymentReceipt } from '../../protocol/money/records.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { assign_empty, phoneNumber, same } from '../../protocol/values.ts';
import { DetailsPage, Facts, Menu } from '../common/blocks/details.tsx';
import { Amount, useEntryColor } from '../common/blocks/money.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Empty } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { DOWNLOAD_PDF, share_content, useAddress } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { system } from '../platform/device.ts';
import { sendSms } from '../platform/phone.ts';
import { useReceiptActions } from './receipt-actions.ts';
import { get_transaction_id } from './wallet-entry.tsx';

/** With `is_action`, whatever its value, it is read-only. An edit or a deletion ends on the list `navigate`. */
type Params = {
  data: { id: number; receipt_number?: string; payment_mode?: string };
  is_action?: number;
  navigate?: RouteName;
};

export function AdminBillSummaryView({ route }: ScreenProps<Params>) {
  const { data: opened, is_action, navigate = 'BillSummary' } = route.params;
  const load = useLoad(RECEIPT_VIEW_SUMMERY_URL, opened);
  const loaded = load.response?.credit_transaction;
  const receipt = loaded?.id ? { ...loaded, payment_mode: opened.payment_mode ?? loaded.payment_mode } : undefined;
  const title = opened.receipt_number || 'Receipt';
  const { edit, deletion, busy } = useReceiptActions(is_action === undefined ? receipt : undefined, title, navigate);
  return (
    <DetailsPage title={title} load={load} busy={busy} right={deletion && <Menu actions={[edit, deletion]} />}>
      {receipt ? (
        <Receipt receipt={receipt} bills={listOf(load.response?.data)} />
      ) : (
        <Empty text={load.response?.message || 'There is nothing to show.'} />
      )}
    </DetailsPage>
  );
}

const isReceipt = ({ voucher_type_id }: PaymentReceipt) => same(voucher_type_id, voucherKind.receipt);

function Receipt({ receipt, bills }: { receipt: PaymentReceipt & { avaliable_amount: string }; bills: PaidBill[] }) {
  const theme = useTheme();
  const color = useEntryColor()(receipt);
  const address = useAddress(RECEIPT_UNIT_PDF_URL);
  const isCheque = same(receipt.payment_method, paymentMode.cheque);
  return (
    <>
      <View style={styles.payer}>
        <PayerBand payer={receipt} />
      </View>
      <Facts
        facts={[
          {
            label: 'Transaction Id',
            value: <Text style={[theme.cardTitle, { color }]}>{get_transaction_id(receipt)}</Text>,
          },
          { label: 'Custom Voucher no.', value: receipt.custom_receipt },
          { label: 'Amount', value: <Amount value={receipt.amount} color={color} /> },
          { label: 'Payment Mode', value: receipt.payment_mode },
          isCheque && { label: 'Bank Name', value: receipt.bank_name },
          isCheque && { label: 'Cheque No.', value: receipt.cheque_number },
          { label: 'Payment Date', value: format_date(receipt.payment_date) },
          { label: isReceipt(receipt) ? 'Receiver Name' : 'Created By', value: receipt.receiver_name },
          { label: 'Payment Notes', value: receipt.payment_notes },
        ]}
      />
      <Facts heading="Payment For" facts={bills.map(bill => ({ value: <PaidBillLine bill={bill} /> }))} />
      <Facts
        facts={[
          isReceipt(receipt)
            ? { label: 'Current Balance:', value: <Amount value={receipt.avaliable_amount} /> }
            : { label: 'Refund Amount:', value: <Amount value={receipt.amount} /> },
        ]}
      />
      <View style={s.gap}>
        <Button
          text="Download"
          icon="download"
          onPress={() => DOWNLOAD_PDF(address({ user_transaction_id: receipt.id }), receipt.receipt_number)}
        />
        {system !== 'ios' && <ShareButtons receipt={receipt} />}
      </View>
    </>
  );
}

function PaidBillLine({ bill }: { bill: PaidBill }) {
  const theme = useTheme();
  return (
    <View style={[s.between, s.gapWide]}>
      <View style={s.fill}>
        <Text style={theme.cardLabel}>{bill.name}</Text>
        <Text style={theme.caption}>Inv No. {bill.show_invoice_id}</Text>
      </View>
      <View style={styles.right}>
        <Amount sign="- ₹" value={bill.amount} color={theme.debit_color} />
        <Text style={theme.caption}>{format_date(bill.payment_date)}</Text>
      </View>
    </View>
  );
}

function ShareButtons({ receipt }: { receipt: PaymentReceipt }) {
  const { amount, show_number } = receipt;
  const whatsAppNumber = phoneNumber(receipt.billing_mobile, receipt.country_code_billing);
  const greeting = `Dear ${assign_empty(receipt.billing_name)}\n`;
  const sms = isReceipt(receipt)
    ? `${greeting}Thank you for the payment you made to us for the sum of ${amount}`
    : `${greeting}We have refund of ${amount}. \n I here by acknowledge receipt of refund payment.`;
  const message = isReceipt(receipt) ? `${sms}. \n I here by acknowledge receipt of payment.` : sms;
  const shared = { message, title: show_number, subject: show_number, whatsAppNumber };
  return (
    <>
      <Button text="Share on WhatsApp" icon="whatsapp" onPress={() => share_content(shared, 'application/pdf')} />
      {!!whatsAppNumber && (
        <Button text="Send By Message" icon="comment" onPress={() => sendSms(whatsAppNumber, sms)} />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  payer: { margin: -space.large, marginBottom: 0 },
  right: { alignItems: 'flex-end' },
});
