import {
  BILL_RECEIPT_SAVE_URL,
  GET_PAYMENT_MODE_URL,
  MAKE_PAYMENT_GET_URL,
  PAYMENT_REQUEST_URL,
  paymentTypeKind,
  PG_SETTING_SAVE_URL,
  PG_SETTING_URL,
} from '../../protocol/collection/payments.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { paymentMode } from '../../protocol/money/kinds.ts';
import { numbered } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { storeFile } from '../core/documents/files.ts';
import { notify } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, flag, id, record, text } from '../core/requests/read.ts';
import { committeeFor } from '../core/requests/rights.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { unitLabel } from '../core/society/layout.ts';
import { Units } from '../core/society/records.ts';
import { amount, checkPositive, money } from '../money/amounts.ts';
import { unitBalances } from '../money/invoice-records.ts';
import { payerFields } from '../money/payers.ts';
import { receive } from '../money/payments.ts';
import { askAboutOpenCheckouts, creditConfirmed } from './open-checkouts.ts';
import { checkOffered, knownWays, offeredWays, storedChoices } from './ways-to-pay.ts';

/** A way that isn't available can't be switched, so what the app sends for it is nobody's choice. */
function switchesOf(call: MemberCall): Record<string, number> {
  const choices = storedChoices(call);
  const available = knownWays(call).filter(({ isAvailable }) => isAvailable);
  return Object.fromEntries(available.map(({ id }) => [`md${id}`, Number(choices[`md${id}`] ?? 1)]));
}

const choosing = { permission: adminMay.seePermissionsAndPaymentMethods };

answer('admin', PG_SETTING_URL, choosing, call => {
  const ways = knownWays(call);
  const pg_settings = storedChoices(call);
  const switches = switchesOf(call);
  return {
    version: versionOf(switches),
    data: ways.map(({ id, name, desc, is_type, isAvailable }) => ({
      id,
      name,
      desc,
      image: '',
      is_type,
      is_default: Number(isAvailable),
    })),
    len: Object.keys(pg_settings).length,
    pg_settings,
    pg_provider: ways
      .filter(({ is_type, isAvailable }) => is_type === paymentTypeKind.gateway && isAvailable)
      .map(way => ({ payment_type_id: way.id })),
  };
});

answer('admin', PG_SETTING_SAVE_URL, choosing, call => {
  const switches = switchesOf(call);
  const posted = Object.entries(record(call.body.pg_settings, 'The payment methods'))
    .filter(([key]) => Object.hasOwn(switches, key))
    .map(([key, value]) => [key, Number(flag(value))]);
  for (const [key, is_on] of Object.entries(merged(call, switches, Object.fromEntries(posted) as typeof switches)))
    call.db.run`
      insert or replace into payment_choices (society_id, payment_type_id, is_on)
      values (${call.society.id}, ${Number(key.replace('md', ''))}, ${is_on})`;
  const warning = offeredWays(call).length ? '' : " None is on, so residents can't pay in the app.";
  return { message: `Payment methods saved.${warning}` };
});

answer('user', MAKE_PAYMENT_GET_URL, { prepare: askAboutOpenCheckouts }, (call, asked) => {
  creditConfirmed(call, asked);
  const unit_id = call.member.unit_id!;
  const ways = offeredWays(call);
  const options = (kind: number) =>
    ways.filter(way => way.is_type === kind).map(({ id, name, navigate_name }) => ({ id, name, navigate_name }));
  return {
    ...unitBalances(call, unit_id),
    unit: { id: unit_id, show_number: unitLabel(call.db, unit_id) },
    payment_method: { online: options(paymentTypeKind.gateway), offline: options(paymentTypeKind.offline) },
  };
});

answer('user', PAYMENT_REQUEST_URL, {}, call => {
  checkPositive(amount(call.body.total_amount_paid));
  text(call.body.receipt_notes, 'Note');
  if (!offeredWays(call).length)
    throw new Refusal('Your society takes no payments in the app. Please ask the committee.');
  return {};
});

const transferKinds = numbered(1, ['UPI', 'NEFT', 'IMPS', 'RTGS']);

answer('user', GET_PAYMENT_MODE_URL, {}, () => ({ payment_method: transferKinds }));

answer('user', BILL_RECEIPT_SAVE_URL, {}, call => {
  const { db, member, body } = call;
  const mode = choice(body.payment_mode, Object.values(paymentMode), 'Payment Mode');
  checkOffered(call, mode);
  const image = storeFile(db, '/uploads/receipt/', body.image);
  if (!image) throw new Refusal('Please choose image');
  const unit = db.get(Units, member.unit_id!);
  const paise = amount(body.total_amount_paid);
  const payer = payerFields(member);
  const details = {
    mode,
    image,
    ...payer,
    transfer_kind: transferKinds.find(kind => kind.id === id(body.payment_method))?.name,
    bank_name: text(body.bank_name, 'Bank Name', 100),
    cheque_number: text(body.cheque_number, 'Cheque No.', 30),
    notes: text(body.receipt_notes, 'Note'),
  };
  const received = { amount: paise, date: date(body.payment_date, 'Payment Date'), isWaiting: true, details };
  const record_id = receive(call, unit, received);

  const show_number = unitLabel(db, unit.id);
  notify(call, committeeFor(db, unit, adminMay.receivePayment, adminMay.seeDuesAndReceipts), {
    kind: noticeKinds.payment,
    record_id,
    subject: 'Payment to approve',
    message: `${payer.payer_name}, ${show_number}, has uploaded a payment of Rs ${money(paise)}.`,
    route: 'BillUnit',
    params: { data: { id: unit.id, wing_id: unit.wing_id, show_number } },
  });
  return { message: 'Your payment was sent to the committee. It counts once they have accepted it.' };
});
