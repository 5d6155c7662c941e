import { noticeKinds } from '../../protocol/community/notifications.ts';
import type { VisitorHost } from '../../protocol/gatekeeper/entries.ts';
import { pushTypes } from '../../protocol/push.ts';
import { VISITOR_ALERT_URL, visitorStatus, type Decision } from '../../protocol/security/visitors.ts';
import { fullName } from '../../protocol/values.ts';
import { dayOf } from '../core/clock.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { constant, sql } from '../core/database/sql.ts';
import { markRead, notify } from '../core/messages/notify.ts';
import { alertAddress, hearsPushes, recall } from '../core/messages/push.ts';
import type { Work } from '../core/requests/answer.ts';
import { unitLabel } from '../core/society/layout.ts';
import { householdOf, isActive } from '../core/society/occupancy.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { recordArrival } from '../security/staff-records.ts';
import { Visitors, type VisitorRow } from './visitor-records.ts';

/** Who a unit's host is, what they are asked and told, and the decision about their visitor. */

type Context = Pick<Work, 'db' | 'now' | 'push'>;
const { waiting, approved, rejected } = visitorStatus;

export const GateSettings = table(
  'gate_settings',
  { id: types.id, membership_id: types.of(Memberships, 'cascade'), asks: types.flag, is_closed: types.flag },
  { unique: ['membership_id'] },
);

export const gateSettingsOf = (db: ReadOnlyDatabase, membership_id = 0) =>
  db.find(GateSettings, { membership_id }) ?? { asks: 1, is_closed: 0 };

/** The unit's host as a guard gets them. */
export function hostRecordOf(db: ReadOnlyDatabase, unit_id: number): VisitorHost {
  const host = householdOf(db, unit_id);
  const { first_name = '', last_name = '', country_code_1 = '', contact = '', image = '' } = host ?? {};
  return { unit_id, flat_number: unitLabel(db, unit_id), first_name, last_name, country_code_1, contact, image };
}

/** Makes a notification open the visitor's details. */
const about = ({ id }: VisitorRow) => ({ record_id: id, params: { data: { id } } });

/** Whether a question reaches somebody: a host who has never signed in, or no longer is, has no phone that could ask it. */
export const canBeAsked = (db: ReadOnlyDatabase, host: Membership | undefined) =>
  !!host && !!db.one`select 1 from memberships where id = ${host.id} and ${hearsPushes}`;

/** Asks the host of a waiting visitor, on all their phones, whether the visitor may come in. */
export function askHost(call: Context, visitor: VisitorRow) {
  if (!visitor.host_id) return;
  notify(call, [visitor.host_id], {
    kind: noticeKinds.visitorRequest,
    subject: `${visitor.name} is at the gate`,
    message: `Visitor for ${unitLabel(call.db, visitor.unit_id)}. Shall the guard let them in?`,
    route: 'VisitorView',
    ...about(visitor),
    push: {
      type: pushTypes.visitorRequest,
      id: visitor.id,
      request_type: 'gatekeeperrequest',
      url: alertAddress(VISITOR_ALERT_URL),
    },
  });
}

/** On `staff_links`: whether the household has turned the worker away today, who may still come in for somebody else. */
const isRefused = ({ now }: Context) => sql`coalesce((
  select status = ${constant(rejected)} from visitors
  where host_id = resident_id and decided_by = host_id and worker_id = staff_links.membership_id
    and created_at >= ${dayOf(now)}
  order by decided_at desc limit 1), 0)`;

/**
 * Tells the host what has happened at the gate without them, and so every family that a daily helper works for, but not
 * the one that has decided it. `what` follows the visitor's name.
 */
export function tellHost(call: Context, visitor: VisitorRow, kind: number, what: string, decided_by = 0) {
  const { host_id, unit_id, worker_id, name } = visitor;
  const homes = call.db.all<{ host: number; unit: number; refused: number }>`
    select id as host, ${unit_id} as unit, 0 as refused from memberships where id = ${host_id}
    union all
    select resident_id, unit_id, ${isRefused(call)} from staff_links
    where membership_id = ${worker_id} and resident_id <> ${host_id ?? 0}`;
  for (const { host, unit, refused } of homes.filter(home => home.host !== decided_by))
    notify(call, [host], {
      kind,
      subject: `${name} ${what}`,
      message: `Visitor for ${refused ? 'somebody else, not for ' : ''}${unitLabel(call.db, unit)}.`,
      route: 'VisitorView',
      ...about(visitor),
    });
}

