import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { listOf, sql, when } from '../core/database/sql.ts';
import { latest, type MoneyWork } from './amounts.ts';
import { penaltyOn } from './penalty.ts';
import { isOpen, isUnspent } from './standing.ts';
import { Allocations, InvoiceLines, Invoices, lineKind, Vouchers, type Invoice, type Voucher } from './tables.ts';

/** The receipts that make up a unit's wallet, oldest first. Without the plus, SQLite plans the query anew for each unit. */
export const unspentReceiptsOf = (db: ReadOnlyDatabase, unit_id: number) =>
  db.all<Pick<Voucher, 'id' | 'book_id' | 'from_id' | 'date' | 'amount' | 'used'>>`
    select id, book_id, from_id, date, amount, used from vouchers
    where unit_id = +${unit_id} and ${isUnspent} and not is_deposit order by date, id`;

/** Pays a unit's open invoices, or only these, from its wallet, by oldest due date. */
export function settle(work: MoneyWork, unit_id: number, date: string, invoiceIds?: readonly number[]) {
  const { db } = work;
  const receipts = unspentReceiptsOf(db, unit_id);
  if (!receipts.length) return;
  const invoices = db.all<{ id: number }>`
    select id from invoices
    where unit_id = ${unit_id} and ${isOpen} ${when(invoiceIds, sql`and id in ${listOf(invoiceIds ?? [])}`)}
    order by due_date, id`;
  for (const invoice of invoices) for (const receipt of receipts) pay(work, invoice.id, receipt.id, date);
}

/** Gives an invoice what it needs of a receipt. Does nothing if either is gone or has nothing left. */
function pay(work: MoneyWork, invoice_id: number, receipt_id: number, asOf: string) {
  const { db } = work;
  const receipt = db.find(Vouchers, { id: receipt_id });
  if (!receipt || receipt.used === receipt.amount) return;
  const invoice = db.one<Invoice>`select * from invoices where id = ${invoice_id} and ${isOpen}`;
  if (!invoice) return;

  const { society_id, bill_id } = invoice;
  const date = latest(asOf, receipt.date, invoice.ready_on);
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
  if (paid === invoice.total && !invoice.penalty && storePenalty(work, invoice))
    pay(work, invoice_id, receipt_id, asOf);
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

/** Takes what is unpaid of today's penalty off an invoice, for good. */
export function waivePenalty({ db }: MoneyWork, invoice_id: number, penaltyDue: number) {
  db.update(Invoices, invoice_id, { waived: db.get(Invoices, invoice_id).waived + penaltyDue });
  const line = db.find(InvoiceLines, { invoice_id, kind: lineKind.penalty });
  if (!line) return;
  if (line.amount === penaltyDue) db.delete(InvoiceLines, line.id);
  else db.update(InvoiceLines, line.id, { amount: line.amount - penaltyDue });
}

export const invoicesPaidBy = (db: ReadOnlyDatabase, receipt_id: number) =>
  db.all<{ invoice_id: number }>`
    select distinct invoice_id from allocations where receipt_id = ${receipt_id} and invoice_id is not null`.map(
    ({ invoice_id }) => invoice_id,
  );

export type Payment = { invoice_id: number; receipt_id: number; date: string };

/**
 * Every change to something that was paid, or has paid, goes through here. It takes the payments and penalties off the
 * invoices and makes the change. Then the same receipts pay the same invoices again, in the same order and on the same
 * dates (unless `dateOf` moves one), as far as their money reaches. What is left stays in the wallet.
 */
export function correct(
  work: MoneyWork,
  invoiceIds: readonly number[],
  change: () => void,
  dateOf = ({ date }: Payment) => date,
) {
  const { db } = work;
  const affected = listOf(invoiceIds);
  const payments = db.all<Payment>`
    select invoice_id, receipt_id, date from allocations where invoice_id in ${affected}
    group by invoice_id, receipt_id, date order by min(id)`;
  if (payments.length) {
    db.run`delete from allocations where invoice_id in ${affected}`;
    db.run`delete from invoice_lines where invoice_id in ${affected} and kind = ${lineKind.penalty}`;
  }
  change();
  for (const payment of payments) pay(work, payment.invoice_id, payment.receipt_id, dateOf(payment));
}
