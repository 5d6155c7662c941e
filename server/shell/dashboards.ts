import { noticeKinds } from '../../protocol/community/notifications.ts';
import { residentMay } from '../../protocol/permissions.ts';
import { VISITOR_DASHBOARD_URL } from '../../protocol/security/visitors.ts';
import { DASHBOARD_URL, INTERACTION_DASHBOARD_URL, MYBUILDING_DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import type { Database } from '../core/database/database.ts';
import { unreadCount, unreadOf } from '../core/messages/notify.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { isDenied } from '../core/requests/rights.ts';
import type { Membership } from '../core/society/records.ts';

answer('admin', DASHBOARD_URL, {}, ({ db, member, society: { name, code } }) => ({
  data: { apartment: { name, code }, unread_count: unreadCount(db, member.id) },
}));

/** The permissions of the menu entries whose counts a dashboard tile adds up. */
const entryPermissions: Record<number, number> = {
  [noticeKinds.announcement]: residentMay.seeAnnouncements,
  [noticeKinds.meeting]: residentMay.seeMeetings,
  [noticeKinds.event]: residentMay.seeEvents,
  [noticeKinds.poll]: residentMay.seePolls,
  [noticeKinds.proposal]: residentMay.seeProposals,
  [noticeKinds.suggestion]: residentMay.seeSuggestions,
  [noticeKinds.task]: residentMay.seeTasks,
  [noticeKinds.document]: residentMay.seeDocuments,
};

/** An entry that has been hidden since could not clear its count, so that is left to the bell. */
const badgesOf = (db: Database, member: Membership) =>
  unreadOf(db, member.id).filter(({ id }) => !isDenied(db, member, entryPermissions[id]));

answer('user', DASHBOARD_URL, {}, ({ db, member }) => ({
  data: { notification: badgesOf(db, member), unread_count: unreadCount(db, member.id) },
}));

const menu = ({ db, member }: MemberCall) => ({ notification: unreadOf(db, member.id) });
answer('user', INTERACTION_DASHBOARD_URL, {}, menu);
answer('user', MYBUILDING_DASHBOARD_URL, {}, menu);
answer(['admin', 'user'], VISITOR_DASHBOARD_URL, {}, menu);
