import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { priceType, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, constant, sql, when, type Fragment } from '../core/database/sql.ts';
import type { Invoice, Voucher } from './tables.ts';

/** Every figure that a screen shows of an invoice or a wallet is derived here. */

/** The database, and the day as of which it is read. */
export type AsOf = { db: ReadOnlyDatabase; today: string };

/** Expressions on the tables `invoices` and `vouchers`, for queries that don't give them other names. */
export const isOpen = sql`invoices.paid < invoices.total and invoices.ready_on != ''`;
export const dueNow = sql`iif(${isOpen}, invoices.total - invoices.paid, 0)`;
const daysSince = (day: Fragment, date: string) => sql`(unixepoch(${date}) - unixepoch(${day})) / 86400`;
export const daysLateOn = (date: string) => daysSince(sql`invoices.due_date`, date);
const lacksCurrentReading = sql`exists (
  select 1 from invoice_lines
  where invoice_id = invoices.id and type = ${constant(priceType.metered)} and current_reading is null)`;
export const statusOfInvoice = sql`case
  when invoices.ready_on != '' then iif(invoices.paid < invoices.total, ${constant(invoiceStatus.unpaid)}, ${constant(invoiceStatus.paid)})
  when ${lacksCurrentReading} then ${constant(invoiceStatus.readingNeeded)}
  else ${constant(invoiceStatus.readingAdded)} end`;

export const isReceipt = sql`vouchers.kind = ${constant(voucherKind.receipt)} and vouchers.status = ${constant(receiptStatus.approved)}`;
export const isRefund = sql`vouchers.kind = ${constant(voucherKind.refund)}`;
export const isUnspent = sql`vouchers.used < vouchers.amount and ${isReceipt}`;
export const isWaiting = sql`vouchers.status = ${constant(receiptStatus.waiting)}`;

/**
 * On `checkouts`. One is watched until the gateway has called it unpaid on its fifth day or later, so that neither an
 * outage nor a slow bank loses a payment; at most for 90 days.
 */
export const isWatched = (today: string) => sql`
  status != 'paid' and order_ref != '' and created_at >= date(${today}, '-90 days')
  and asked_on < date(created_at, '+5 days')`;

/** An invoice as it stands today. */
export type Standing = Invoice & { status: number; due: number; penaltyDue: number; daysLate: number };

const unpaidPenaltyOf = ({ penalty, penalty_paid, paid }: Invoice) => penalty - Math.min(penalty_paid, paid, penalty);

/** The invoices that meet a condition on `invoices`, by oldest due date. */
export function standings({ db, today }: AsOf, condition: Fragment): Standing[] {
  const rows = db.all<Invoice & { status: number; due: number; late: number }>`
    select invoices.*, ${statusOfInvoice} as status, ${dueNow} as due, ${daysLateOn(today)} as late
    from invoices where ${condition} order by due_date, id`;
  return rows.map(({ late, ...invoice }) => ({
    ...invoice,
    penaltyDue: Math.min(unpaidPenaltyOf(invoice), invoice.due),
    daysLate: invoice.due ? Math.max(late, 0) : 0,
  }));
}

export const standing = (asOf: AsOf, invoice_id: number) => standings(asOf, sql`id = ${invoice_id}`)[0];

/** A unit's invoices on which something is due, in the order in which they are settled. */
export const openInvoicesOf = (asOf: AsOf, unit_id: number) => standings(asOf, sql`unit_id = ${unit_id} and ${isOpen}`);

/** The book that a unit's next payment is meant for: that of the oldest unpaid invoice, else of the latest. */
export function bookToPay(db: ReadOnlyDatabase, unit_id: number) {
  const ofUnit = sql`select book_id from invoices join bills on bills.id = bill_id where unit_id = ${unit_id}`;
  return (
    db.value<number>`${ofUnit} and ${isOpen} order by invoices.due_date, invoices.id limit 1` ??
    db.value<number>`${ofUnit} order by invoices.id desc limit 1`
  );
}

/** `balance` is the wallet. Deposits settle nothing, and `uncleared` waits for the committee's decision. */
export const balances = ({ db }: Pick<AsOf, 'db'>, unit_id: number) =>
  db.one<{ due: number; balance: number; deposit: number; uncleared: number }>`
    select
      (select coalesce(sum(${dueNow}), 0) from invoices where unit_id = ${unit_id}) as due,
      coalesce(sum(amount - used) filter (where ${isReceipt} and not is_deposit), 0) as balance,
      coalesce(sum(amount - used) filter (where ${isReceipt} and is_deposit), 0) as deposit,
      coalesce(sum(amount) filter (where ${isWaiting}), 0) as uncleared
    from vouchers where unit_id = ${unit_id}`!;

export const waitingPaymentsOf = (db: ReadOnlyDatabase, unit_id: number) =>
  db.all<Voucher>`select * from vouchers where unit_id = ${unit_id} and ${isWaiting} order by id`;

/**
 * The query for the units that owe something, on any bill or on these, with `unit_id`, `due`, `daysLate`: that of the
 * longest overdue invoice, and the first and last due date. `andUnits` is a further condition.
 */
export const duesQuery = (today: string, society_id: number, billIds?: readonly number[], andUnits = sql``) => sql`
  select unit_id, sum(total - paid) as due, max(${daysSince(sql`min(due_date)`, today)}, 0) as daysLate,
    min(due_date) as dueFrom, max(due_date) as dueUntil
  from invoices
  where society_id = ${society_id} and ${isOpen} ${when(billIds, sql`and +bill_id in ${anyOf(billIds ?? [])}`)} ${andUnits}
  group by unit_id`;

export const dues = ({ db, today }: AsOf, society_id: number, billIds?: readonly number[], andUnits?: Fragment) =>
  db.all<{
    unit_id: number;
    due: number;
    daysLate: number;
    dueFrom: string;
    dueUntil: string;
  }>`${duesQuery(today, society_id, billIds, andUnits)}`;
