import { penaltyType } from '../../protocol/money/kinds.ts';
import { constant, sql, type Fragment, type SqlPart } from '../core/database/sql.ts';

/**
 * Expressions on the table `invoices`, for queries that don't give it another name. The penalty's formula is SQL, since a
 * grid asks for it on thousands of invoices at once. All its numbers are whole, so a division rounds down.
 */

export const daysSince = (day: Fragment, date: SqlPart) => sql`(unixepoch(${date}) - unixepoch(${day})) / 86400`;
export const daysLateOn = (date: SqlPart) => daysSince(sql`invoices.due_date`, date);

/** What was left of charges and tax when the time to pay ran out. */
const unpaidInTime = sql`(invoices.total - iif(invoices.paid = 0, 0,
  (select coalesce(sum(amount), 0) from allocations where invoice_id = invoices.id and date <= invoices.due_date)))`;

/** The fixed amount, or the percentage rounded half up. */
export const penaltyStep = sql`iif(invoices.penalty_type = ${constant(penaltyType.fixed)},
  invoices.penalty_value, (${unpaidInTime} * invoices.penalty_value + 5000) / 10000)`;

/** The first step falls on the first late day. */
const stepsOn = (date: SqlPart) =>
  sql`iif(invoices.penalty_days = 0, 1, 1 + (${daysLateOn(date)} - 1) / invoices.penalty_days)`;

/** Charges and tax are paid on the day of the latest payment, whichever is entered last. */
const paidUpOn = (date: SqlPart) => sql`iif(invoices.paid = 0, ${date},
  max(${date}, (select max(date) from allocations where invoice_id = invoices.id)))`;

/**
 * The penalty if what is left of charges and tax is paid on this date. Only for an invoice that is ready and has no
 * penalty line.
 */
export const penaltyOn = (date: SqlPart) => sql`
  iif(invoices.penalty_type = ${constant(penaltyType.none)}, 0,
    max(iif(${paidUpOn(date)} <= invoices.due_date, 0, ${stepsOn(paidUpOn(date))} * ${penaltyStep}) - invoices.waived, 0))`;
