import { anyOf, sql, when } from '../core/database/sql.ts';
import { gone, Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { date, flag, id, integer, list, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { Bills, type Bill } from '../money/tables.ts';

type Context = Pick<MemberCall, 'db' | 'society' | 'member'>;

export const wingLimitOf = ({ member }: Pick<Context, 'member'>) =>
  member.role === 'admin' ? member.permission_wing_id : 0;

/** A further condition on a table with a `unit_id`. A `wing_id` of 0 stands for all wings. */
export const inWing = (wing_id: number) =>
  when(wing_id, sql`and unit_id in (select id from units where wing_id = ${wing_id})`);

/** A further condition on `bills`: for an admin who is limited to a wing, only the bills with an invoice there exist. */
export const isVisibleTo = (call: Context) =>
  when(
    wingLimitOf(call),
    sql`and exists (select 1 from invoices where bill_id = bills.id ${inWing(wingLimitOf(call))})`,
  );

export function billOf(call: Context, posted: unknown): Bill {
  const bill = own(call, Bills, posted);
  if (!call.db.one`select 1 from bills where id = ${bill.id} ${isVisibleTo(call)}`) throw gone();
  return bill;
}

/** Whether the bill went to no other wing than the one that a committee member is limited to. */
export function reachesBill(call: Context, { id }: Bill) {
  const limit = wingLimitOf(call);
  const elsewhere =
    limit &&
    call.db.one`
    select 1 from invoices join units on units.id = unit_id where bill_id = ${id} and wing_id != ${limit}`;
  return !elsewhere;
}

/** For an action on all of a bill's invoices. */
export function wholeBillOf(call: Context, posted: unknown): Bill {
  const bill = billOf(call, posted);
  if (!reachesBill(call, bill)) throw new Refusal('You are not allowed to do this: the bill went to other wings too.');
  return bill;
}

/** No choice, which comes as "[]" or as two quote characters, stands for all bills. */
export function chosenBills(posted: unknown) {
  const ids = posted === '""' ? [] : list(posted, id, 'The choice of bills');
  return ids.length ? ids : undefined;
}

type Filter = Partial<Record<'start_date' | 'end_date' | 'is_regular' | 'month' | 'year' | 'bill_id', unknown>>;

/** January's bill is often dated in December. "Such", because a wing or some bills may be chosen too. */
export const noBillDated = 'No such bill has its invoice date in this period.';

/**
 * The condition on `bills` for a list or a download, by invoice date. The lists of one kind of bill also take the day on
 * which it was generated, so that a bill dated next month does not seem to be lost.
 */
export function billsMatching(call: Context, posted: Filter) {
  const from = date(posted.start_date, 'Start Date');
  const to = date(posted.end_date, 'End Date') || '9999-12-31';
  if (from > to) throw new Refusal('Start Date must not be after End Date.');
  const month = integer(posted.month, 'Month', 0, 12);
  const year = integer(posted.year, 'Year', 0, 9999);
  const hasKind = text(posted.is_regular);
  const billIds = chosenBills(posted.bill_id);
  return sql`bills.society_id = ${call.society.id}
    and (invoice_date between ${from} and ${to} ${when(hasKind, sql`or date(bills.created_at) between ${from} and ${to}`)})
    ${when(hasKind, sql`and is_regular = ${Number(flag(posted.is_regular))}`)}
    ${when(month, sql`and cast(substr(invoice_date, 6, 2) as integer) = ${month}`)}
    ${when(year, sql`and cast(substr(invoice_date, 1, 4) as integer) = ${year}`)}
    ${when(billIds, sql`and bills.id in ${anyOf(billIds ?? [])}`)} ${isVisibleTo(call)}`;
}