const decisions = {
  [approved]: { done: 'let in', order: (name: string) => `Let ${name} in.`, color: '#50B24D' },
  [rejected]: { done: 'turned away', order: (name: string) => `Do not let ${name} in.`, color: '#FF1B43' },
};

/** What both messages to a guard say: an app may list the first one about a visitor, and drop the other. */
function orderOf(db: ReadOnlyDatabase, { unit_id, name, status }: VisitorRow) {
  const { order, color } = decisions[status as Decision];
  return { message: `${unitLabel(db, unit_id)}: ${order(name)}`, bgcolor: color };
}

type Grounds = Partial<Pick<VisitorRow, 'reason_id' | 'verification_note'>>;

/**
 * Stores the decision of the host or a guard, unless somebody has already made one. `holds` says whether the decision
 * that applies is the given one, and the message which it is.
 */
export function decide(
  call: Context,
  { id }: Pick<VisitorRow, 'id'>,
  status: Decision,
  by: Membership,
  grounds: Grounds = {},
) {
  const { db, now } = call;
  const before = db.get(Visitors, id);
  if (before.status !== waiting) {
    const { done } = decisions[before.status as Decision];
    const message = `${before.name} has already been ${done} by ${before.decided_by_name || 'the gate'}.`;
    return { holds: before.status === status, message };
  }

  db.update(Visitors, id, { ...grounds, status, decided_at: now, decided_by: by.id, decided_by_name: fullName(by) });
  const visitor = db.get(Visitors, id);
  const { done } = decisions[status];
  if (visitor.worker_id && status === approved)
    recordArrival({ db, today: dayOf(visitor.created_at) }, visitor.worker_id);
  withdrawRequest(call, visitor);
  tellGuard(call, visitor);
  if (by.id === visitor.host_id) {
    if (status === approved) tellHost(call, visitor, noticeKinds.visitorEntry, 'has come in', by.id);
    return { holds: true, message: `${visitor.name} will be ${done}. The gate has been told.` };
  }
  tellHost(call, visitor, noticeKinds.visitorEntry, `was ${done} by the guard`);
  return { holds: true, message: decisions[status].order(visitor.name) };
}

/**
 * Takes the question back: the host's notification counts as read, other phones of theirs stop asking, and one that is
 * offline will not begin to. The guards' lists follow by the same message.
 */
function withdrawRequest(call: Context, visitor: VisitorRow) {
  const { db, push } = call;
  const { id, society_id, host_id } = visitor;
  const host = db.find(Memberships, { id: host_id });
  if (host) markRead({ ...call, member: host }, noticeKinds.visitorRequest, id);
  if (host?.person_id) recall(db, host.person_id, { type: String(pushTypes.visitorRequest), id: String(id) });
  const concerned = db.all<{ person_id: number; user_id: number }>`
    select person_id, min(id) as user_id from memberships
    where person_id is not null
      and (id = ${host_id} or (society_id = ${society_id} and role = 'visitor' and ${isActive}))
    group by person_id`;
  const settled = { type: String(pushTypes.visitorSettled), id: String(id), apartment_id: String(society_id) };
  const message = { ...settled, ...orderOf(db, visitor) };
  for (const { person_id, user_id } of concerned) push(person_id, { ...message, user_id: String(user_id) });
}

/** Tells the guard who entered the visitor what somebody else has decided. Once that guard has gone, all others. */
function tellGuard(call: Context, visitor: VisitorRow) {
  const { society_id, created_by, decided_by, status } = visitor;
  if (created_by && created_by === decided_by) return;
  const guards = call.db.all<{ id: number }>`
    select id from memberships
    where society_id = ${society_id} and role = 'visitor' and ${isActive} and id is not ${decided_by}
      and (id = ${created_by}
        or not exists (select 1 from memberships where id = ${created_by} and ${isActive} and ${hearsPushes}))`;
  const { message, bgcolor } = orderOf(call.db, visitor);
  const told = guards.map(({ id }) => id);
  notify(call, told, {
    kind: noticeKinds.visitorRequest,
    subject: 'Visitor Request',
    message,
    route: 'VisitorInOut',
    ...about(visitor),
    push: { type: pushTypes.visitorDecision, id: visitor.id, status, bgcolor },
    awaited_by: created_by,
  });
}
