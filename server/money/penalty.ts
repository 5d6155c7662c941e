import { penaltyType } from '../../protocol/money/kinds.ts';
import { sqlFunction } from '../core/schema.ts';
import { constant, sql, type Fragment } from '../core/sql.ts';
import { percentOf } from './amounts.ts';

/** `unpaid` is what was left of charges and tax when the time to pay ran out. */
function penaltyOf(type: number, value: number, everyDays: number, daysLate: number, unpaid: number, waived: number) {
  if (type === penaltyType.none || daysLate <= 0 || unpaid <= 0) return 0;
  const steps = everyDays ? Math.ceil(daysLate / everyDays) : 1;
  return Math.max(steps * (type === penaltyType.fixed ? value : percentOf(unpaid, value)) - waived, 0);
}
sqlFunction('penalty_of', penaltyOf);

/** Expressions on the table `invoices`, for queries that don't give it another name. */
export const lastDay = sql`max(invoices.due_date, invoices.ready_on)`;
export const daysSince = (day: Fragment, date: string) => sql`(unixepoch(${date}) - unixepoch(${day})) / 86400`;
export const daysLateOn = (date: string) => daysSince(lastDay, date);

const paidInTime = sql`iif(invoices.paid = 0, 0,
  (select coalesce(sum(amount), 0) from allocations where invoice_id = invoices.id and date <= ${lastDay}))`;

/** The penalty if charges and tax are paid on this date. Only for an invoice that is ready and has no penalty line. */
export const penaltyOn = (date: string) => sql`
  iif(invoices.penalty_type = ${constant(penaltyType.none)} or ${date} <= ${lastDay}, 0, cast(penalty_of(
    invoices.penalty_type, invoices.penalty_value, invoices.penalty_days, ${daysLateOn(date)},
    invoices.total - ${paidInTime}, invoices.waived) as integer))`;
