import { addDays, daysBetween } from '../../protocol/dates.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { listOf, sql } from '../core/database/sql.ts';
import { latest, type MoneyWork } from './amounts.ts';
import { paysPenalty, penaltyOn } from './penalty.ts';
import { balances, isOpen, isReceipt, isUnspent } from './standing.ts';
import {
  Allocations,
  Bills,
  InvoiceLines,
  Invoices,
  lineKind,
  Vouchers,
  type Bill,
  type Invoice,
  type Voucher,
} from './tables.ts';

/** The receipts that make up a unit's wallet, oldest first. */
export const unspentReceiptsOf = (db: ReadOnlyDatabase, unit_id: number) =>
  db.all<Pick<Voucher, 'id' | 'book_id' | 'from_id' | 'date' | 'amount' | 'used' | 'intended' | 'settles_after'>>`
    select id, book_id, from_id, date, amount, used, intended, settles_after from vouchers
    where unit_id = +${unit_id} and ${isUnspent} and not is_deposit order by date, id`;

/** What these receipts have not paid yet. */
export const unspentOf = (receipts: readonly Pick<Voucher, 'amount' | 'used'>[]) =>
  receipts.reduce((total, { amount, used }) => total + amount - used, 0);

type Payment = { invoice_id: number; receipt_id: number; amount: number };

/**
 * The wallet pays what it may. This runs after every change to a unit's money. Each receipt, the oldest first, pays the
 * invoices that it is meant for, and then those of bills with advance settlement, by oldest due date. Of either it pays
 * the penalties last, so that the next bill is paid in time. Returns whether there was any money.
 */
export function settle(work: MoneyWork, unit_id: number) {
  const { db } = work;
  const receipts = unspentReceiptsOf(db, unit_id);
  if (!receipts.length) return false;
  const open = db.all<Pick<Invoice, 'id'> & Pick<Bill, 'settles_advances'>>`
    select invoices.id, settles_advances from invoices join bills on bills.id = bill_id
    where unit_id = +${unit_id} and ${isOpen} order by invoices.due_date, invoices.id`;
  for (const { id: receipt_id, intended, settles_after } of receipts) {
    const meantFor: number[] = JSON.parse(intended);
    const chosen = meantFor.flatMap(id => open.find(one => one.id === id) ?? []);
    const others = open.filter(({ id, settles_advances }) => settles_advances && id > settles_after);
    for (const group of [chosen, others])
      for (const lastKind of [lineKind.tax, lineKind.penalty])
        for (const { id } of group) pay(work, id, receipt_id, { lastKind });
  }
  return true;
}

/**
 * Means all of a unit's wallet for these invoices, and pays them. What has paid one of them is meant for all, too: older
 * money may take its place there.
 */
export function payFromWallet(work: MoneyWork, unit_id: number, invoiceIds: readonly number[]) {
  const { db } = work;
  if (invoiceIds.length) {
    const receipts = db.all<Pick<Voucher, 'id' | 'intended'>>`
      select id, intended from vouchers where unit_id = ${unit_id} and ${isReceipt} and not is_deposit
        and (used < amount or id in (select receipt_id from allocations where invoice_id in ${listOf(invoiceIds)}))`;
    for (const { id, intended } of receipts) {
      // What it has paid already comes first, also when it pays anew.
      const all = new Set([...invoicesPaidBy(db, id), ...JSON.parse(intended), ...invoiceIds]);
      db.update(Vouchers, id, { intended: JSON.stringify([...all]) });
    }
  }
  settleInOrder(work, unit_id);
}

type PayOptions = { atMost?: number; lastKind?: number };

/**
 * Gives an invoice what it needs of a receipt, `atMost` so much and for lines up to `lastKind`. Does nothing if either is
 * gone or has nothing left. It counts from the day on which the money was there, whenever that is entered.
 */
