import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { listOf } from '../core/database/sql.ts';
import { latest, type MoneyWork } from './amounts.ts';
import { penaltyOn } from './penalty.ts';
import { isOpen, isUnspent } from './standing.ts';
import { Allocations, InvoiceLines, lineKind, Vouchers, type Invoice, type Voucher } from './tables.ts';

/** The receipts that make up a unit's wallet, oldest first. Without the plus, SQLite plans the query anew for each unit. */
export const unspentReceiptsOf = (db: ReadOnlyDatabase, unit_id: number) =>
  db.all<Pick<Voucher, 'id' | 'book_id' | 'from_id' | 'date' | 'amount' | 'used' | 'intended' | 'settles_after'>>`
    select id, book_id, from_id, date, amount, used, intended, settles_after from vouchers
    where unit_id = +${unit_id} and ${isUnspent} and not is_deposit order by date, id`;

/**
 * The wallet pays what it may. This runs after every change to a unit's money. Each receipt pays the invoices that it is
 * meant for, then those of bills with advance settlement, by oldest due date.
 */
export function settle(work: MoneyWork, unit_id: number) {
  const { db } = work;
  const receipts = unspentReceiptsOf(db, unit_id);
  if (!receipts.length) return;
  const open = db.all<{ id: number; settles_advances: number }>`
    select invoices.id, settles_advances from invoices join bills on bills.id = bill_id
    where unit_id = ${unit_id} and ${isOpen} order by invoices.due_date, invoices.id`;
  for (const receipt of receipts) {
    const intended: number[] = JSON.parse(receipt.intended);
    const chosen = open.filter(({ id }) => intended.includes(id));
    const others = open.filter(({ id, settles_advances }) => settles_advances && id > receipt.settles_after);
    for (const { id } of [...chosen, ...others]) pay(work, id, receipt.id);
  }
}

/** Means all of a unit's wallet for these invoices, and pays them. */
export function payFromWallet(work: MoneyWork, unit_id: number, invoiceIds: readonly number[]) {
  const { db } = work;
  for (const { id, intended } of unspentReceiptsOf(db, unit_id))
    db.update(Vouchers, id, { intended: JSON.stringify([...new Set([...JSON.parse(intended), ...invoiceIds])]) });
  settle(work, unit_id);
}

/**
 * Gives an invoice what it needs of a receipt. Does nothing if either is gone or has nothing left. Money that was there
 * in time pays in time, whenever it is entered or chosen.
 */
function pay(work: MoneyWork, invoice_id: number, receipt_id: number) {
  const { db } = work;
  const receipt = db.find(Vouchers, { id: receipt_id });
  if (!receipt || receipt.used === receipt.amount) return;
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
    select account_id, amount from invoice_lines where invoice_id = ${invoice_id} order by kind, id`;
  let { paid } = invoice;
  let left = receipt.amount - receipt.used;
  let lineEnd = 0;
  for (const line of lines) {
    lineEnd += line.amount;
    const amount = Math.min(lineEnd - paid, left);
    if (amount <= 0) continue;
    db.insert(Allocations, { ...entry, from_id: line.account_id, amount });
    paid += amount;
    left -= amount;
  }
  if (paid === invoice.total && !invoice.penalty && storePenalty(work, invoice)) pay(work, invoice_id, receipt_id);
}

/** Charges and tax are paid, so the penalty stops growing. Returns whether there is one. */
function storePenalty({ db }: MoneyWork, { id, society_id, penalty_account_id }: Invoice) {
  if (!penalty_account_id) return false;
  const paidOn = db.value<string>`select max(date) from allocations where invoice_id = ${id}`!;
  const amount = db.value<number>`select ${penaltyOn(paidOn)} from invoices where id = ${id}`!;
  const line = { society_id, invoice_id: id, kind: lineKind.penalty, name: 'Penalty', account_id: penalty_account_id };
  if (amount) db.insert(InvoiceLines, { ...line, amount });
  return amount > 0;
}

export const invoicesPaidBy = (db: ReadOnlyDatabase, receipt_id: number) =>
  db.all<{ invoice_id: number }>`
    select distinct invoice_id from allocations where receipt_id = ${receipt_id} and invoice_id is not null`.map(
    ({ invoice_id }) => invoice_id,
  );

/**
 * Every change to something that was paid, or has paid, goes through here. It takes the payments and penalties off the
 * unit's invoices and makes the change. Then the same receipts pay the same invoices again, in the same order, as far as
 * their money reaches, and the wallet pays what it may of the rest.
 */
export function correct(work: MoneyWork, unit_id: number, invoiceIds: readonly number[], change: () => void) {
  const { db } = work;
  const affected = listOf(invoiceIds);
  const payments = db.all<{ invoice_id: number; receipt_id: number }>`
    select invoice_id, receipt_id from allocations where invoice_id in ${affected}
    group by invoice_id, receipt_id order by min(id)`;
  if (payments.length) {
    db.run`delete from allocations where invoice_id in ${affected}`;
    db.run`delete from invoice_lines where invoice_id in ${affected} and kind = ${lineKind.penalty}`;
  }
  // What stood before such a change can't be returned to.
  db.run`update invoices set before_change = '{}' where id in ${affected} and before_change != '{}'`;
  change();
  for (const { invoice_id, receipt_id } of payments) pay(work, invoice_id, receipt_id);
  settle(work, unit_id);
}

/** Takes an amount off an invoice's penalty, for good. */
export const waivePenalty = (work: MoneyWork, { id, unit_id }: Pick<Invoice, 'id' | 'unit_id'>, amount: number) =>
  correct(work, unit_id, [id], () => work.db.run`update invoices set waived = waived + ${amount} where id = ${id}`);
