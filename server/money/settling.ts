import { addDays, daysBetween } from '../../protocol/dates.ts';
import { penaltyType } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, sql } from '../core/database/sql.ts';
import { onNewDay } from '../core/requests/jobs.ts';
import { latest, totalOf, type MoneyWork } from './amounts.ts';
import { invoicesWithPenalties } from './penalty.ts';
import { isOpen, isUnspent } from './standing.ts';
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
export const unspentReceiptsOf = (db: ReadOnlyDatabase, unit_id: number, { isDeposit = false } = {}) =>
  db.all<Pick<Voucher, 'id' | 'book_id' | 'from_id' | 'date' | 'amount' | 'used' | 'intended' | 'settles_after'>>`
    select id, book_id, from_id, date, amount, used, intended, settles_after from vouchers
    where unit_id = +${unit_id} and ${isUnspent} and is_deposit = +${Number(isDeposit)} order by date, id`;

/** What these receipts have not paid yet. */
export const unspentOf = (receipts: readonly Pick<Voucher, 'amount' | 'used'>[]) =>
  receipts.reduce((total, { amount, used }) => total + amount - used, 0);

type Payment = { invoice_id: number; receipt_id: number; amount: number };

/**
 * The wallet pays what it may. This runs after every change to a unit's money. Each receipt, the oldest first, pays the
 * invoices that it is meant for, and then those of bills with advance settlement, by oldest due date. Of either it pays
 * the penalties last, so that the next bill is paid in time.
 */
export function settle(work: MoneyWork, unit_id: number) {
  const { db } = work;
  const receipts = unspentReceiptsOf(db, unit_id);
  if (!receipts.length) return;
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
}

/** Means all of a unit's wallet for these invoices, and pays them. */
export function payFromWallet(work: MoneyWork, unit_id: number, invoiceIds: readonly number[]) {
  for (const { id, intended } of unspentReceiptsOf(work.db, unit_id)) {
    const all = new Set([...JSON.parse(intended), ...invoiceIds]);
    work.db.update(Vouchers, id, { intended: JSON.stringify([...all]) });
  }
  correct(work, unit_id, [], () => {});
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
}

export const invoicesPaidBy = (db: ReadOnlyDatabase, receipt_id: number) =>
  db.all<{ invoice_id: number }>`
    select distinct invoice_id from allocations where receipt_id = ${receipt_id} and invoice_id is not null`.map(
    ({ invoice_id }) => invoice_id,
  );

/** Takes the payments off these invoices, and returns them, the oldest money first: it pays the charges, and late money the penalty. */
function takeOff({ db }: MoneyWork, invoiceIds: readonly number[]) {
  const affected = anyOf(invoiceIds);
  const payments = db.all<Payment>`
    select invoice_id, receipt_id, sum(amount) as amount from allocations where invoice_id in ${affected}
    group by invoice_id, receipt_id order by receipt_date, min(id)`;
  if (payments.length) db.run`delete from allocations where invoice_id in ${affected}`;
  return payments;
}

/** Gives each of a unit's invoices the penalty that follows from the unit's statement. Returns whether any has changed. */
function updatePenalties(work: MoneyWork, unit_id: number) {
  const { db, today } = work;
  let hasChanged = false;
  for (const invoice of invoicesWithPenalties(db, unit_id, today)) {
    const { id, society_id, penalty_account_id } = invoice;
    const amount = Math.max(totalOf(invoice.penalties) - invoice.waived, 0);
    if (amount === invoice.penalty) continue;
    const line = {
      society_id,
      invoice_id: id,
      kind: lineKind.penalty,
      name: 'Penalty',
      account_id: penalty_account_id!,
    };
    const stored = sql`invoice_id = ${id} and kind = ${lineKind.penalty}`;
    // No invoice may have been paid more than its total, not even for a moment.
    payAgain(work, amount < invoice.penalty ? [id] : [], () => {
      if (!amount) db.run`delete from invoice_lines where ${stored}`;
      else if (!db.run`update invoice_lines set amount = ${amount} where ${stored}`)
        db.insert(InvoiceLines, { ...line, amount });
    });
    hasChanged = true;
  }
  return hasChanged;
}

/** Settles after a change to a unit's money. A penalty that falls away returns money to the wallet, which pays on. */
export function settleAnew(work: MoneyWork, unit_id: number) {
  settle(work, unit_id);
  // Three rounds are enough. The limit makes sure that figures which depend on each other can't hold up the server.
  for (let round = 0; round < 20 && updatePenalties(work, unit_id); round++) settle(work, unit_id);
}