function pay(
  work: MoneyWork,
  invoice_id: number,
  receipt_id: number,
  { atMost = Infinity, lastKind = lineKind.penalty }: PayOptions,
) {
  const { db } = work;
  const receipt = db.one<Pick<Voucher, 'date' | 'amount' | 'used' | 'from_id'>>`
    select date, amount, used, from_id from vouchers where id = ${receipt_id} and ${isUnspent}`;
  if (!receipt) return;
  const invoice = db.one<Invoice>`select * from invoices where id = ${invoice_id} and ${isOpen}`;
  if (!invoice) return;

  const { society_id, bill_id } = invoice;
  const date = latest(receipt.date, invoice.ready_on);
  const entry = {
    society_id,
    receipt_id,
    receipt_date: receipt.date,
    invoice_id,
    bill_id,
    date,
    to_id: receipt.from_id!,
  };
  const lines = db.all<{ account_id: number; amount: number }>`
    select account_id, amount from invoice_lines where invoice_id = ${invoice_id} and kind <= ${lastKind} order by kind, id`;
  let { paid } = invoice;
  let left = Math.min(receipt.amount - receipt.used, atMost);
  let lineEnd = 0;
  for (const line of lines) {
    lineEnd += line.amount;
    const amount = Math.min(lineEnd - paid, left);
    if (amount <= 0) continue;
    db.insert(Allocations, { ...entry, from_id: line.account_id, amount });
    paid += amount;
    left -= amount;
  }
  if (paid === invoice.total && !invoice.penalty && storePenalty(work, invoice))
    pay(work, invoice_id, receipt_id, { atMost: left, lastKind });
}

/** Charges and tax are paid, so the penalty stops growing. Returns whether there is one. */
function storePenalty({ db }: MoneyWork, { id, society_id, penalty_account_id }: Invoice) {
  if (!penalty_account_id) return false;
  const amount = db.value<number>`select ${penaltyOn('')} from invoices where id = ${id}`!;
  const line = { society_id, invoice_id: id, kind: lineKind.penalty, name: 'Penalty', account_id: penalty_account_id };
  if (amount) db.insert(InvoiceLines, { ...line, amount });
  return amount > 0;
}

export const invoicesPaidBy = (db: ReadOnlyDatabase, receipt_id: number) =>
  db.all<{ invoice_id: number }>`
    select distinct invoice_id from allocations where receipt_id = ${receipt_id} and invoice_id is not null`.map(
    ({ invoice_id }) => invoice_id,
  );

/** Takes the payments and penalties off these invoices, and returns the payments in their order. */
function takeOff({ db }: MoneyWork, invoiceIds: readonly number[]) {
  const affected = listOf(invoiceIds);
  const payments = db.all<Payment>`
    select invoice_id, receipt_id, sum(amount) as amount from allocations where invoice_id in ${affected}
    group by invoice_id, receipt_id order by min(id)`;
  if (payments.length) {
    db.run`delete from allocations where invoice_id in ${affected}`;
    db.run`delete from invoice_lines where invoice_id in ${affected} and kind = ${lineKind.penalty}`;
    // What stood before such a change can't be returned to.
    db.run`update invoices set before_change = '{}' where id in ${affected} and before_change != '{}'`;
  }
  return payments;
}

/** On `invoices as late`: when the last of the money came that paid charges and tax too late, or null. */
const paidLateOn = sql`(select max(receipt_date) from allocations as payment
  where invoice_id = late.id and date > due_date and not ${paysPenalty})`;
const lacksMoney = sql`(paid < total - penalty or ${paidLateOn} is not null)`;

/** Undoes a payment anew. Repeating the old payments would find other penalties than theirs. */
const noBetter = new Error('Paying anew leaves as much to pay.');

/**
 * Settles after a correction. That can leave an invoice open or paid late, while money that was there before lies in the
 * wallet or has paid a later invoice. Then all money pays anew what was asked since, if that leaves less to pay. Returns
 * whether money may have moved.
 */
