import { format } from '../../protocol/dates.ts';
import { visitorStatus } from '../../protocol/security/visitors.ts';
import { migration } from '../core/database/schema.ts';
import { constant, sql } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import type { Work } from '../core/requests/answer.ts';
import { isKnown } from '../core/society/people.ts';
import type { Society } from '../core/society/records.ts';
import type { StaffLink } from '../security/staff-records.ts';
import { isNamesake } from '../society/holders.ts';
import type { VisitorRow } from './visitor-records.ts';

/** Who is inside already, and how that ends. */

type Context = Pick<Work, 'db' | 'now'> & { society: Society };
type Comer = Pick<VisitorRow, 'unit_id' | 'name' | 'contact'>;
const { waiting, approved } = visitorStatus;
const isInside = sql`out_time = '' and status = ${constant(approved)}`;

/** Two guards may enter the same person at once. Whoever stands at the gate later than that has left meanwhile. */
const isRecent = (now: string) => sql`created_at > datetime(${now}, '-30 minutes')`;

/**
 * Somebody without a valid pass who works for the unit, or for the society if they come for no unit. Otherwise their
 * employers, who pay by the day, would miss this one. The name counts only where two workers share a phone.
 */
export function workerKnownBy({ db, society }: Context, { unit_id, name, contact }: Comer) {
  const links = db.all<StaffLink>`
    select staff_links.* from staff_links join memberships on memberships.id = membership_id
    where staff_links.society_id = ${society.id} and kind <> 'profile' and contact = ${contact} and ${isKnown}`;
  const named = links.filter(link => isNamesake(link, { first_name: name })).map(link => link.membership_id);
  const isComer = ({ membership_id }: StaffLink) => !named.length || named.includes(membership_id);
  return links.find(link => link.unit_id === unit_id && isComer(link))?.membership_id;
}

/** Refuses a worker who has just come in: that one entry counts for everybody they work for. */
export function checkWorkerIsOut({ db, now }: Context, worker_id: number) {
  const visit = db.one<VisitorRow>`
    select * from visitors where worker_id = ${worker_id} and ${isRecent(now)} and ${isInside}`;
  if (visit) throw new Refusal(`${cameIn(visit)} That counts for everybody they work for. ${ifTheyHaveLeft}`);
}

/**
 * Refuses a visitor whom another guard has just entered, so that the host is not asked twice. Ends their earlier visits,
 * whose exit nobody has marked.
 */
export function checkVisitorIsOut({ db, now, society }: Context, { unit_id, name, contact }: Comer) {
  const isTheirs = sql`
    society_id = ${society.id} and contact = ${contact} and ${isKnown} and lower(name) = lower(${name})
      and gate_pass_id is null`;
  const visit = db.one<VisitorRow>`
    select * from visitors
    where ${isTheirs} and unit_id is ${unit_id} and ${isRecent(now)} and (status = ${constant(waiting)} or ${isInside})`;
  if (visit?.status === waiting) throw new Refusal(`${name} was entered already, and waits in the "Visitor Queue".`);
  if (visit) throw new Refusal(`${cameIn(visit)} ${ifTheyHaveLeft}`);
  db.run`update visitors set out_time = ${now} where ${isTheirs} and ${isInside} and not ${isRecent(now)}`;
}

const cameIn = ({ name, created_at }: VisitorRow) => `${name} came in at ${format(created_at, 'LT')} and is inside.`;
const ifTheyHaveLeft = 'If they have left, tap "Out" under "Visitor Exit" first.';

/** Marks a worker's open visits as ended: on the way out, and when they come again after an exit that nobody marked. */
export const endVisitsOf = ({ db, now }: Context, worker_id: number | null) =>
  db.run`update visitors set out_time = ${now} where worker_id = ${worker_id} and ${isInside}`;

migration('2026-12-27 workers who are inside', {
  run: db => db.run`
    update visitors set worker_id = coalesce(
      (select membership_id from gate_passes join staff_links on staff_links.id = link_id
        where gate_passes.id = gate_pass_id),
      (select id from memberships
        where is_staff and society_id = visitors.society_id and role = 'worker' and contact = visitors.contact))
    where ${isInside}`,
});
