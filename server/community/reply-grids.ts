import { announcementKind, meetingKind } from '../../protocol/community/announcement-kinds.ts';
import {
  ANNOUNCEMENT_REMINDER_URL,
  ANNOUNCEMENT_VIEW_STATISTICS_URL,
  type GridQuery,
} from '../../protocol/community/announcements.ts';
import {
  MEETING_ATTEND_LIST_URL,
  MEETING_ATTEND_UNIT_DETAILS_URL,
  MEETING_REMINDER_URL,
  MEETING_STATUS_UPDATE_URL,
  replyFor,
} from '../../protocol/community/meetings.ts';
import { committeeTab } from '../../protocol/community/unit-status.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { sql, when } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, text } from '../core/requests/read.ts';
import { checkWing, committeeOf, own, reaches } from '../core/requests/rights.ts';
import { byUnit, unitLabel } from '../core/society/layout.ts';
import type { Membership } from '../core/society/records.ts';
import { memberOf, unitOf } from '../society/residents.ts';
import { announcementOf, Announcements, kindOf, notifyAbout, type AnnouncementRow } from './announcement-records.ts';
import { idsOf, residentsOf, speakerOf } from './audience.ts';
import {
  checkOpen,
  committeeReplier,
  meeting_reject,
  MeetingReplies,
  reasonName,
  replyOf,
  saveReply,
  type Replier,
} from './meeting-records.ts';
import { legends, participant, reminded, statusGridOf, withinReach } from './unit-status.ts';

/** Who has seen an announcement or replied to a meeting, unit by unit; replies on somebody's behalf; reminders. */

/** A committee member with a wing limit is invited to the meetings of other wings, but has no part in running them. */
function checkReaches(member: Membership, item: AnnouncementRow) {
  const addressed = idsOf(item.wing_ids);
  if (!addressed.includes(member.permission_wing_id)) checkWing(member, addressed[0]);
}

function gridOf(call: MemberCall<GridQuery>, item: AnnouncementRow) {
  checkReaches(call.member, item);
  return { ...statusGridOf(call, item, kindOf(item).notice), wing_id: text(call.body.wing_id, 'Wing', 20) };
}

answer('admin', ANNOUNCEMENT_VIEW_STATISTICS_URL, { permission: adminMay.seeAnnouncements }, call => ({
  data: { ...gridOf(call, announcementOf(call, announcementKind, call.body.id)), legend: legends.announcement },
}));

answer('admin', MEETING_ATTEND_LIST_URL, { permission: adminMay.seeParticipants }, call => {
  const { db, society, body } = call;
  const { permission_wing_id } = call.member;
  const meeting = announcementOf(call, meetingKind, body.id);
  const grid = gridOf(call, meeting);
  const replies = db.all<{ unit_id: number; is_attend: number }>`
    select unit_id, is_attend from meeting_replies join units on units.id = unit_id
    where meeting_id = ${meeting.id} ${when(permission_wing_id, sql`and wing_id = ${permission_wing_id}`)}`;
  const admin_lists = committeeOf(db, society.id).map(admin => {
    const { is_attend, note } = replyOf(db, meeting, committeeReplier(admin)) ?? {};
    const may_change = Number(reaches(call.member, [admin.permission_wing_id]));
    return { id: admin.id, ...participant(admin), is_attend, note, may_change };
  });
  const wings = [...grid.wings, committeeTab];
  return { data: { ...grid, wings, legend: legends.meeting, attend_lists: byUnit(replies), admin_lists } };
});

type Subject = { replier: Replier; flat_number: string; person?: Membership };

/** The committee member or the unit that a request names, with the person who speaks for it. */
function subjectOf(call: MemberCall, item: AnnouncementRow, type: unknown, posted: unknown): Subject {
  const { db } = call;
  checkReaches(call.member, item);
  if (choice(type, Object.values(replyFor), 'Type') === replyFor.committee) {
    const person = memberOf(call, 'admin', posted);
    return { replier: committeeReplier(person), flat_number: committeeTab.name, person };
  }
  const unit = unitOf(call, posted);
  if (!idsOf(item.wing_ids).includes(unit.wing_id)) throw new Refusal("This unit's wing was not addressed.");
  const person = speakerOf(db, item, unit.id, kindOf(item).residentMay);
  const replier = { unit_id: unit.id, resident_id: person?.id ?? null };
  return { replier, flat_number: unitLabel(db, unit.id), person };
}

answer('admin', MEETING_ATTEND_UNIT_DETAILS_URL, { permission: adminMay.recordReply }, call => {
  const { db, body } = call;
  const item = announcementOf(call, kindOf(own(call, Announcements, body.announcement_id)), body.announcement_id);
  const { replier, flat_number, person } = subjectOf(call, item, body.type, body.id);
  const reply = replyOf(db, item, replier);
  const attend_unit_data = reply && {
    is_attend: reply.is_attend,
    reject_name: reasonName(reply.reject_reason_id),
    note: reply.note,
    name: reply.name,
  };
  return { data: { member_details: { flat_number, ...participant(person) }, attend_unit_data, meeting_reject } };
});

answer('admin', MEETING_STATUS_UPDATE_URL, { permission: adminMay.recordReply }, call => {
  const { member, body } = call;
  const meeting = announcementOf(call, meetingKind, body.id);
  const { replier, person } = subjectOf(call, meeting, body.type, body.unit_id);
  const admin = person?.role === 'admin' ? person : undefined;
  if (admin) checkWing(member, admin.permission_wing_id);
  return saveReply(call, meeting, [replier], admin ?? member, body);
});

function remind(call: MemberCall, item: AnnouncementRow, answered: number[] = [], committee: number[] = []) {
  checkReaches(call.member, item);
  checkOpen(item);
  const residents = residentsOf(call.db, withinReach(call.member, item), kindOf(item).residentMay, answered);
  const members = [...residents, ...committee];
  notifyAbout(call, item, members, 'Reminder: ');
  return reminded(call, members);
}

answer('admin', ANNOUNCEMENT_REMINDER_URL, { permission: adminMay.seeAnnouncements }, call =>
  remind(call, announcementOf(call, announcementKind, call.body.id)),
);

answer('admin', MEETING_REMINDER_URL, { permission: adminMay.seeParticipants }, call => {
  const { db, society, member, body } = call;
  const meeting = announcementOf(call, meetingKind, body.id);
  const replies = db.findAll(MeetingReplies, { meeting_id: meeting.id, is_outdated: 0 });
  const committee = (member.permission_wing_id ? [] : committeeOf(db, society.id, adminMay.seeMeetings))
    .filter(admin => admin.id !== member.id && (replyOf(db, meeting, committeeReplier(admin))?.is_outdated ?? 1))
    .map(({ id }) => id);
  const units = replies.flatMap(({ unit_id }) => unit_id ?? []);
  return remind(call, meeting, units, committee);
});
