import {
  EVENT_ATTEND_SAVE_URL,
  EVENT_DELETE_URL,
  EVENT_DETAILS_URL,
  EVENT_LIST_URL,
  EVENT_REMINDER_URL,
  EVENT_SAVE_URL,
  type EventAttendance,
  type PostedAttendance,
  type SocietyEvent,
} from '../../protocol/community/events.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { unitStatus } from '../../protocol/units.ts';
import { fullName } from '../../protocol/values.ts';
import { sql, when } from '../core/database/sql.ts';
import { deleteNotifications, markRead } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { dateTime, integer, required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, versionOf, withVersion } from '../core/requests/versions.ts';
import { byUnit } from '../core/society/layout.ts';
import type { Membership } from '../core/society/records.ts';
import { unitOf } from '../society/residents.ts';
import { residentsOf, speakerOf } from './audience.ts';
import { addEvent, cancelEvent, EventAnswers, Events, invite, inviteAnew, type AnswerRow } from './event-records.ts';
import { mayReply, repliedByOthers } from './unit-replies.ts';
import { legends, reminded, statusGridOf, withinReach } from './unit-status.ts';

const asAdmin = { permission: adminMay.seeEventsAndLedgerEntries };
const asResident = { permission: residentMay.seeEvents };

/** The condition on `event_answers` for a committee member with a wing limit. */
const inOwnWing = ({ permission_wing_id }: Membership) =>
  when(permission_wing_id, sql`and unit_id in (select id from units where wing_id = ${permission_wing_id})`);

/** Residents answer for an event until its day has ended. */
const isOver = ({ today }: Pick<MemberCall, 'today'>, { date }: Pick<SocietyEvent, 'date'>) => date < today;

function checkComing(call: MemberCall, event: Pick<SocietyEvent, 'date'>) {
  if (isOver(call, event)) throw new Refusal('This event is over.');
}

/** Coming events first, the next one on top; then the past ones, the latest on top. */
function listWith(call: MemberCall, column = sql``) {
  const { db, society, today } = call;
  const found = db.all<SocietyEvent>`
    select id, name, description as "desc", date ${column} from events
    where society_id = ${society.id} order by date < ${today}, iif(date < ${today}, '', date), date desc`;
  const data = found.map(event => (isOver(call, event) ? { ...event, may_reply: 0 } : event));
  return { total: data.length, data };
}

answer('admin', EVENT_LIST_URL, asAdmin, call => {
  const total_count = sql`, (
    select coalesce(sum(person_count), 0) from event_answers
    where event_id = events.id ${inOwnWing(call.member)}) as total_count`;
  const { total, data } = listWith(call, total_count);
  const versioned = data.map(event => ({
    ...event,
    version: versionOf({ ...event, description: event.desc }, ['name', 'description', 'date']),
  }));
  return { total, data: versioned, message: 'No events yet. Add the first one.' };
});

answer('user', EVENT_LIST_URL, asResident, call => {
  markRead(call, noticeKinds.event);
  const { total, data } = listWith(call);
  const answers = new Map(
    call.db.findAll(EventAnswers, { unit_id: call.member.unit_id! }).map(given => [given.event_id, given]),
  );
  const withAnswers = data.map(event => ({ ...shownAnswer(call, answers.get(event.id)), ...event }));
  return { total, data: withAnswers, message: 'No events have been announced yet.' };
});

const mayAnswer = (call: MemberCall, unit_id: number, before?: AnswerRow) =>
  mayReply(call, { society_id: call.society.id }, residentMay.seeEvents, unit_id, before);

const answerFields = ['person_count', 'notes'] as const;
const seesAnswer = ({ member }: MemberCall, { resident_id }: AnswerRow) =>
  member.role === 'admin' || resident_id === member.id;

/** What a resident sees of their unit's answer: their own, or whether somebody comes. */
function shownAnswer(call: MemberCall, given?: AnswerRow): Partial<SocietyEvent> {
  if (!given) return {};
  const { unit_id, person_count, notes } = given;
  if (seesAnswer(call, given)) return { person_count, notes, version: versionOf(given, answerFields) };
  const unit_replied = person_count > 0 ? meetingAnswer.yes : meetingAnswer.no;
  return { unit_replied, may_reply: mayAnswer(call, unit_id, given) ? 1 : 0 };
}