/** Penalties grow by the day, and the grids ask for thousands of them at once. */
export function growPenalties(work: MoneyWork, society_id: number) {
  const growing = work.db.all<Pick<Invoice, 'unit_id'>>`
    select distinct unit_id from invoices
    where society_id = ${society_id} and ${isOpen} and paid < total - penalty
      and (penalty > 0 or waived < 0 or (penalty_type != ${penaltyType.none} and due_date < ${work.today}))`;
  for (const { unit_id } of growing) updatePenalties(work, unit_id);
}
onNewDay(growPenalties);

/** The day until which somebody may pay who is asked only today: in a week, or in the bill's own time where that is shorter. */
export const noticeEnds = ({ today }: MoneyWork, { invoice_date, due_date }: Pick<Bill, 'invoice_date' | 'due_date'>) =>
  addDays(today, Math.min(7, daysBetween(invoice_date, due_date)));

/** Takes the payments off these invoices and makes the change. Then the same receipts pay them again, as far as they reach. */
function payAgain(work: MoneyWork, invoiceIds: readonly number[], change: () => void) {
  const payments = takeOff(work, invoiceIds);
  change();
  for (const { invoice_id, receipt_id, amount } of payments) pay(work, invoice_id, receipt_id, { atMost: amount });
}

/** What a mistake of today has asked for is due as before. Returns the ids of these invoices. */
const takeBackNotices = ({ db, today }: MoneyWork, unit_id: number) =>
  db.all<{ id: number }>`
    update invoices set due_date = before_change ->> 'due_date', first_due = before_change ->> 'first_due', before_change = '{}'
    where unit_id = +${unit_id} and before_change ->> 'asked_on' = ${today} returning id`.map(({ id }) => id);

type Lacking = Pick<Invoice, 'id' | 'bill_id' | 'due_date' | 'first_due'>;

/** An invoice that is asked for only now may be paid for a week. */
function giveNotice(work: MoneyWork, { id, bill_id, due_date, first_due }: Lacking) {
  const { db, today: asked_on } = work;
  const noticeDate = noticeEnds(work, db.get(Bills, bill_id));
  if (due_date >= noticeDate) return;
  const before_change = JSON.stringify({ asked_on, due_date, first_due });
  db.update(Invoices, id, { due_date: noticeDate, first_due: first_due || due_date, before_change });
}

/**
 * Every change to something that was paid, or has paid, goes through here. The same receipts pay the same invoices again,
 * and the wallet pays what it may of the rest. Whoever then lacks money for what they had paid in time is asked only now.
 */
export function correct(work: MoneyWork, unit_id: number, invoiceIds: readonly number[], change: () => void) {
  const { db, today } = work;
  // This change may put the mistake right. Whatever still lacks money afterwards is asked for again.
  const askedToday = takeBackNotices(work, unit_id);
  // Due before a week's notice would end, and not found so today.
  const isDue = sql`
    unit_id = +${unit_id} and due_date <= ${addDays(today, 7)} and ready_on != '' and overdue_on != ${today}
    and (paid < total or penalty > 0 or waived > 0)`;
  // Money in the wallet was enough for these so far, and nobody was told that they are late.
  const isCovered = sql`penalty_type != ${penaltyType.none} and due_date < ${today} and penalty = 0 and waived = 0`;
  const covered = db.all<{ id: number }>`select id from invoices where ${isDue} and ${isCovered}`.map(({ id }) => id);
  // The others were due before this change, and get no notice for it: from here on, `isDue` passes them over.
  db.run`update invoices set overdue_on = ${today} where ${isDue} and id not in ${anyOf([...covered, ...askedToday])}`;

  payAgain(work, invoiceIds, change);
  // Whoever was asked today, and has paid since, keeps that notice.
  const lacking = db.all<Lacking>`
    select id, bill_id, due_date, first_due from invoices
    where unit_id = +${unit_id} and ((${isDue} and paid < total - penalty) or id in ${anyOf(askedToday)})`;
  settleAnew(work, unit_id);
  if (!lacking.length) return;
  const stillDue = db.all<{ id: number }>`
    select id from invoices where ${isDue} and (penalty > 0 or id not in ${anyOf(covered)})`.map(({ id }) => id);
  const asked = lacking.filter(({ id }) => stillDue.includes(id));
  for (const invoice of asked) giveNotice(work, invoice);
  if (asked.length) settleAnew(work, unit_id);
}

/** Takes an amount off an invoice's penalty, for good. */
export function waivePenalty(work: MoneyWork, { id, unit_id }: Pick<Invoice, 'id' | 'unit_id'>, amount: number) {
  work.db.run`update invoices set waived = waived + ${amount}, before_change = '{}' where id = ${id}`;
  settleAnew(work, unit_id);
}
