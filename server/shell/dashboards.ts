import { DASHBOARD_URL, INTERACTION_DASHBOARD_URL, MYBUILDING_DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { VISITOR_DASHBOARD_URL } from '../../protocol/security/visitors.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import { unreadCount, unreadOf } from '../core/notify.ts';

answer('admin', DASHBOARD_URL, {}, ({ db, member, society: { name, code } }) => ({
  data: { apartment: { name, code }, unread_count: unreadCount(db, member.id) },
}));

answer('user', DASHBOARD_URL, {}, ({ db, member }) => ({
  data: { notification: unreadOf(db, member.id), unread_count: unreadCount(db, member.id) },
}));

const menu = ({ db, member }: MemberCall) => ({ notification: unreadOf(db, member.id) });
answer('user', INTERACTION_DASHBOARD_URL, {}, menu);
answer('user', MYBUILDING_DASHBOARD_URL, {}, menu);
answer(['admin', 'user'], VISITOR_DASHBOARD_URL, {}, menu);
