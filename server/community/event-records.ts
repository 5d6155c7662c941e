import { noticeKinds } from '../../protocol/community/notifications.ts';
import { format_date_time } from '../../protocol/dates.ts';
import { residentMay } from '../../protocol/permissions.ts';
import type { MemberCall, Work } from '../core/requests/answer.ts';
import { notify } from '../core/messages/notify.ts';
import { Societies, Units } from '../core/society/records.ts';
import { table, types, type Row } from '../core/database/schema.ts';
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

const invitationTo = ({ date }: EventRow) => `${format_date_time(date)}. Are you going?`;

export const invite = (work: Work, event: EventRow, members: number[], prefix: string) =>
  notify(work, members, {
    kind: noticeKinds.event,
    record_id: event.id,
    subject: `${prefix}: ${event.name}`,
    message: invitationTo(event),
    route: 'EventList',
  });

/** Stores a new event and invites the residents. */
export function addEvent(call: Work & Pick<MemberCall, 'society'>, draft: Omit<EventRow, 'id' | 'society_id'>) {
  const { db, society } = call;
  const event = db.get(Events, db.insert(Events, { ...draft, society_id: society.id }));
  const residents = residentsOf(db, event, residentMay.seeEvents);
  invite(call, event, residents, 'Event');
  sendAutomaticSms(call, 'event', residents, `${event.name}, ${invitationTo(event)}`);
  return event;
}
