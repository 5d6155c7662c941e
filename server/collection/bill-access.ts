import type { MemberCall } from '../core/answer.ts';
import { Refusal } from '../core/refusal.ts';
import { own } from '../core/rights.ts';
import { sql, when } from '../core/sql.ts';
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
  if (!call.db.one`select 1 from bills where id = ${bill.id} ${isVisibleTo(call)}`)
    throw new Refusal('This entry no longer exists.');
  return bill;
}

/** For an action on all of a bill's invoices. */
export function wholeBillOf(call: Context, posted: unknown): Bill {
  const bill = billOf(call, posted);
  const limit = wingLimitOf(call);
  if (
    limit &&
    call.db
      .one`select 1 from invoices join units on units.id = unit_id where bill_id = ${bill.id} and wing_id != ${limit}`
  )
    throw new Refusal('You are not allowed to do this: the bill went to other wings too.');
  return bill;
}
