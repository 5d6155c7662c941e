import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { penaltyType, priceType, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { constant, listOf, sql, when, type Fragment, type SqlPart } from '../core/database/sql.ts';
import { daysLateOn, daysSince, penaltyOn, penaltyStep } from './penalty.ts';
import type { Invoice, Voucher } from './tables.ts';

/** Every figure that a screen shows of an invoice or a wallet is derived here. */

export type Reading = { db: ReadOnlyDatabase; today: string };

/** Expressions on the tables `invoices` and `vouchers`, for queries that don't give them other names. */
export const isOpen = sql`invoices.paid < invoices.total and invoices.ready_on != ''`;
/** The penalty that is still growing on an open invoice. It becomes a line once charges and tax are paid. */
const growingPenalty = (today: SqlPart) => sql`iif(invoices.penalty = 0, ${penaltyOn(today)}, 0)`;
const dueIfOpen = (today: SqlPart) => sql`invoices.total - invoices.paid + ${growingPenalty(today)}`;
export const dueOn = (today: string) => sql`iif(${isOpen}, ${dueIfOpen(today)}, 0)`;
export const statusOfInvoice = sql`case
  when invoices.ready_on != '' then iif(invoices.paid < invoices.total, ${constant(invoiceStatus.unpaid)}, ${constant(invoiceStatus.paid)})
  when exists (select 1 from invoice_lines where invoice_id = invoices.id
    and type = ${constant(priceType.metered)} and current_reading is null) then ${constant(invoiceStatus.readingNeeded)}
  else ${constant(invoiceStatus.readingAdded)} end`;

export const isReceipt = sql`vouchers.kind = ${constant(voucherKind.receipt)} and vouchers.status = ${constant(receiptStatus.approved)}`;
export const isUnspent = sql`vouchers.used < vouchers.amount and ${isReceipt}`;
export const isWaiting = sql`vouchers.status = ${constant(receiptStatus.waiting)}`;

/**
 * On `checkouts`. One is watched until the gateway has called it unpaid on its fifth day or later, so that neither an
 * outage nor a slow bank loses a payment; at most for 90 days.
 */
export const isWatched = (today: string) => sql`
  status != 'paid' and order_ref != '' and created_at >= date(${today}, '-90 days')
  and asked_on < date(created_at, '+5 days')`;

/** An invoice as it stands today. Here `total` and `penalty` include the penalty that is still growing. */
export type Standing = Invoice & { status: number; due: number; penaltyDue: number; daysLate: number };

const unpaidOf = (penalty: number, { penalty_paid, paid }: Invoice) => penalty - Math.min(penalty_paid, paid, penalty);

/** The invoices that meet a condition on `invoices`, by oldest due date. */
export function standings({ db, today }: Reading, condition: Fragment): Standing[] {
  const rows = db.all<Invoice & { status: number; growing: number; late: number }>`
    select invoices.*, ${statusOfInvoice} as status, ${daysLateOn(today)} as late,
      iif(${isOpen}, ${growingPenalty(today)}, 0) as growing
    from invoices where ${condition} order by due_date, id`;
  return rows.map(({ growing, late, ...invoice }) => {
    const [total, penalty] = [invoice.total + growing, invoice.penalty + growing];
    const due = invoice.ready_on ? total - invoice.paid : 0;
    return {
      ...invoice,
      total,
      penalty,
      due,
      penaltyDue: Math.min(unpaidOf(penalty, invoice), due),
      daysLate: due ? Math.max(late, 0) : 0,
    };
  });
}

export const standing = (reading: Reading, invoice_id: number) => standings(reading, sql`id = ${invoice_id}`)[0];

/** An invoice's whole penalty: the stored line, or what has grown until today. */
export const penaltySoFar = ({ db, today }: Reading, invoice_id: number) =>
  db.value<number>`
    select iif(${isOpen}, penalty + ${growingPenalty(today)}, penalty) from invoices where id = ${invoice_id}`!;

/** What an open invoice's penalty follows from, until charges and tax are paid. `less` is excluded or paid already. */
export const penaltyGrowth = ({ db }: Reading, { id }: Invoice) =>
  db.one<{ step: number; days: number; less: number }>`
    select ${penaltyStep} as step, penalty_days as days, waived + min(penalty_paid, paid) as less from invoices
    where id = ${id} and penalty_type != ${penaltyType.none} and penalty = 0 and ${isOpen}`;

/** A unit's invoices on which something is due, in the order in which they are settled. */
export const openInvoicesOf = (reading: Reading, unit_id: number) =>
  standings(reading, sql`unit_id = ${unit_id} and ${isOpen}`);

/** The book that a unit's next payment is meant for: that of the oldest unpaid invoice, else of the latest. */
export const bookToPay = (db: ReadOnlyDatabase, unit_id: number) =>
  db.value<number>`
    select book_id from invoices join bills on bills.id = bill_id where unit_id = ${unit_id}
    order by ${isOpen} desc, iif(${isOpen}, invoices.due_date, ''), iif(${isOpen}, 1, -1) * invoices.id limit 1`;

/** `balance` is the wallet. Deposits settle nothing, and `uncleared` waits for the committee's decision. */
export const balances = ({ db, today }: Reading, unit_id: number) =>
  db.one<{ due: number; balance: number; deposit: number; uncleared: number }>`
    select
      (select coalesce(sum(${dueOn(today)}), 0) from invoices where unit_id = ${unit_id}) as due,
      coalesce(sum(amount - used) filter (where ${isReceipt} and not is_deposit), 0) as balance,
      coalesce(sum(amount) filter (where ${isReceipt} and is_deposit), 0) as deposit,
      coalesce(sum(amount) filter (where ${isWaiting}), 0) as uncleared
    from vouchers where unit_id = ${unit_id}`!;

export const waitingPaymentsOf = (db: ReadOnlyDatabase, unit_id: number) =>
  db.all<Voucher>`select * from vouchers where unit_id = ${unit_id} and ${isWaiting} order by id`;

/**
 * For `unit_id in …`: the units whose waiting payments and wallet cover all their open bills, so that nobody need remind
 * them. A penalty counts as it was when the last of that money came.
 */
export const unitsThatHavePaid = (society_id: number, unit_id = 0) => sql`(
  select unit_id from (
    select unit_id, sum(amount - used) as held, max(date) as heldOn from vouchers
    where society_id = ${society_id} ${when(unit_id, sql`and unit_id = ${unit_id}`)}
      and (${isWaiting} or (${isUnspent} and not is_deposit)) group by unit_id) as payer
  where held >= (
    select coalesce(sum(${dueIfOpen(sql`heldOn`)}), 0) from invoices where unit_id = payer.unit_id and ${isOpen}))`;

/**
 * The query for the units that owe something, on any bill or on these, with `unit_id`, `due`, `daysLate`: that of the
 * longest overdue invoice, and the first and last due date. `andUnits` is a further condition.
 */
export const duesQuery = (today: string, society_id: number, billIds?: readonly number[], andUnits = sql``) => sql`
  select unit_id, sum(${dueIfOpen(today)}) as due, max(${daysSince(sql`min(due_date)`, today)}, 0) as daysLate,
    min(due_date) as dueFrom, max(due_date) as dueUntil
  from invoices
  where society_id = ${society_id} and ${isOpen} ${when(billIds, sql`and +bill_id in ${listOf(billIds ?? [])}`)} ${andUnits}
  group by unit_id`;

export const dues = ({ db, today }: Reading, society_id: number, billIds?: readonly number[], andUnits?: Fragment) =>
  db.all<{
    unit_id: number;
    due: number;
    daysLate: number;
    dueFrom: string;
    dueUntil: string;
  }>`${duesQuery(today, society_id, billIds, andUnits)}`;
