import { counted, sentences } from '../billing/issuing.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { listOf } from '../core/database/sql.ts';
import { hearsPushes } from '../core/messages/push.ts';
import { isActiveResident, joinHolder } from '../core/society/occupancy.ts';
import type { Society } from '../core/society/records.ts';
import { textsAutomatically } from './sms-records.ts';

/** Whom a message reaches. A push needs a phone that is signed in, so somebody has to knock on the others' doors. */

type Reach = { reached: number; missed: number };

/** Says to how many of a thing, such as "member", something was sent, and how many it could not reach. */
export function sentTo(what: string, thing: string, { reached, missed }: Reach) {
  if (!reached && !missed) return 'There is nobody to send it to.';
  return sentences(
    reached ? `${what} sent to ${counted(reached, thing)}.` : `${what} reached nobody.`,
    missed &&
      `${counted(missed, thing)} ${missed === 1 ? 'has not registered yet or is' : 'have not registered yet or are'} signed out.`,
  );
}

/** For what members read in the app alone. Somebody with several memberships counts once. */
export const reachOfMembers = (db: ReadOnlyDatabase, ids: readonly number[]) =>
  db.one<Reach>`
    select count(distinct person_id) filter (where ${hearsPushes}) as reached,
      count(distinct coalesce(person_id, -id)) filter (where not ${hearsPushes}) as missed
    from memberships where id in ${listOf(ids)}`!;

/**
 * For bills, which are also written to the payer's mail address, and by SMS if that is switched on. Call it before they
 * are sent, as the texts use up credits. A unit without members counts as neither.
 */
export function reachOfUnits(
  { db, society }: { db: ReadOnlyDatabase; society: Pick<Society, 'id'> },
  owing: readonly { unit_id: number }[],
): Reach {
  const unitIds = owing.map(({ unit_id }) => unit_id);
  const units = db.all<{ payer_id: number; contact: string; is_reached: number }>`
    select holder.id as payer_id, holder.contact,
      coalesce(nullif(holder.billing_email, ''), holder.email) <> ''
      or exists (select 1 from memberships where unit_id = units.id and ${isActiveResident} and ${hearsPushes})
      or exists (
        select 1 from extra_units join memberships on memberships.id = membership_id
        where extra_units.unit_id = units.id and ${hearsPushes}) as is_reached
    from units ${joinHolder} where units.id in ${listOf(unitIds)} and holder.id is not null`;
  const texted = new Set(units.filter(({ contact }) => contact).map(({ payer_id }) => payer_id));
  const isTexted = textsAutomatically(db, society.id, 'bill', texted.size);
  const reached = units.filter(unit => unit.is_reached || (isTexted && texted.has(unit.payer_id))).length;
  return { reached, missed: units.length - reached };
}
