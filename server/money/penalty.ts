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

/** On `invoices as late` and `allocations as payment`, which fill an invoice's lines in their order. */
export const paysPenalty = sql`
  (select sum(amount) from allocations where invoice_id = late.id and id <= payment.id) > late.total - late.penalty`;

/** On another alias of `invoices`: those of the unit, without bills that it leaves alone. */
const ofPayer = sql`unit_id = invoices.unit_id and ready_on != '' and (paid > 0 or id = invoices.id)`;

/** The last day in time on which the unit had paid all charges and tax, and nothing ahead. */
const lastEven = sql`
  select coalesce(max(day), '') as lastEven from (
    select day, sum(sum(amount)) over (order by day) as owed from (
      select ready_on as day, total - penalty as amount from invoices as late where ${ofPayer}
      union all
      select receipt_date, -amount from invoices as late join allocations as payment on invoice_id = late.id
      where unit_id = invoices.unit_id and (penalty = 0 or not ${paysPenalty}))
    group by day)
  where owed = 0 and day <= invoices.due_date`;

/**
 * No penalty causes another: what the unit has paid since it was last even would have been enough in time, if penalties had
 * taken none of it. The first condition only saves nearly all invoices the other.
 */
const lacksPenaltiesOnly = sql`
  ${unpaidInTime} <= (select sum(penalty) from invoices as late where late.unit_id = invoices.unit_id and late.penalty > 0)
  and 0 >= (
    select sum(iif(ready_on > lastEven, total - penalty, 0) - (
      select coalesce(sum(amount), 0) from allocations
      where invoice_id = asked.id and date <= invoices.due_date and receipt_date > lastEven))
    from (${lastEven}) join invoices as asked
    where ${ofPayer} and due_date <= invoices.due_date)`;

/** The fixed amount, or the percentage rounded half up. */
export const penaltyStep = sql`iif(${lacksPenaltiesOnly}, 0, iif(invoices.penalty_type = ${constant(penaltyType.fixed)},
  invoices.penalty_value, (${unpaidInTime} * invoices.penalty_value + 5000) / 10000))`;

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