answer('admin', EVENT_SAVE_URL, { permission: [adminMay.addEvent, adminMay.editEvent] }, call => {
  const { db, body, today } = call;
  const before = edited(call, Events, [adminMay.addEvent, adminMay.editEvent]);
  const draft = {
    name: required(body.name, 'Name'),
    date: dateTime(required(body.date, 'Event Date'), 'Event Date'),
    description: text(body.desc, 'Description'),
  };
  const changes = before ? edits(call, before, draft) : draft;
  if (changes.date && changes.date < today && changes.date !== before?.date)
    throw new Refusal('Event Date must not be in the past.');
  if (!before) {
    addEvent(call, draft);
    return { message: 'Event added.' };
  }
  db.update(Events, before.id, changes);
  inviteAnew(call, before, { ...before, ...changes });
  return { message: 'Event saved.' };
});

/** The answers go with their event, so none may be beyond the wing limit of whoever deletes it. */
function mayDelete({ db, member: { permission_wing_id: limit } }: MemberCall, { id }: { id: number }) {
  const answeredElsewhere =
    limit &&
    db.one`select 1 from event_answers join units on units.id = unit_id where event_id = ${id} and wing_id != ${limit}`;
  return !answeredElsewhere;
}

answer('admin', EVENT_DELETE_URL, { permission: adminMay.deleteEvent }, call => {
  const { db, body } = call;
  const event = own(call, Events, body.id);
  if (!mayDelete(call, event)) throw new Refusal('You are not allowed to do this: other wings have answered too.');
  deleteNotifications(db, noticeKinds.event, event.id);
  cancelEvent(call, event);
  db.delete(Events, event.id);
  return { message: 'Event deleted.' };
});

answer('admin', EVENT_DETAILS_URL, asAdmin, call => {
  const { db, member, body } = call;
  const event = own(call, Events, body.id);
  const answers = db.all<EventAttendance & { unit_id: number }>`
    select id, unit_id, person_count, notes, name from event_answers where event_id = ${event.id} ${inOwnWing(member)}`;
  const grid = statusGridOf(call, event, noticeKinds.event);
  return {
    data: {
      ...grid,
      legend: legends.event,
      may_delete: Number(mayDelete(call, event)),
      event_users: byUnit(answers.map(given => withVersion(given, answerFields))),
    },
  };
});

/** The household whose answer it is now. */
function householdFor(call: MemberCall, unit_id: number, before?: AnswerRow) {
  const { db, society, member } = call;
  if (member.role === 'user') {
    if (!mayAnswer(call, unit_id, before)) throw new Refusal(repliedByOthers);
    return member.id;
  }
  const household = speakerOf(db, { society_id: society.id }, unit_id, residentMay.seeEvents)?.id ?? null;
  // The committee's form starts with the stored notes. What it corrects for others must not become this household's.
  return before && before.resident_id !== household ? null : household;
}

function saveAnswer(call: MemberCall<PostedAttendance & { id?: number }>, unit_id: number) {
  const { db, member, body } = call;
  const event = own(call, Events, body.id);
  // Afterwards the committee still records who came. Residents could lower a number by which they pay.
  if (member.role === 'user') checkComing(call, event);
  const whose = { event_id: event.id, unit_id };
  const before = db.find(EventAnswers, whose);
  const resident_id = householdFor(call, unit_id, before);
  // A blank count must not be read as 0, which means "not going".
  const label = 'The number of persons';
  const person_count = integer(required(body.person_count, label), label, 0, 99);
  const attendance = { person_count, notes: text(body.notes, 'Notes', 500) };
  const changes = before && seesAnswer(call, before) ? edits(call, before, attendance) : attendance;
  const author = { resident_id, name: fullName(member) };
  if (!before) db.insert(EventAnswers, { ...whose, ...attendance, ...author });
  else if (before.is_outdated || Object.keys(changes).length)
    db.update(EventAnswers, before.id, { ...changes, ...author, is_outdated: 0 });
  return { message: 'Answer saved.' };
}

/** An owner of several units answers for the one that they are registered on, so that nobody is counted twice. */
answer('user', EVENT_SAVE_URL, asResident, call => saveAnswer(call, unitOf(call, call.member.unit_id).id));

answer('admin', EVENT_ATTEND_SAVE_URL, { permission: adminMay.recordAttendance }, call => {
  const unit = unitOf(call, call.body.unit_id);
  if (unit.status === unitStatus.closed || unit.status === unitStatus.noUnit) throw new Refusal('This unit is closed.');
  return saveAnswer(call, unit.id);
});

answer('admin', EVENT_REMINDER_URL, asAdmin, call => {
  const { db, member, body } = call;
  const event = own(call, Events, body.id);
  checkComing(call, event);
  const answered = db.all<{ id: number }>`
    select memberships.id from event_answers join memberships using (unit_id)
    where event_id = ${event.id} and not is_outdated`;
  const done = new Set(answered.map(resident => resident.id));
  const pending = residentsOf(db, withinReach(member, event), residentMay.seeEvents).filter(each => !done.has(each));
  invite(call, event, pending, 'Reminder');
  return reminded(call, pending);
});
