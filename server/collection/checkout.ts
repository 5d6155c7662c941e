import {
  EASEBUZZ_PAYMENT_URL,
  gatewayStatus,
  ICICI_PAYMENT_URL,
  PAYTM_PAYMENT_URL,
  RAZORPAY_BILL_PAYMENT_REQUEST_URL,
  RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL,
  RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL,
  type GatewayPayment,
} from '../../protocol/collection/payments.ts';
import { phoneNumber } from '../../protocol/values.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall, type ReadOnly } from '../core/requests/answer.ts';
import { text } from '../core/requests/read.ts';
import { unitLabel } from '../core/society/layout.ts';
import { Units } from '../core/society/records.ts';
import { amount, money } from '../money/amounts.ts';
import { finishCheckout, newTxnId, startCheckout } from '../money/checkouts.ts';
import { Checkouts, type Checkout } from '../money/tables.ts';
import { gatewayOf } from './gateway.ts';
import { askAbout, creditConfirmed, type Asked } from './open-checkouts.ts';
import { checkOffered, onlineWay } from './ways-to-pay.ts';

const smallestOrder = 1_00;

const ordering = (way: number) => async (call: ReadOnly<MemberCall<{ amount: unknown }>>) => {
  checkOffered(call, way);
  const paise = amount(call.body.amount);
  if (paise < smallestOrder) throw new Refusal(`An online payment must be at least Rs ${money(smallestOrder)}.`);
  const { createOrder, key_id } = gatewayOf(call.settings, call.society)!;
  const txn_id = newTxnId();
  return { amount: paise, txn_id, key_id, order_ref: await createOrder(paise, txn_id) };
};

const start = (call: MemberCall, order: Parameters<typeof startCheckout>[3]) =>
  startCheckout(call, call.db.get(Units, call.member.unit_id!), call.member, order);

const statusIds = { open: gatewayStatus.open, paid: gatewayStatus.success, failed: gatewayStatus.failed };

const paymentRecord = ({ txn_id, amount, status, created_at }: Checkout): GatewayPayment => ({
  txn_id,
  total_amount: money(amount),
  amount: money(amount),
  status_id: statusIds[status],
  created_at,
});

answer('user', RAZORPAY_BILL_PAYMENT_REQUEST_URL, { prepare: ordering(onlineWay.card) }, (call, order) => {
  const { db, member, settings, body } = call;
  const checkout = start(call, { ...order, notes: text(body.receipt_notes, 'Note') });
  const { email, first_name, last_name } = member;
  const contact = phoneNumber(member.contact, member.country_code_1);
  return {
    payment: {
      ...paymentRecord(checkout),
      order_id: order.order_ref,
      key_id: order.key_id,
      practice_page: settings.practiceGateway?.checkoutPath?.(order.order_ref),
    },
    user: { email, contact, first_name, last_name, flat_number: unitLabel(db, member.unit_id) },
  };
});

/** A report is only a hint to go and ask the gateway. Nothing in it decides about money. */
async function askAboutReported(call: ReadOnly<MemberCall<{ payment_id: string }>>): Promise<Asked> {
  const checkout = call.db.find(Checkouts, { txn_id: text(call.body.payment_id), membership_id: call.member.id });
  if (!checkout) throw new Refusal('This payment is not known.');
  return checkout.status === 'paid' ? { checkout } : askAbout(call, checkout);
}

answer('user', RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL, { prepare: askAboutReported }, (call, asked) => {
  creditConfirmed(call, [asked]);
  const checkout = call.db.get(Checkouts, asked.checkout.id);
  // After an earlier failure, too, an unconfirmed success must not invite a second payment.
  return { payment: paymentRecord(checkout.status === 'paid' ? checkout : { ...checkout, status: 'open' }) };
});

answer('user', RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL, { prepare: askAboutReported }, (call, asked) => {
  const { checkout, verdict } = asked;
  creditConfirmed(call, [asked]);
  if (verdict?.is === 'unpaid') finishCheckout(call, checkout.txn_id, 'failed');
  const now = call.db.get(Checkouts, checkout.id);
  if (now.status !== 'failed') return { payment: paymentRecord(now) };
  const reason = (verdict?.is === 'unpaid' && verdict.reason) || sentence(call.body.reason);
  return { payment: { ...paymentRecord(now), reason } };
});

/** On Android the checkout describes some errors in JSON, which is no text for a payer. */
const sentence = (reason: unknown) =>
  typeof reason === 'string' && /^[^{<]{1,300}$/.test(reason) ? reason : 'The payment was not completed.';

const pages = [
  [ICICI_PAYMENT_URL, onlineWay.icici],
  [EASEBUZZ_PAYMENT_URL, onlineWay.easebuzz],
  [PAYTM_PAYMENT_URL, onlineWay.paytm],
] as const;

// The page reports nothing to this server: the bills or the wallet, which load next, ask the gateway.
for (const [endpoint, way] of pages)
  answerDownload('user', endpoint, { prepare: ordering(way) }, (call, order) => {
    const { order_ref } = start(call, order);
    return { name: 'payment.html', bytes: Buffer.from(call.settings.practiceGateway!.page(order_ref)), isPage: true };
  });
