import { noticeKinds } from '../../protocol/community/notifications.ts';
import { format_date_time } from '../../protocol/dates.ts';
import { residentMay } from '../../protocol/permissions.ts';
import { shorten } from '../../protocol/values.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { deleteNotifications, notify } from '../core/messages/notify.ts';
import type { MemberCall, Work } from '../core/requests/answer.ts';
import { Societies, Units } from '../core/society/records.ts';
import { residentsOf } from './audience.ts';
import { sendAutomaticSms } from './sms-records.ts';
import { givenBy } from './unit-replies.ts';

/** An event is for every unit of its society. */
export const Events = table(
  'events',
  { id: types.id, society_id: types.of(Societies), name: types.text, description: types.text, date: types.text },
  { indexes: ['society_id'] },
);
type EventRow = Row<typeof Events>;

/** The answer of a unit. */
export const EventAnswers = table(
  'event_answers',
  {
    id: types.id,
    event_id: types.of(Events, 'cascade'),
    unit_id: types.of(Units),
    person_count: types.integer,
    notes: types.text,
    ...givenBy,
  },
  { unique: ['event_id, unit_id'], indexes: ['unit_id', 'resident_id'] },
);
export type AnswerRow = Row<typeof EventAnswers>;

const invitationTo = ({ date, description }: EventRow) =>
  shorten(`${format_date_time(date)}. Are you going? ${description}`.trim(), 200);

export const invite = (work: Work, event: EventRow, members: number[], prefix: string) =>
  notify(work, members, {
    kind: noticeKinds.event,
    record_id: event.id,
    subject: `${prefix}: ${event.name}`,
    message: invitationTo(event),
    route: 'EventList',
  });

type Sender = Work & Pick<MemberCall, 'society'>;

const residentsFor = ({ db }: Sender, event: EventRow) => residentsOf(db, event, residentMay.seeEvents);

/** Stores a new event and invites the residents. */
export function addEvent(call: Sender, draft: Omit<EventRow, 'id' | 'society_id'>) {
  const { db, society } = call;
  const event = db.get(Events, db.insert(Events, { ...draft, society_id: society.id }));
  const residents = residentsFor(call, event);
  invite(call, event, residents, 'Event');
  sendAutomaticSms(call, 'event', residents, `${event.name}, ${invitationTo(event)}`);
  return event;
}

/** After an edit: invites the residents anew to what is still to come. */
export function inviteAnew(call: Sender, before: EventRow, event: EventRow) {
  const { db } = call;
  if (event.date < call.today || JSON.stringify(event) === JSON.stringify(before)) return;
  deleteNotifications(db, noticeKinds.event, event.id);
  db.run`update event_answers set is_outdated = 1 where event_id = ${event.id}`;
  const residents = residentsFor(call, event);
  invite(call, event, residents, 'Changed');
  sendAutomaticSms(call, 'event', residents, `Changed: ${event.name}, ${invitationTo(event)}`);
}

/** Tells those who would come to an event that it is deleted. */
export function cancelEvent(call: Sender, event: EventRow) {
  if (event.date < call.now) return;
  const subject = `Cancelled: ${event.name}`;
  const message = format_date_time(event.date);
  const residents = residentsFor(call, event);
  notify(call, residents, { kind: noticeKinds.event, subject, message, route: 'EventList' });
  sendAutomaticSms(call, 'event', residents, `${subject}. ${message}`);
}
