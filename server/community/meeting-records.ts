import type { Meeting, MeetingReply } from '../../protocol/community/meetings.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { fullName } from '../../protocol/values.ts';
import type { Fields, MemberCall, Work } from '../core/requests/answer.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { choice, id, text } from '../core/requests/read.ts';
import { Memberships, People, Units, type Membership } from '../core/society/records.ts';
import { Refusal } from '../core/refusal.ts';
import { table, types } from '../core/database/schema.ts';
import { Announcements, recordMaker, type AnnouncementRow } from './announcement-records.ts';
import { addressedUnitsOf } from './audience.ts';

/** The last reply of a unit, or of a committee member. `name` is who gave it, or the committee member whose it is. */
export const MeetingReplies = table(
  'meeting_replies',
  {
    id: types.id,
    meeting_id: types.of(Announcements, 'cascade'),
    unit_id: types.maybe(Units),
    admin_id: types.maybe(Memberships, 'set null'),
    /** A committee member's login, so that a new place on the committee adds no second reply. */
    person_id: types.maybe(People, 'set null'),
    name: types.text,
    is_attend: types.oneOf(Object.values(meetingAnswer)),
    reject_reason_id: types.integer,
    note: types.text,
  },
  { unique: ['meeting_id, unit_id', 'meeting_id, admin_id'], indexes: ['unit_id', 'admin_id', 'person_id'] },
);

/** The ids are stored. */
export const meeting_reject = [
  { id: 1, name: 'Out of town' },
  { id: 2, name: 'At work' },
  { id: 3, name: 'Not well' },
  { id: 4, name: 'Family function' },
  { id: 5, name: 'Other' },
];

export const reasonName = (reason_id?: number) => meeting_reject.find(({ id }) => id === reason_id)?.name ?? '';

export type Replier = { unit_id: number } | { admin_id: number; person_id: number | null };

export const committeeReplier = ({ id, person_id }: Membership): Replier => ({ admin_id: id, person_id });

export function replyOf(db: ReadOnlyDatabase, { id: meeting_id }: AnnouncementRow, replier: Replier) {
  if ('unit_id' in replier) return db.find(MeetingReplies, { meeting_id, ...replier });
  const { admin_id, person_id } = replier;
  return (
    db.find(MeetingReplies, { meeting_id, admin_id }) ??
    (person_id ? db.find(MeetingReplies, { meeting_id, person_id }) : undefined)
  );
}

/** Whom a member replies for: a resident for each of their addressed units, a committee member for themselves. */
export const repliersOf = ({ db, member }: Pick<MemberCall, 'db' | 'member'>, meeting: AnnouncementRow): Replier[] =>
  member.role === 'admin'
    ? [committeeReplier(member)]
    : addressedUnitsOf(db, meeting, member).map(unit_id => ({ unit_id }));

export function checkOpen(meeting: AnnouncementRow) {
  if (meeting.is_closed) throw new Refusal('This meeting is closed.');
}

/** Validates a posted reply and stores it in place of any earlier one. */
export function saveReply(
  { db }: Pick<Work, 'db'>,
  meeting: AnnouncementRow,
  repliers: Replier[],
  author: Membership,
  posted: Fields<MeetingReply>,
) {
  checkOpen(meeting);
  const is_attend = choice(posted.status_id, Object.values(meetingAnswer), 'Will you attend');
  const hasReason = is_attend === meetingAnswer.no && id(posted.reject_reason_id);
  const reject_reason_id = hasReason ? choice(posted.reject_reason_id, meeting_reject, 'Reason For') : 0;
  const reply = { is_attend, reject_reason_id, name: fullName(author), note: text(posted.note, 'Note', 500) };
  for (const replier of repliers) {
    const before = replyOf(db, meeting, replier);
    if (before) db.update(MeetingReplies, before.id, { ...replier, ...reply });
    else db.insert(MeetingReplies, { meeting_id: meeting.id, ...replier, ...reply });
  }
  return { message: 'Reply saved.' };
}

/** A meeting as the app gets it, with the caller's own reply. */
export function meetingRecord(call: MemberCall, meeting: AnnouncementRow): Meeting {
  const reply = replyOf(call.db, meeting, repliersOf(call, meeting)[0]);
  return {
    ...recordMaker(call.db, meeting.society_id)(meeting),
    is_attend: reply?.is_attend ?? 0,
    reject_reason_id: reply?.reject_reason_id ?? 0,
    reason_name: reasonName(reply?.reject_reason_id),
    meeting_note: reply?.note ?? '',
  };
}
