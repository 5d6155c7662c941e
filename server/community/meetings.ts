import { meetingKind } from '../../protocol/community/announcement-kinds.ts';
import {
  MEETING_DETAILS_URL,
  MEETING_RESULT_PDF_DOWNLOAD_URL,
  MEETING_RESULT_SAVE_URL,
  MEETING_STATUS_UPDATE_URL,
} from '../../protocol/community/meetings.ts';
import { format_date } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import type { Row } from '../core/database/schema.ts';
import { sql, when } from '../core/database/sql.ts';
import { pdf, tableOf, type Page } from '../core/documents/documents.ts';
import { deleteNotifications, silently } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { flag, required } from '../core/requests/read.ts';
import { checkRight, isDenied } from '../core/requests/rights.ts';
import { merged } from '../core/requests/versions.ts';
import {
  announcementOf,
  Announcements,
  markSeen,
  notifyAbout,
  recipientsOf,
  recordMaker,
  type AnnouncementRow,
} from './announcement-records.ts';
import { checkManages } from './audience.ts';
import {
  meeting_reject,
  meetingRecord,
  reasonName,
  repliersOf,
  saveReply,
  type MeetingReplies,
} from './meeting-records.ts';

/** A meeting's page: one's own reply, the result and its PDF. */

const { may, residentMay } = meetingKind;

function details(call: MemberCall<{ id: number }>) {
  const meeting = announcementOf(call, meetingKind, call.body.id);
  markSeen(call, meeting);
  return { data: meetingRecord(call, meeting), meeting_reject };
}
answer('admin', MEETING_DETAILS_URL, { permission: may.see }, details);
answer('user', MEETING_DETAILS_URL, { permission: residentMay }, details);

answer('user', MEETING_STATUS_UPDATE_URL, { permission: residentMay }, call => {
  const meeting = announcementOf(call, meetingKind, call.body.id);
  const saved = saveReply(call, meeting, repliersOf(call, meeting), call.member, call.body);
  return { ...saved, data: meetingRecord(call, meeting) };
});

answer('admin', MEETING_RESULT_SAVE_URL, { permission: may.see }, call => {
  const { db, member, body } = call;
  const meeting = announcementOf(call, meetingKind, body.id);
  if (flag(body.approval_flag)) return saveReply(call, meeting, repliersOf(call, meeting), member, body);
  if (!flag(body.result_modal_flag)) throw new Refusal('There is nothing to save.');
  checkRight(call, adminMay.writeMeetingResult);
  checkManages(member, meeting);
  const { result_note } = merged(call, meeting, { result_note: required(body.result_text, 'Note', 10_000) });
  db.update(Announcements, meeting.id, { result_note, is_closed: 1 });
  const members = recipientsOf(db, meeting, member);
  if (!meeting.is_closed) {
    notifyAbout(call, meeting, members, 'Result: ', result_note);
    return { message: 'Result saved. The meeting is closed.' };
  }
  if (result_note !== meeting.result_note) {
    deleteNotifications(db, meetingKind.notice, meeting.id);
    notifyAbout(silently(call), meeting, members, 'Result: ', result_note);
  }
  return { message: 'Result saved.' };
});

answerDownload('admin', MEETING_RESULT_PDF_DOWNLOAD_URL, { permission: may.see }, call => {
  const { db, society, member, body } = call;
  const meeting = announcementOf(call, meetingKind, body.id);
  if (!meeting.is_closed) throw new Refusal('This meeting has no result yet.');
  const { name, description, meeting_datetime, created_name, result_note } = meeting;
  const { wing_name, unit_status_name } = recordMaker(call)(meeting);
  const page: Page = {
    society,
    title: 'Meeting Result',
    facts: {
      Meeting: name,
      When: { date: meeting_datetime },
      'Created By': created_name,
      Wing: wing_name,
      Type: unit_status_name,
    },
    body: [
      ...(description ? [{ title: 'Agenda', text: description }] : []),
      { title: 'Result', text: result_note },
      ...(isDenied(db, member, adminMay.seeParticipants) ? [] : replyTables(call, meeting)),
    ],
  };
  return { name: `Meeting_${format_date(meeting_datetime)}.pdf`, bytes: pdf(page) };
});

/** The committee's replies, then those of the units in the caller's wings. Nothing where nobody has replied. */
function replyTables({ db, member: { permission_wing_id } }: MemberCall, meeting: AnnouncementRow) {
  const replies = db.all<Row<typeof MeetingReplies> & { unit: string | null }>`
    select meeting_replies.*, wings.name || ' ' || number as unit
    from meeting_replies left join units on units.id = unit_id left join wings on wings.id = wing_id
    where meeting_id = ${meeting.id}
      ${when(permission_wing_id, sql`and (unit_id is null or wing_id = ${permission_wing_id})`)}
    order by wing_id, floor, position, meeting_replies.name`;
  const attending = replies.filter(({ is_attend }) => is_attend === meetingAnswer.yes).length;
  const table = tableOf(replies, {
    Unit: ({ unit }) => unit ?? 'Committee',
    'Replied By': ({ name }) => name,
    Attending: ({ is_attend }) => (is_attend === meetingAnswer.yes ? 'Yes' : 'No'),
    Reason: ({ reject_reason_id }) => reasonName(reject_reason_id),
    Note: ({ note }) => note,
  });
  return replies.length ? [{ ...table, title: `Replies: ${attending} yes, ${replies.length - attending} no` }] : [];
}
