import {
  BILL_MAKE_PAID_ALL_URL,
  BILL_MAKE_PAID_URL,
  BILL_STATUS_UPDATE_URL,
  paymentDecision,
  type MakePaidForm,
} from '../../protocol/collection/collection.ts';
import { ledgerGroup, paymentMode } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, flag, id, record, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import type { UnitRow } from '../core/society/records.ts';
import { amount, money } from '../money/amounts.ts';
import { decidedBy } from '../money/authors.ts';
import { paymentAccount } from '../money/books.ts';
import { notifyOfPayment } from '../money/notices.ts';
import { decide, makePaid } from '../money/payments.ts';
import { dueOn } from '../money/penalty.ts';
import { receiptNumber } from '../money/receipt-records.ts';
import { balances, openInvoicesOf } from '../money/standing.ts';
import { Invoices, Vouchers } from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { readReceivedMoney } from './received-money.ts';
import { rejectReasons } from './unit-money.ts';

const rights = { permission: adminMay.receivePayment };

/**
 * Keeps two committee members from recording the same part payment. Where nothing is due, `makePaid` says so. The screen
 * showed what is due today, or on the payment's date if that is the day on which it was opened.
 */
function checkStillDue(call: MemberCall<MakePaidForm>, shown: unknown, unit_id: number, invoice_id?: number) {
  const due = dueOn(call, unit_id, call.today, invoice_id);
  if (!due || shown === undefined) return;
  const paidOn = date(call.body.payment_date, 'Payment Date') || call.today;
  if (![due, dueOn(call, unit_id, paidOn, invoice_id)].includes(amount(shown, 'The amount due')))
    throw outdated(
      `The amount due has changed to Rs ${money(due)} meanwhile. Please reload, and check whether this payment was recorded already.`,
    );
}

function pay(call: MemberCall<MakePaidForm>, unit: UnitRow, invoiceIds: number[]) {
  const { db, society, body, today } = call;
  const { date, ...received } = readReceivedMoney(call);
  const isWaiting =
    !!received.accountId &&
    paymentAccount(db, society.id, received.accountId).group_id === ledgerGroup.bank &&
    received.details.mode === paymentMode.cheque &&
    !flag(body.is_cleared_cheque ?? 1);
  const receipt = received.accountId ? { ...received, isWaiting } : undefined;
  const waive = flag(body.exclude_penalty);
  const { receipt_id, due, usesWallet } = makePaid(call, unit, invoiceIds, {
    date: receipt ? date : today,
    waive,
    receipt,
  });

  const state = due ? `Rs ${money(due)} is still due.` : `The ${invoiceIds.length > 1 ? 'bills are' : 'bill is'} paid.`;
  if (usesWallet)
    return {
      message: `The money in the wallet was used. ${state} Record money that was handed to you with "Advance".`,
    };
  if (!receipt_id) return { message: state };
  if (isWaiting) return { message: 'The cheque is recorded. Accept it under Payment Request once it has cleared.' };
  const voucher = db.get(Vouchers, receipt_id);
  notifyOfPayment(call, voucher);
  // An earlier payment that is entered later can also free money that came after it.
  const { balance } = balances(call, unit.id);
  const kept = balance ? ` Rs ${money(balance)} is in the wallet.` : '';
  return { message: `Receipt ${receiptNumber(voucher)} is recorded. ${state}${kept}` };
}

answer('admin', BILL_MAKE_PAID_URL, rights, call => {
  const invoice = own(call, Invoices, call.body.id);
  const unit = unitOf(call, invoice.unit_id);
  checkStillDue(call, call.body.partial_amount, unit.id, invoice.id);
  return pay(call, unit, [invoice.id]);
});

answer('admin', BILL_MAKE_PAID_ALL_URL, rights, call => {
  const { body } = call;
  const unit = unitOf(call, body.unit_id);
  checkStillDue(call, body.total_amount, unit.id);
  const ticks = record(body.billArr, 'The choice of bills');
  const open = openInvoicesOf(call, unit.id).map(({ id }) => id);
  const chosen = open.filter(id => flag(ticks[`md${id}`]));
  if (open.length && !chosen.length) throw new Refusal('Please tick at least one bill.');
  return pay(call, unit, chosen);
});

answer('admin', BILL_STATUS_UPDATE_URL, rights, call => {
  const { db, body } = call;
  const payment = own(call, Vouchers, body.id);
  const unit = unitOf(call, payment.unit_id);
  // A colleague may have corrected it since the screen was opened.
  if (body.amount !== undefined && amount(body.amount) !== payment.amount)
    throw outdated(
      `This payment was changed to Rs ${money(payment.amount)} meanwhile. Please go back and open it again.`,
    );
  const isAccepted = choice(body.status_id, Object.values(paymentDecision), 'The decision') === paymentDecision.accept;
  const signed = { payment_notes: text(body.payment_notes, 'Note'), created_by: decidedBy(call, payment) };
  if (isAccepted) {
    const booking = { accountId: id(body.payment_method), date: date(body.payment_date, 'Payment Date') };
    decide(call, payment, { ...signed, ...booking, settle: flag(body.is_bill_settlement) });
  } else {
    const reason = rejectReasons.find(reason => reason.id === id(body.reject_reason_id));
    if (!reason) throw new Refusal('Please choose the reason for rejecting it.');
    decide(call, payment, { ...signed, reason: reason.name });
  }
  const decided = db.get(Vouchers, payment.id);
  notifyOfPayment(call, decided);
  if (!isAccepted) return { message: 'Payment rejected.' };
  const { due } = balances(call, unit.id);
  return {
    message: `Payment accepted as receipt ${receiptNumber(decided)}.${due ? ` Rs ${money(due)} is still due.` : ''}`,
  };
});
