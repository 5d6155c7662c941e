import { counted, sentences } from '../billing/issuing.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf } from '../core/database/sql.ts';
import { hearsPushes } from '../core/messages/push.ts';
import { isActiveResident, joinHolder } from '../core/society/occupancy.ts';
import { personKey } from '../core/society/people.ts';

/** Whom a message reaches. A push needs a phone that is signed in, so somebody has to knock on the others' doors. */

/** `mailed` counts those who can only be reached by mail, and get no more of it today. */
type Reach = { reached: number; missed: number; mailed?: number };

/** Says to how many of a thing, such as "member", something was sent, and how many it could not reach. */
export function sentTo(what: string, thing: string, { reached, missed, mailed = 0 }: Reach) {
  if (!reached && !missed && !mailed) return 'There is nobody to send it to.';
  return sentences(
    reached ? `${what} sent to ${counted(reached, thing)}.` : `${what} reached nobody.`,
    missed &&
      `${counted(missed, thing)} ${missed === 1 ? 'has not registered yet or is' : 'have not registered yet or are'} signed out.`,
    mailed && `${counted(mailed, thing)} ${mailed === 1 ? 'has' : 'have'} had today's mail already.`,
  );
}

/** For what members read in the app alone. Somebody with several memberships counts once. */
export const reachOfMembers = (db: ReadOnlyDatabase, ids: readonly number[]) =>
  db.one<Reach>`
    select count(distinct person_id) filter (where ${hearsPushes}) as reached,
      count(distinct ${personKey}) filter (where not ${hearsPushes}) as missed
    from memberships where id in ${anyOf(ids)}`!;

/** For bills, of which these units were also `written` to, by mail or SMS. A unit without members counts as none of these. */
export function reachOfUnits(
  db: ReadOnlyDatabase,
  owing: readonly { unit_id: number }[],
  written: ReadonlySet<number>,
): Reach {
  const units = db.all<{ id: number; hasMail: number; hears: number }>`
    select units.id, coalesce(nullif(holder.billing_email, ''), holder.email) <> '' as hasMail,
      exists (select 1 from memberships where unit_id = units.id and ${isActiveResident} and ${hearsPushes})
      or exists (
        select 1 from extra_units join memberships on memberships.id = membership_id
        where extra_units.unit_id = units.id and ${hearsPushes}) as hears
    from units ${joinHolder} where units.id in ${anyOf(owing.map(({ unit_id }) => unit_id))} and holder.id is not null`;
  const others = units.filter(({ id, hears }) => !hears && !written.has(id));
  const mailed = others.filter(({ hasMail }) => hasMail).length;
  return { reached: units.length - others.length, missed: others.length - mailed, mailed };
}
