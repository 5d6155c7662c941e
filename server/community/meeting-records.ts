import { meetingKind } from '../../protocol/community/announcement-kinds.ts';
import type { Meeting, MeetingReply } from '../../protocol/community/meetings.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { fullName } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import type { Fields, MemberCall, Work } from '../core/requests/answer.ts';
import { choice, id, text } from '../core/requests/read.ts';
import { Memberships, People, Units, type Membership } from '../core/society/records.ts';
import { Announcements, recordMaker, type AnnouncementRow } from './announcement-records.ts';
import { addressedUnitsOf } from './audience.ts';
import { givenBy, mayReply, repliedByOthers } from './unit-replies.ts';

/** The reply of a unit, or of a committee member. */
export const MeetingReplies = table(
  'meeting_replies',
  {
    id: types.id,
    meeting_id: types.of(Announcements, 'cascade'),
    unit_id: types.maybe(Units),
    admin_id: types.maybe(Memberships, 'set null'),
    /** A committee member's login, so that a new place on the committee adds no second reply. */
    person_id: types.maybe(People, 'set null'),
    ...givenBy,
    is_attend: types.oneOf(Object.values(meetingAnswer)),
    reject_reason_id: types.integer,
    note: types.text,
  },
  {
    unique: ['meeting_id, unit_id', 'meeting_id, admin_id'],
    indexes: ['unit_id', 'admin_id', 'person_id', 'resident_id'],
  },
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

/** Whose reply it is: a household's for its unit, or a committee member's. */
export type Replier = { unit_id: number; resident_id: number | null } | { admin_id: number; person_id: number | null };

export const committeeReplier = ({ id, person_id }: Membership): Replier => ({ admin_id: id, person_id });

export function replyOf(db: ReadOnlyDatabase, { id: meeting_id }: AnnouncementRow, replier: Replier) {
  if ('unit_id' in replier) return db.find(MeetingReplies, { meeting_id, unit_id: replier.unit_id });
  const { admin_id, person_id } = replier;
  return (
    db.find(MeetingReplies, { meeting_id, admin_id }) ??
    (person_id ? db.find(MeetingReplies, { meeting_id, person_id }) : undefined)
  );
}

/** Whom a member is asked for: a resident for each of their addressed units, a committee member for themselves. */
const invitedAs = ({ db, member }: Pick<MemberCall, 'db' | 'member'>, meeting: AnnouncementRow): Replier[] =>
  member.role === 'admin'
    ? [committeeReplier(member)]
    : addressedUnitsOf(db, meeting, member).map(unit_id => ({ unit_id, resident_id: member.id }));

/** Those of them whose reply is the member's to give. */
export const repliersOf = (call: Pick<MemberCall, 'db' | 'member'>, meeting: AnnouncementRow) =>
  invitedAs(call, meeting).filter(
    replier =>
      !('unit_id' in replier) ||
      mayReply(call, meeting, meetingKind.residentMay, replier.unit_id, replyOf(call.db, meeting, replier)),
  );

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
  if (!repliers.length) throw new Refusal(repliedByOthers);
  const is_attend = choice(posted.status_id, Object.values(meetingAnswer), 'Will you attend');
  const hasReason = is_attend === meetingAnswer.no && id(posted.reject_reason_id);
  const reject_reason_id = hasReason ? choice(posted.reject_reason_id, meeting_reject, 'Reason For') : 0;
  const note = text(posted.note, 'Note', 500);
  const reply = { is_attend, reject_reason_id, name: fullName(author), note, is_outdated: 0 };
  for (const replier of repliers) {
    const before = replyOf(db, meeting, replier);
    if (before) db.update(MeetingReplies, before.id, { ...replier, ...reply });
    else db.insert(MeetingReplies, { meeting_id: meeting.id, ...replier, ...reply });
  }
  return { message: 'Reply saved.' };
}

/** A meeting as the app gets it, with the caller's own reply, or what others have replied for their unit. */
export function meetingRecord(call: MemberCall, meeting: AnnouncementRow): Meeting {
  const { db, member } = call;
  const [replier] = repliersOf(call, meeting);
  const reply = replyOf(db, meeting, replier ?? invitedAs(call, meeting)[0]);
  const own = member.role === 'admin' || reply?.resident_id === member.id ? reply : undefined;
  return {
    ...recordMaker(call)(meeting),
    is_attend: own?.is_attend ?? 0,
    reject_reason_id: own?.reject_reason_id ?? 0,
    reason_name: reasonName(own?.reject_reason_id),
    meeting_note: own?.note ?? '',
    ...(reply && !own && { unit_replied: reply.is_attend, may_reply: replier ? 1 : 0 }),
  };
}
