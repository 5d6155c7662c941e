import { roles } from '../../protocol/endpoint.ts';
import {
  NOTIFICATION_LIST_URL,
  NOTIFICATION_NEW_COUNT_URL,
  type NotificationEntry,
} from '../../protocol/notifications.ts';
import { answer } from '../core/answer.ts';
import { unreadCount } from '../core/notify.ts';

/**
 * An entry is new and unread until this list has shown it. For a minute it stays new, so that it is not missed when the
 * answer is lost on its way and the phone asks again.
 */
answer(roles, NOTIFICATION_LIST_URL, {}, ({ db, member, now }) => {
  db.run`
    update notifications set is_read = 1, read_at = ${now} where membership_id = ${member.id} and is_read = 0`;
  const entries = db.all<NotificationEntry>`
    select id, subject, message, created_at, read_at < datetime(${now}, '-1 minute') as is_read, navigate, data
    from notifications where membership_id = ${member.id} order by id desc limit 200`;
  const new_data = entries.filter(({ is_read }) => !is_read);
  const data = entries.filter(({ is_read }) => is_read);
  return { new_data, data, new_total: new_data.length, old_total: data.length, message: 'No notifications yet.' };
});

answer(['admin', 'user'], NOTIFICATION_NEW_COUNT_URL, {}, ({ db, member }) => ({
  data: { unread_count: unreadCount(db, member.id) },
}));
