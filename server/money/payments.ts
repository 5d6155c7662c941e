import { noticeKinds } from '../../protocol/community/notifications.ts';
import { ledgerGroup, paymentMode, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { deleteNotifications, markReadByAll } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { householdOf } from '../core/society/occupancy.ts';
import type { UnitRow } from '../core/society/records.ts';
import { checkPositive, money, nextNumber, type MoneyWork } from './amounts.ts';
import { builtInAccount, paymentAccount } from './books.ts';
import { payerFields } from './payers.ts';
import { standingsOn } from './penalty.ts';
import {
  correct,
  invoicesPaidBy,
  payFromWallet,
  settleAnew,
  unspentOf,
  unspentReceiptsOf,
  waivePenalty,
} from './settling.ts';
import { balances, openInvoicesOf, waitingPaymentsOf } from './standing.ts';
import { Allocations, Vouchers, type Account, type Voucher } from './tables.ts';
import { checkNotRefunded } from './vouchers.ts';

type Unit = Pick<UnitRow, 'id' | 'society_id'>;

/** What is stored of a payment without changing the books. The payer is the unit's billing contact unless it is named. */
type PaymentDetails = Partial<
  Pick<
    Voucher,
    | 'mode'
    | 'bank_name'
    | 'cheque_number'
    | 'custom_number'
    | 'transfer_kind'
    | 'txn_id'
    | 'txn_ref'
    | 'image'
    | 'notes'
    | 'payment_notes'
    | 'payer_id'
    | 'payer_name'
    | 'created_by'
  >
>;
export type PaymentFields = { amount: number; date: string; accountId?: number; details?: PaymentDetails };

/** A cash account takes cash only, and only a cheque has a bank and a number. */
function modeFor(account: Account | undefined, { mode, bank_name, cheque_number, transfer_kind }: PaymentDetails) {
  const isCash = account?.group_id === ledgerGroup.cash;
  const stored = isCash ? paymentMode.cash : mode || paymentMode.transfer;
  const isCheque = stored === paymentMode.cheque;
  return {
    mode: stored,
    bank_name: isCheque ? bank_name : '',
    cheque_number: isCheque ? cheque_number : '',
    transfer_kind: stored === paymentMode.transfer ? transfer_kind : '',
  };
}

function checkPayment({ today }: MoneyWork, { amount, date }: Pick<PaymentFields, 'amount' | 'date'>) {
  checkPositive(amount);
  if (!date) throw new Refusal('Payment Date is required.');
  if (date > today) throw new Refusal("Payment Date can't be in the future.");
}

function newPayment(
  { db, now }: MoneyWork,
  unit: Unit,
  { amount, date, details = {} }: PaymentFields,
  account?: Account,
) {
  const { id: unit_id, society_id } = unit;
  return {
    ...payerFields(householdOf(db, unit_id)),
    ...details,
    ...modeFor(account, details),
    society_id,
    unit_id,
    amount,
    date,
    created_at: now,
  };
}

/** What makes a receipt part of the books. */
const booking = (work: MoneyWork, { id, book_id, society_id }: Account, isDeposit: boolean) => ({
  status: receiptStatus.approved,
  number: nextNumber(work, society_id, 'receipt'),
  book_id,
  from_id: builtInAccount(work.db, book_id, isDeposit ? 'deposits' : 'advances').id,
  to_id: id,
});

/** Amounts of penalty by invoice id. */
type Waivers = Record<number, number>;

/**
 * Excludes what is unpaid of these penalties on the payment's date. Other money may have paid one while its waiver waited
 * for a cheque: that money returns to the wallet.
 */
function applyWaivers(work: MoneyWork, unit_id: number, waivers: Waivers, date: string) {
  for (const invoice of standingsOn(work, unit_id, date)) {
    if (!(invoice.id in waivers)) continue;
    const amount = Math.min(Math.max(waivers[invoice.id], invoice.penaltyDue), invoice.penalty);
    if (amount) waivePenalty(work, invoice, amount);
  }
}

type ReceiptFields = PaymentFields & {
  isDeposit?: boolean;
  /** An upload or an uncleared cheque: it needs no account yet, and waits outside the books for `decide`. */
  isWaiting?: boolean;
  intended?: readonly number[];
  waivers?: Waivers;
};

/** Records money from a unit, which then pays what it may, the `intended` invoices first. Returns the receipt's id. */
export function receive(work: MoneyWork, unit: Unit, fields: ReceiptFields): number {
  const { db } = work;
  const { accountId, isDeposit = false, isWaiting, intended = [], waivers = {} } = fields;
  checkPayment(work, fields);
  const account = isWaiting && !accountId ? undefined : paymentAccount(db, unit.society_id, accountId);
  const state = isWaiting
    ? {
        status: receiptStatus.waiting,
        to_id: account?.id,
        intended: JSON.stringify(intended),
        waivers: JSON.stringify(waivers),
      }
    : booking(work, account!, isDeposit);
  const receipt = {
    ...newPayment(work, unit, fields, account),
    kind: voucherKind.receipt,
    is_deposit: Number(isDeposit),
  };
  const id = db.insert(Vouchers, { ...receipt, ...state });
  if (!isWaiting) payFromWallet(work, unit.id, intended);
  return id;
}

type MakePaid = {
  date: string;
  /** Waives the penalty of these invoices that is unpaid on the date; with a waiting receipt, only once that is accepted. */
  waive?: boolean;
  /** Without one, only the wallet pays. */
  receipt?: Omit<PaymentFields, 'date'> & { isWaiting?: boolean };
};

/**
 * Pays those of the invoices on which something is due. Returns the new receipt's id or whether the wallet has paid, and
 * what is still due on them.
 */
export function makePaid(
  work: MoneyWork,
  unit: Unit,
  invoiceIds: readonly number[],
  { date, waive, receipt }: MakePaid,
) {
  const { db } = work;
  if (waitingPaymentsOf(db, unit.id).length)
    throw new Refusal('A payment of this unit is waiting. Please accept or reject it first.');
  checkPayment(work, { amount: 1, date });
  const openOn = (day: string) =>
    standingsOn(work, unit.id, day).filter(({ id, due }) => due && invoiceIds.includes(id));
  const chosen = openOn(date);
  if (!chosen.length) throw outdated('Nothing is due on this bill any more.');
  const waivers = waive ? Object.fromEntries(chosen.map(({ id, penaltyDue }) => [id, penaltyDue])) : {};
  if (!(receipt?.isWaiting && receipt.amount)) applyWaivers(work, unit.id, waivers, date);

  const intended = openOn(date).map(({ id }) => id);
  // Nothing has to be received where only a penalty was left, and is waived.
  if (!intended.length && !receipt?.amount) return { due: 0 };
  if (!receipt && !balances(work, unit.id).balance)
    throw new Refusal('Please choose the Ledger Account that received the money.');
  const receipt_id = receipt && receive(work, unit, { ...receipt, date, intended, waivers });
  if (!receipt) payFromWallet(work, unit.id, intended);
  return { receipt_id, usesWallet: !receipt, due: openOn(work.today).reduce((total, { due }) => total + due, 0) };
}

type Decision = ({ accountId: number; date: string; settle: boolean } | { reason: string }) & {
  payment_notes?: string;
  created_by?: string;
};

/** Accepts or rejects a waiting payment. Settling pays the invoices that it was meant for, then all others. */
export function decide(work: MoneyWork, payment: Voucher, decision: Decision) {
  const { db } = work;
  const { payment_notes, created_by } = decision;
  if (payment.status !== receiptStatus.waiting)
    throw new Refusal(
      `This payment was ${payment.status === receiptStatus.approved ? 'accepted' : 'rejected'} already.`,
    );
  markReadByAll(work, noticeKinds.payment, payment.id);
  if ('reason' in decision) {
    db.update(Vouchers, payment.id, {
      status: receiptStatus.rejected,
      to_id: null,
      reject_reason: decision.reason,
      payment_notes,
      created_by,
    });
    return;
  }
  const { date } = decision;
  checkPayment(work, { amount: payment.amount, date });
  const account = paymentAccount(db, payment.society_id, decision.accountId);
  const unit_id = payment.unit_id!;
  applyWaivers(work, unit_id, JSON.parse(payment.waivers), date);
  const lastInvoice = db.value<number>`select max(id) from invoices where unit_id = ${unit_id}` ?? 0;
  const unsettled = !decision.settle && { intended: '[]', settles_after: lastInvoice };
  const booked = booking(work, account, !!payment.is_deposit);
  db.update(Vouchers, payment.id, { ...booked, date, payment_notes, created_by, ...unsettled });
  if (!decision.settle) return settleAnew(work, unit_id);
  payFromWallet(work, unit_id, JSON.parse(payment.intended));
  const others = openInvoicesOf(work, unit_id).map(({ id }) => id);
  payFromWallet(work, unit_id, others);
}

/** Pays money back from the wallet, or from the unit's deposit. Returns the refund's id. */
export function refund(work: MoneyWork, unit: Unit, fields: PaymentFields, isDeposit = false): number {
  const { db } = work;
  const { society_id } = unit;
  const { amount, date } = fields;
  checkPayment(work, fields);
  const account = paymentAccount(db, society_id, fields.accountId);
  const { book_id } = account;
  const receipts = unspentReceiptsOf(db, unit.id, { isDeposit }).filter(
    receipt => receipt.book_id === book_id && receipt.date <= date,
  );
  const available = unspentOf(receipts);
  if (amount > available) {
    const source = isDeposit ? 'deposit' : 'current balance';
    const hint = isDeposit ? '' : ' To give back a deposit, switch on "Is this deposit?".';
    throw new Refusal(
      `At most Rs ${money(available)} of the ${source} can be refunded from this account's balance sheet on this date.${hint}`,
    );
  }

  const accounts = { from_id: account.id, to_id: builtInAccount(db, book_id, isDeposit ? 'deposits' : 'advances').id };
  const number = nextNumber(work, society_id, 'refund');
  const voucher = {
    ...newPayment(work, unit, fields, account),
    ...accounts,
    kind: voucherKind.refund,
    is_deposit: Number(isDeposit),
    book_id,
    number,
  };
  const refund_id = db.insert(Vouchers, voucher);
  let left = amount;
  for (const receipt of receipts) {
    const part = Math.min(left, receipt.amount - receipt.used);
    const source = { receipt_id: receipt.id, receipt_date: receipt.date };
    if (part) db.insert(Allocations, { society_id, ...source, ...accounts, refund_id, amount: part, date });
    left -= part;
  }
  settleAnew(work, unit.id);
  return refund_id;
}

/**
 * Corrects a receipt. The invoices that it has paid are paid again with what it now holds. A payment that waits or was
 * rejected is in no book, so nothing else changes with it, and it needs no account.
 */
export function editReceipt(work: MoneyWork, receipt: Voucher, fields: PaymentFields) {
  const { db } = work;
  const { amount, date, details = {} } = fields;
  if (receipt.kind !== voucherKind.receipt) throw new Refusal("A refund can't be edited.");
  const isBooked = receipt.status === receiptStatus.approved;
  checkPayment(work, fields);
  const account = isBooked || fields.accountId ? paymentAccount(db, receipt.society_id, fields.accountId) : undefined;
  if (isBooked && account?.book_id !== receipt.book_id)
    throw new Refusal('A receipt stays in its balance sheet. Please choose a Ledger Account of the same one.');

  db.update(Vouchers, receipt.id, { ...details, ...modeFor(account, { ...receipt, ...details }), to_id: account?.id });
  if (amount === receipt.amount && date === receipt.date) return;
  const change = () => db.update(Vouchers, receipt.id, { amount, date });
  if (!isBooked) return change();
  checkNotRefunded(db, receipt, 'change its amount or date');
  // They show the old amount or date.
  deleteNotifications(db, noticeKinds.payment, receipt.id);
  correct(work, receipt.unit_id!, invoicesPaidBy(db, receipt.id), change);
}
