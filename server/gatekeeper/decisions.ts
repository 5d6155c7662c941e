import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
  VISITOR_STATUS_UPDATE_URL,
  visitorStatus,
} from '../../protocol/security/visitors.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { alertAddress } from '../core/messages/push.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerPerson, type PersonCall } from '../core/requests/answer.ts';
import { choice, id, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { unitLabel } from '../core/society/layout.ts';
import { Memberships, Societies } from '../core/society/records.ts';
import { decide } from './hosts.ts';
import { optionOf, reasons } from './visitor-options.ts';
import { Visitors } from './visitor-records.ts';

const { waiting, approved, rejected } = visitorStatus;
const decisionOf = (posted: unknown) => choice(posted, [approved, rejected], 'Your decision');

/** The visitor with the posted id. Refuses everybody but their host. */
function visitorOfHost({ body, db, person }: Pick<PersonCall<{ id: unknown }>, 'body' | 'db' | 'person'>) {
  const visitor = db.find(Visitors, { id: id(body.id) });
  const host = visitor && db.find(Memberships, { id: visitor.host_id, status: memberStatus.active });
  if (!visitor || host?.person_id !== person.id) throw new Refusal('This visitor has not come to you.');
  return { visitor, host };
}

/** Screens show no message of success, so a decision that came too late is refused: nobody may act on it. */
function unlessOverruled({ holds, message }: ReturnType<typeof decide>) {
  if (!holds) throw new Refusal(message);
  return { message };
}

// A host decides whatever their permissions are: the question has reached them, and somebody waits for the answer.
answer('user', VISITOR_STATUS_UPDATE_URL, {}, call => {
  const { visitor, host } = visitorOfHost(call);
  return unlessOverruled(decide(call, visitor, decisionOf(call.body.status), host));
});

answer('visitor', VISITOR_STATUS_UPDATE_URL, {}, call => {
  const { body, member } = call;
  const grounds = {
    reason_id: optionOf(reasons, body.reason_id, 'Reason'),
    verification_note: text(body.notes, 'Note', 500),
  };
  return unlessOverruled(decide(call, own(call, Visitors, body.id), decisionOf(body.status), member, grounds));
});

answerPerson(VISITOR_FIREBASE_STATUS_UPDATE_URL, {}, call => {
  const { visitor, host } = visitorOfHost(call);
  return { message: decide(call, visitor, decisionOf(call.body.status), host).message };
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
  return { message: decide(call, visitor, event === 'accept' ? approved : rejected, host).message };
});
