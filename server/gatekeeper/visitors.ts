import { noticeKinds } from '../../protocol/community/notifications.ts';
import { pushTypes } from '../../protocol/push.ts';
import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
  visitorStatus,
  type Decision,
} from '../../protocol/security/visitors.ts';
import { answerPerson, type Call, type PersonCall } from '../core/answer.ts';
import type { Database } from '../core/database.ts';
import { unitLabel } from '../core/layout.ts';
import { notify } from '../core/notify.ts';
import { isActive, occupantsOf } from '../core/occupancy.ts';
import { alertAddress, recall } from '../core/push.ts';
import { choice, id } from '../core/read.ts';
import { Memberships, Societies, Units, type Membership } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { table, types, type Row } from '../core/schema.ts';

/** One entry at the gate. */
export const Visitors = table(
  'visitors',
  {
    id: types.id,
    society_id: types.of(Societies),
    /** The unit that they have come to. */
    unit_id: types.maybe(Units),
    name: types.text,
    contact: types.text,
    image: types.text,
    /** Whether the host has to decide. */
    is_verify_unit: types.flag,
    status: types.integerOr(visitorStatus.waiting),
    /** Who decided. The name stays when the membership is gone. */
    decided_by: types.maybe(Memberships, 'set null'),
    decided_by_name: types.text,
    decided_at: types.text,
    created_at: types.text,
  },
  { indexes: ['society_id, status', 'unit_id', 'decided_by'] },
);
export type VisitorRow = Row<typeof Visitors>;

type Context = Pick<Call, 'db' | 'now' | 'push'>;
const { waiting, approved, rejected } = visitorStatus;

/** The host is who lives in the unit: its tenant, else its owner. */
function hostOf(db: Database, { unit_id }: VisitorRow): Membership | undefined {
  if (!unit_id) return undefined;
  const { user_id, rent_user_id } = occupantsOf(db, { id: unit_id });
  return db.find(Memberships, { id: rent_user_id || user_id });
}

/** The route parameters of the screens that show a visitor. */
const paramsOf = ({ id }: VisitorRow) => ({ data: { id } });

/** Asks the host of a waiting visitor, on all their phones, whether the visitor may come in. */
export function askHost(call: Context, visitor: VisitorRow) {
  const host = hostOf(call.db, visitor);
  if (!host) return;
  notify(call, [host.id], {
    kind: noticeKinds.visitorRequest,
    subject: `${visitor.name} is at the gate`,
    message: `Visitor for ${unitLabel(call.db, visitor.unit_id)}. Shall the guard let them in?`,
    route: 'VisitorView',
    params: paramsOf(visitor),
    push: {
      type: pushTypes.visitorRequest,
      id: visitor.id,
      request_type: 'gatekeeperrequest',
      url: alertAddress(VISITOR_ALERT_URL),
    },
  });
}

const decisions = {
  [approved]: { done: 'let in', order: (name: string) => `Let ${name} in.`, color: '#50B24D' },
  [rejected]: { done: 'turned away', order: (name: string) => `Do not let ${name} in.`, color: '#FF1B43' },
};

/** Stores the decision, unless somebody has already made one. Returns a message that says which decision applies. */
export function decide(call: Context, { id }: VisitorRow, status: Decision, by: Membership): string {
  const { db, now } = call;
  const isFirst = db.run`
    update visitors set status = ${status}, decided_at = ${now},
      decided_by = ${by.id}, decided_by_name = ${`${by.first_name} ${by.last_name}`.trim()}
    where id = ${id} and status = ${waiting}`;
  const visitor = db.get(Visitors, id);
  if (isFirst) {
    withdrawRequest(call, visitor);
    notifyGuards(call, visitor);
  }
  const { done } = decisions[visitor.status as Decision];
  if (isFirst) return `${visitor.name} will be ${done}. The gate has been told.`;
  return `${visitor.name} has already been ${done} by ${visitor.decided_by_name || 'somebody else'}.`;
}

/** Marks the host's notification as read, and drops the push that still waits for browsers that were offline. */
function withdrawRequest({ db, now }: Context, visitor: VisitorRow) {
  const host = hostOf(db, visitor);
  if (!host) return;
  db.run`
    update notifications set is_read = 1, read_at = ${now}
    where membership_id = ${host.id} and is_read = 0 and kind = ${noticeKinds.visitorRequest}
      and data = ${JSON.stringify(paramsOf(visitor))}`;
  if (host.person_id) recall(db, host.person_id, { type: String(pushTypes.visitorRequest), id: String(visitor.id) });
}

function notifyGuards(call: Context, visitor: VisitorRow) {
  const { db } = call;
  const { order, color } = decisions[visitor.status as Decision];
  const guards = db.all<Membership>`
    select id from memberships
    where society_id = ${visitor.society_id} and role = 'visitor' and ${isActive}`.map(({ id }) => id);
  notify(call, guards, {
    kind: noticeKinds.visitorRequest,
    subject: 'Visitor Request',
    message: `${unitLabel(db, visitor.unit_id)}: ${order(visitor.name)}`,
    route: 'VisitorInOut',
    params: paramsOf(visitor),
    push: { type: pushTypes.visitorDecision, id: visitor.id, status: visitor.status, bgcolor: color },
  });
}

/** The visitor with the posted id. Refuses everybody but their host. */
function visitorOfHost({ body, db, person }: Pick<PersonCall<{ id: unknown }>, 'body' | 'db' | 'person'>) {
  const visitor = db.find(Visitors, { id: id(body.id) });
  const host = visitor && hostOf(db, visitor);
  if (host?.person_id !== person.id) throw new Refusal('This visitor has not come to you.');
  return { visitor: visitor!, host };
}

answerPerson(VISITOR_FIREBASE_STATUS_UPDATE_URL, {}, call => {
  const { visitor, host } = visitorOfHost(call);
  const status = choice(call.body.status, [approved, rejected], 'Your decision');
  return { message: decide(call, visitor, status, host) };
});

answerPerson(VISITOR_ALERT_URL, {}, call => {
  const { visitor, host } = visitorOfHost(call);
  if (visitor.status !== waiting) throw new Refusal('This visitor is no longer waiting.');
  const { id, society_id, name, contact, image, is_verify_unit, created_at } = visitor;
  const flat_number = unitLabel(call.db, visitor.unit_id);
  const apartment_name = call.db.get(Societies, host.society_id).name;
  const action_url = alertAddress(VISITOR_ALERT_ANSWER_URL);
  const title = `${name} is at the gate`;
  return {
    data: {
      id,
      apartment_id: society_id,
      title,
      name,
      contact,
      image,
      flat_number,
      apartment_name,
      is_verify_unit,
      created_at,
      action_url,
    },
  };
});

answerPerson(VISITOR_ALERT_ANSWER_URL, {}, call => {
  const { visitor, host } = visitorOfHost(call);
  const event = choice(call.body.event, ['accept', 'reject', 'seen'], 'Your answer');
  if (event === 'seen') return {};
  return { message: decide(call, visitor, event === 'accept' ? approved : rejected, host) };
});
