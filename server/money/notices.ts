import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import type { NoticeLink } from '../../protocol/community/notice-links.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { format_date } from '../../protocol/dates.ts';
import { priceType, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { sendAutomaticSms } from '../community/sms-records.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { notify } from '../core/messages/notify.ts';
import { withoutLinks } from '../core/messages/outbox.ts';
import type { Work } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { unitLabel } from '../core/society/layout.ts';
import { householdOf } from '../core/society/occupancy.ts';
import { canBeTexted } from '../core/society/people.ts';
import { Memberships, Units, type Society } from '../core/society/records.ts';
import { money } from './amounts.ts';
import { penaltyNotice } from './invoice-records.ts';
import { readersOf, residentsOn } from './payers.ts';
import { notifiedReceipt, receiptNumber } from './receipt-records.ts';
import type { Standing } from './standing.ts';
import { BillLines, Bills, type Bill, type Voucher } from './tables.ts';

export type Sender = Work & { society: Society };

const subjects = { issued: 'New bill', unpaid: 'Bill reminder', meter: 'Meter reading needed' };

function stateText({ ready_on, due, due_date }: Standing) {
  if (!ready_on) return 'the meter reading is needed';
  return due ? `Rs ${money(due)} is due by ${format_date(due_date)}` : 'paid from your wallet';
}

/** Notifies the units of these invoices of one bill. Returns those whose payers were written to, by mail or SMS. */
export function notifyOfInvoices(
  sender: Sender,
  bill: Bill,
  invoices: readonly Standing[],
  occasion: keyof typeof subjects,
) {
  const { db } = sender;
  const subject = subjects[occasion];
  const readOnlyRoute = db.find(BillLines, { bill_id: bill.id, type: priceType.metered })
    ? 'InvoiceVariable'
    : 'Invoice';
  const messages = invoices.map(invoice => {
    const { unit_id, due, due_date } = invoice;
    const show_number = unitLabel(db, unit_id);
    const message = `${bill.name}, ${show_number}: ${stateText(invoice)}.`;
    // Enough to show the invoice without a request. The numbers and the meter's photo stay out of a push.
    const data = {
      id: invoice.id,
      generate_bill_id: bill.id,
      unit_id,
      show_number,
      invoice_id: invoice.number,
      billing_name: invoice.payer_name,
      bill_type_name: bill.name,
      created_at: bill.invoice_date,
      due_date,
      status_id: invoice.status,
      total_amount: money(invoice.total),
      partial_amount: money(due),
      ...penaltyNotice(invoice),
    };
    const notice = { kind: noticeKinds.bill, record_id: bill.id, subject, message, params: { data } };
    for (const { id, is_extra } of readersOf(db, unit_id)) {
      // Only the invoice in My Bills takes a reading, and it is always that of the resident's own unit.
      const takesReading = invoice.status === invoiceStatus.readingNeeded && !is_extra;
      const route = takesReading ? 'InvoiceAllItem' : readOnlyRoute;
      notify(sender, [id], { ...notice, message: toldTo(is_extra, message, due), route });
    }
    return { unit_id, message };
  });
  if (occasion === 'issued') db.update(Bills, bill.id, { is_notified: 1 });
  return writeToPayers(sender, subject, messages);
}

/** Where a reader of a unit's bills finds what it owes: "My Bills" shows their home, and an extra unit has its own page. */
function duesPage(db: ReadOnlyDatabase, unit_id: number, is_extra: number): NoticeLink {
  if (!is_extra) return { route: 'Bills' };
  const { id, wing_id } = db.get(Units, unit_id);
  return { route: 'BillUnit', params: { data: { id, wing_id, show_number: unitLabel(db, id) } } };
}

/** The app takes an owner's payments for their own home, and none for an extra unit. */
const toldTo = (is_extra: number, message: string, due = 0) =>
  is_extra && due ? `${message} The committee takes the payment.` : message;

/** Reminds each unit once of all that it owes. */
export function notifyOfDues(sender: Sender, owed: readonly { unit_id: number; due: number }[]) {
  const messages = owed.map(({ unit_id, due }) => ({
    unit_id,
    due,
    message: `${unitLabel(sender.db, unit_id)}: Rs ${money(due)} is due on your bills.`,
  }));
  return tellOfDues(sender, subjects.unpaid, messages);
}

type UnitMessage = { unit_id: number; message: string; due?: number };

/** Tells units what they owe, and writes to their payers. The notification opens their dues. */
export function tellOfDues(sender: Sender, subject: string, messages: readonly UnitMessage[]) {
  const { db } = sender;
  for (const { unit_id, message: text, due } of messages)
    for (const { id, is_extra } of readersOf(db, unit_id)) {
      const message = toldTo(is_extra, text, due);
      notify(sender, [id], { kind: noticeKinds.bill, subject, message, ...duesPage(db, unit_id, is_extra) });
    }
  return writeToPayers(sender, subject, messages);
}

/** The committee enters the addresses, and nobody has confirmed them. */
const mailsToAddress: Limit = { name: 'mails to payers', minutes: 24 * 60, perAccount: 10 };
const remindersToUnit: Limit = { name: 'reminders by mail', minutes: 24 * 60, perAccount: 1 };

/**
 * One mail to each address, with all of its units, and one SMS to each payer if the society has that switched on. Returns
 * the ids of the units that were written to.
 */
function writeToPayers(sender: Sender, subject: string, messages: readonly UnitMessage[]): Set<number> {
  const { db, today, send, society } = sender;
  const isReminder = [subjects.unpaid, subjects.meter].includes(subject);
  const toAddress = (to: string) => `${today} ${to}`;
  const toUnit = ({ unit_id }: UnitMessage) => `${today} ${subject} ${unit_id}`;
  const letters = messages.flatMap(message => {
    const payer = householdOf(db, message.unit_id);
    return payer ? [{ ...message, payer, to: payer.billing_email || payer.email }] : [];
  });

  const mailed = letters.filter(
    letter =>
      letter.to &&
      !isOverLimit(sender, mailsToAddress, toAddress(letter.to)) &&
      !(isReminder && isOverLimit(sender, remindersToUnit, toUnit(letter))),
  );
  const textOf = (some: UnitMessage[], separator: string) => some.map(({ message }) => message).join(separator);
  for (const [to, some] of Map.groupBy(mailed, letter => letter.to)) {
    countAttempt(sender, mailsToAddress, toAddress(to));
    send({ to, subject: withoutLinks(`${society.name}: ${subject}`), text: withoutLinks(textOf(some, '\n')) });
  }
  if (isReminder) countAttempt(sender, remindersToUnit, ...mailed.map(toUnit));

  const byPayer = Map.groupBy(letters, ({ payer }) => payer.id);
  const isTexted = sendAutomaticSms(sender, 'bill', [...byPayer.keys()], id => textOf(byPayer.get(id)!, ' '));
  const texted = isTexted ? letters.filter(({ payer }) => canBeTexted(payer)) : [];
  return new Set([...mailed, ...texted].map(({ unit_id }) => unit_id));
}

function paymentNews(db: ReadOnlyDatabase, voucher: Voucher) {
  const payment = `Rs ${money(voucher.amount)} for ${unitLabel(db, voucher.unit_id)}`;
  if (voucher.status === receiptStatus.rejected)
    return {
      subject: 'Payment rejected',
      message: `Your payment of ${payment} was rejected: ${voucher.reject_reason}.`,
    };
  if (voucher.kind === voucherKind.refund) {
    const source = voucher.is_deposit ? 'deposit' : 'wallet';
    return { subject: 'Refund paid', message: `${payment} was refunded from its ${source}.` };
  }
  const message = `${payment} was received. Your receipt is ${receiptNumber(voucher)}.`;
  return { subject: 'Payment received', message };
}

/** Tells a unit of a receipt, a refund, or a cheque that was returned. Only its payer hears that an upload was rejected. */
export function notifyOfPayment(sender: Sender, voucher: Voucher) {
  const { db } = sender;
  const { unit_id, payer_id, status, image } = voucher;
  const payer = payer_id ? [payer_id] : [];
  const { subject, message } = paymentNews(db, voucher);
  const recipients = status === receiptStatus.rejected && image ? payer : residentsOn(db, unit_id!);
  for (const id of recipients) {
    const data = notifiedReceipt({ db, member: db.get(Memberships, id) }, voucher);
    const notice = { kind: noticeKinds.payment, record_id: voucher.id, subject, message };
    notify(sender, [id], { ...notice, route: 'WalletView', params: { data } });
  }
  sendAutomaticSms(sender, 'payment', payer, message);
}
