/*
 * Declares sample records for announcements and meetings, and for each endpoint the role, the
 * permission number and a request that fits it. The wing fixtures insert an announcement, an open
 * meeting and a closed one, and the home fixture adds a reply to both meetings. The samples then
 * look up the ids of these records through `get`. Where a call touches more than the caller's own
 * wing or home, the entry names the response fields under `shows` and the tables under `changes`.
 */
import {
  ANNOUNCEMENT_DELETE_URL,
  ANNOUNCEMENT_DETAILS_URL,
  ANNOUNCEMENT_LIST_URL,
  ANNOUNCEMENT_REMINDER_URL,
  ANNOUNCEMENT_SAVE_URL,
  ANNOUNCEMENT_VIEW_STATISTICS_URL,
} from '../../protocol/community/announcements.ts';
import {
  MEETING_ATTEND_LIST_URL,
  MEETING_ATTEND_UNIT_DETAILS_URL,
  MEETING_DELETE_URL,
  MEETING_DETAILS_URL,
  MEETING_LIST_URL,
  MEETING_REMINDER_URL,
  MEETING_RESULT_PDF_DOWNLOAD_URL,
  MEETING_RESULT_SAVE_URL,
  MEETING_SAVE_URL,
  MEETING_STATUS_UPDATE_URL,
} from '../../protocol/community/meetings.ts';
import { Notifications } from '../core/messages/notify.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { Announcements } from './announcement-records.ts';
import { MeetingReplies } from './meeting-records.ts';

/**
 * The row is for its own wing alone and for both addressed member types, 1 for owners and 3 for
 * tenants.
 */
const item = (is_meeting: number, is_closed = 0) =>
  fixture('wing', ({ db, society, wing, tag, today }) =>
    db.insert(Announcements, {
      society_id: society.id,
      is_meeting,
      is_closed,
      name: tag,
      meeting_datetime: `${today} 18:00`,
      wing_ids: `[${wing.id}]`,
      type_ids: '[1,3]',
    }),
  );
const [announcement, meeting, closedMeeting] = [item(0), item(1), item(1, 1)];

fixture('home', ({ db, get, unit, resident, tag }) => {
  for (const meeting_id of [get(meeting), get(closedMeeting)])
    db.insert(MeetingReplies, {
      meeting_id,
      unit_id: unit.id,
      resident_id: resident.id,
      name: tag,
      is_attend: 1,
      note: tag,
    });
});

/**
 * The id is looked up when the sample is asked for, because it differs from one home's scope to
 * the next.
 */
const idOf = (record: typeof meeting) => ({ sample: ({ get }: HomeScope) => ({ id: get(record) }) });
/**
 * A body without an `id` is saved as a new item.
 */
const form = ({ wing, today }: HomeScope) => ({
  name: 'Water',
  meeting_datetime: `${today} 09:00`,
  wing_id: [wing.id],
  types: [1],
});
/**
 * The added `id` turns the same form into an edit, which needs another permission than adding: 81
 * instead of 78 for announcements, 184 for meetings.
 */
const edited = (record: typeof meeting) => ({ sample: (home: HomeScope) => ({ ...form(home), id: home.get(record) }) });

access('admin', ANNOUNCEMENT_LIST_URL, 183);
access('user', ANNOUNCEMENT_LIST_URL, 10);
access('admin', ANNOUNCEMENT_DETAILS_URL, 183, idOf(announcement));
access('user', ANNOUNCEMENT_DETAILS_URL, 10, idOf(announcement));
access('admin', ANNOUNCEMENT_SAVE_URL, 78, { sample: form });
access('admin', ANNOUNCEMENT_SAVE_URL, 81, edited(announcement));
access('admin', ANNOUNCEMENT_DELETE_URL, 79, idOf(announcement));
access('admin', ANNOUNCEMENT_VIEW_STATISTICS_URL, 183, idOf(announcement));
access('admin', ANNOUNCEMENT_REMINDER_URL, 183, idOf(announcement));

// The whole committee is invited to every meeting, and sees each other's replies.
access('admin', MEETING_LIST_URL, 80, { otherWing: { shows: ['data', 'total'] } });
access('user', MEETING_LIST_URL, 180);
access('admin', MEETING_DETAILS_URL, 80, { ...idOf(meeting), otherWing: { shows: ['data', 'meeting_reject'] } });
access('user', MEETING_DETAILS_URL, 180, { ...idOf(meeting), household: { shows: ['unit_replied', 'may_reply'] } });
access('admin', MEETING_SAVE_URL, 78, { sample: form, otherWing: { changes: [Notifications] } });
access('admin', MEETING_SAVE_URL, 184, edited(meeting));
access('admin', MEETING_DELETE_URL, 182, { ...idOf(meeting), otherWing: { changes: [Notifications] } });
// This endpoint takes two kinds of body. With `approval_flag` it needs 80 and changes replies;
// with `result_modal_flag` it needs 185 as well as 80 and changes notifications.
access('admin', MEETING_RESULT_SAVE_URL, 80, {
  sample: ({ get }) => ({ id: get(meeting), approval_flag: true, status_id: 1 }),
  otherWing: { shows: ['message'], changes: [MeetingReplies] },
});
access('admin', MEETING_RESULT_SAVE_URL, 185, {
  sample: ({ get }) => ({ id: get(meeting), result_modal_flag: true, result_text: 'Agreed.' }),
  alsoNeeds: [80],
  otherWing: { changes: [Notifications] },
});
access('admin', MEETING_RESULT_PDF_DOWNLOAD_URL, 80, {
  ...idOf(closedMeeting),
  otherWing: { shows: ['document', 'message'] },
});
access('admin', MEETING_ATTEND_LIST_URL, 186, {
  ...idOf(meeting),
  otherWing: { shows: ['admin_lists'] },
});
access('admin', MEETING_ATTEND_UNIT_DETAILS_URL, 187, {
  // Here `id` is the unit and `announcement_id` the meeting, unlike in the other samples, where
  // `id` is the meeting.
  sample: ({ get, unit }) => ({ announcement_id: get(meeting), id: unit.id, type: 'unit' }),
});
access('admin', MEETING_STATUS_UPDATE_URL, 187, {
  sample: ({ get, unit }) => ({ id: get(meeting), unit_id: unit.id, type: 'unit', status_id: 2 }),
});
access('user', MEETING_STATUS_UPDATE_URL, 180, {
  // A resident names no unit, whereas the committee has to say for which one it answers.
  sample: ({ get }) => ({ id: get(meeting), status_id: 1 }),
  household: { changes: [MeetingReplies] },
});
access('admin', MEETING_REMINDER_URL, 186, idOf(meeting));
