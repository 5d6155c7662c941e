import { noticeKinds } from '../../protocol/community/notifications.ts';
import type { VisitorHost } from '../../protocol/gatekeeper/entries.ts';
import { pushTypes } from '../../protocol/push.ts';
import { VISITOR_ALERT_URL, visitorStatus, type Decision } from '../../protocol/security/visitors.ts';
import { fullName } from '../../protocol/values.ts';
import type { Work } from '../core/requests/answer.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { unitLabel } from '../core/society/layout.ts';
import { markRead, notify } from '../core/messages/notify.ts';
import { householdOf, isActive } from '../core/society/occupancy.ts';
import { alertAddress, recall } from '../core/messages/push.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { table, types } from '../core/database/schema.ts';
import { Visitors, type VisitorRow } from './visitor-records.ts';

/** Who a unit's host is, what they are asked and told, and the decision about their visitor. */

type Context = Pick<Work, 'db' | 'now' | 'push'>;
const { waiting, approved, rejected } = visitorStatus;

export const GateSettings = table(
  'gate_settings',
  { id: types.id, membership_id: types.of(Memberships, 'cascade'), asks: types.flag, is_closed: types.flag },
  { unique: ['membership_id'] },
);

export const gateSettingsOf = (db: ReadOnlyDatabase, membership_id: number) =>
  db.find(GateSettings, { membership_id }) ?? { asks: 1, is_closed: 0 };

/** The unit's host as a guard gets them. */
export function hostRecordOf(db: ReadOnlyDatabase, unit_id: number): VisitorHost {
  const host = householdOf(db, unit_id);
  const { first_name = '', last_name = '', country_code_1 = '', contact = '', image = '' } = host ?? {};
  return { unit_id, flat_number: unitLabel(db, unit_id), first_name, last_name, country_code_1, contact, image };
}

/** Makes a notification open the visitor's details. */
const about = ({ id }: VisitorRow) => ({ record_id: id, params: { data: { id } } });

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

/** Tells the host what has happened at the gate without them: `what` follows the visitor's name. */
export function tellHost(call: Context, visitor: VisitorRow, kind: number, what: string) {
  if (!visitor.host_id) return;
  notify(call, [visitor.host_id], {
    kind,
    subject: `${visitor.name} ${what}`,
    message: `Visitor for ${unitLabel(call.db, visitor.unit_id)}.`,
    route: 'VisitorView',
    ...about(visitor),
  });
}

const decisions = {
  [approved]: { done: 'let in', order: (name: string) => `Let ${name} in.`, color: '#50B24D' },
  [rejected]: { done: 'turned away', order: (name: string) => `Do not let ${name} in.`, color: '#FF1B43' },
};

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
  withdrawRequest(call, visitor);
  notifyGuards(call, visitor);
  if (by.id === visitor.host_id)
    return { holds: true, message: `${visitor.name} will be ${done}. The gate has been told.` };
  tellHost(call, visitor, noticeKinds.visitorEntry, `was ${done} by the guard`);
  return { holds: true, message: decisions[status].order(visitor.name) };
}

/** Marks the host's notification as read, and drops the push that still waits for browsers that were offline. */
function withdrawRequest(call: Context, visitor: VisitorRow) {
  const host = call.db.find(Memberships, { id: visitor.host_id });
  if (!host) return;
  markRead({ ...call, member: host }, noticeKinds.visitorRequest, visitor.id);
  if (host.person_id)
    recall(call.db, host.person_id, { type: String(pushTypes.visitorRequest), id: String(visitor.id) });
}

function notifyGuards(call: Context, visitor: VisitorRow) {
  const { db } = call;
  const { order, color } = decisions[visitor.status as Decision];
  const guards = db.all<Membership>`
    select id from memberships
    where society_id = ${visitor.society_id} and role = 'visitor' and ${isActive} and id <> ${visitor.decided_by}`;
  notify(
    call,
    guards.map(({ id }) => id),
    {
      kind: noticeKinds.visitorRequest,
      subject: 'Visitor Request',
      message: `${unitLabel(db, visitor.unit_id)}: ${order(visitor.name)}`,
      route: 'VisitorInOut',
      ...about(visitor),
      push: { type: pushTypes.visitorDecision, id: visitor.id, status: visitor.status, bgcolor: color },
    },
  );
}