function payInOrder(work: MoneyWork, unit_id: number) {
  const { db } = work;
  const hadMoney = settle(work, unit_id);
  const lacking = db.one<Pick<Invoice, 'id' | 'due_date'>>`
    select id, due_date from (
      select id, due_date, paid < total - penalty as isOpen,
        iif(paid < total - penalty, date(due_date, '+1 day'), ${paidLateOn}) as paid_on
      from invoices as late where unit_id = +${unit_id} and ready_on != '' and ${lacksMoney}) as lacking
    where (not isOpen and exists (
        select 1 from vouchers where unit_id = +${unit_id} and ${isUnspent} and not is_deposit and date < paid_on))
      or exists (
        select 1 from invoices as later join allocations on invoice_id = later.id
        where later.unit_id = +${unit_id} and later.id > lacking.id and later.due_date > lacking.due_date
          and receipt_date < paid_on)
    order by due_date limit 1`;
  if (!lacking) return hadMoney;
  const since = db.all<Invoice>`
    select * from invoices where unit_id = ${unit_id} and id >= ${lacking.id} and due_date >= ${lacking.due_date}`;
  const ids = since.map(({ id }) => id);
  const owed = () => {
    const { due, balance } = balances(work, unit_id);
    return due - balance;
  };
  const before = owed();
  try {
    db.transaction(() => {
      takeOff(work, ids);
      settle(work, unit_id);
      if (owed() >= before) throw noBetter;
    });
  } catch (error) {
    if (error !== noBetter) throw error;
  }
  return true;
}

/** The day until which somebody may pay who is asked only today: in a week, or in the bill's own time where that is shorter. */
export const noticeEnds = ({ today }: MoneyWork, { invoice_date, due_date }: Pick<Bill, 'invoice_date' | 'due_date'>) =>
  addDays(today, Math.min(7, daysBetween(invoice_date, due_date)));

/**
 * Takes the payments off these invoices and makes the change. Then the same receipts pay them again, as far as they reach.
 * Returns whether there were any.
 */
function payAgain(work: MoneyWork, invoiceIds: readonly number[], change: () => void) {
  const payments = takeOff(work, invoiceIds);
  change();
  for (const { invoice_id, receipt_id, amount } of payments) pay(work, invoice_id, receipt_id, { atMost: amount });
  return payments.length > 0;
}

/**
 * Every change to something that was paid, or has paid, goes through here. The same receipts pay the same invoices again,
 * and the wallet pays what it may of the rest. Whoever then lacks money for what they had paid in time is asked only now.
 */
export function correct(work: MoneyWork, unit_id: number, invoiceIds: readonly number[], change: () => void) {
  const { db, today } = work;
  // What is due so soon that a week's notice would end later counts as late, too.
  const isLate = sql`
    unit_id = +${unit_id} and due_date <= ${addDays(today, 7)} and ready_on != '' and overdue_on != ${today} and ${lacksMoney}`;
  const findLate = () =>
    db.all<Pick<Invoice, 'id' | 'bill_id' | 'due_date'> & { isPaid: number }>`
      select id, bill_id, due_date, paid >= total - penalty as isPaid from invoices as late where ${isLate}`;
  // What was due today already stays so, also when a mistake of today pays it for a moment.
  db.run`update invoices as late set overdue_on = ${today} where ${isLate}`;
  const wasPaid = payAgain(work, invoiceIds, change);
  let late = wasPaid ? findLate() : [];
  // These were paid late, as it turns out now.
  const paidLate = late.flatMap(({ id, isPaid }) => (isPaid ? id : []));
  if (payInOrder(work, unit_id)) late = findLate();

  const noticeFor = ({ bill_id }: Pick<Invoice, 'bill_id'>) => noticeEnds(work, db.get(Bills, bill_id));
  const asked = late.filter(one => !paidLate.includes(one.id) && one.due_date < noticeFor(one));
  if (!asked.length) return;
  const giveNotice = () => {
    for (const one of asked) db.update(Invoices, one.id, { due_date: noticeFor(one), before_change: '{}' });
  };
  payAgain(
    work,
    asked.map(({ id }) => id),
    giveNotice,
  );
  settle(work, unit_id);
}

/** Settles after money was added or an invoice deleted. */
export const settleInOrder = (work: MoneyWork, unit_id: number) => correct(work, unit_id, [], () => {});

/** Takes an amount off an invoice's penalty, for good. */
export function waivePenalty(work: MoneyWork, { id, unit_id }: Pick<Invoice, 'id' | 'unit_id'>, amount: number) {
  const waive = () =>
    work.db.run`update invoices set waived = waived + ${amount}, before_change = '{}' where id = ${id}`;
  if (payAgain(work, [id], waive)) payInOrder(work, unit_id);
}
