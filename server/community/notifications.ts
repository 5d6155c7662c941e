import {
  NOTIFICATION_LIST_URL,
  NOTIFICATION_NEW_COUNT_URL,
  SOCIETY_NOTIFICATION_LIST_URL,
  type NotificationEntry,
  type PersonNotification,
} from '../../protocol/community/notifications.ts';
import { roles } from '../../protocol/endpoint.ts';
import { anyOf } from '../core/database/sql.ts';
import { unreadCount } from '../core/messages/notify.ts';
import { answer, answerPerson } from '../core/requests/answer.ts';
import { integer } from '../core/requests/read.ts';
import { isActive } from '../core/society/occupancy.ts';

const none = 'No notifications yet.';
const pageSize = 20;

/**
 * The newest, and whatever else is unread, since showing the list marks all as read. They are listed as new for another
 * minute, so that they aren't missed when the response is lost and the app repeats the request, and stay in the list for
 * another day: it reloads while somebody is still reading it.
 */
answer(roles, NOTIFICATION_LIST_URL, {}, ({ db, member, now }) => {
  db.run`
    update notifications set is_read = 1, read_at = ${now} where membership_id = ${member.id} and is_read = 0`;
  const entries = db.all<NotificationEntry>`
    select id, subject, message, created_at, read_at < datetime(${now}, '-1 minute') as is_read, navigate, data
    from notifications
    where membership_id = ${member.id} and (read_at >= datetime(${now}, '-1 day') or id in (
      select id from notifications where membership_id = ${member.id} order by created_at desc, id desc limit 200))
    order by created_at desc, id desc`;
  const new_data = entries.filter(({ is_read }) => !is_read);
  const data = entries.filter(({ is_read }) => is_read);
  return { new_data, data, new_total: new_data.length, old_total: data.length, message: none };
});

/**
 * All of a person's notifications, page by page. Those of active memberships stay unread, so that their tiles keep their
 * badges. The others are marked here as they are shown: a membership that can't be entered has no list of its own.
 */
answerPerson(SOCIETY_NOTIFICATION_LIST_URL, {}, ({ body, db, person, now }) => {
  const total = db.value<number>`
    select count(*) from notifications join memberships on memberships.id = membership_id
    where person_id = ${person.id}`!;
  const data = db.all<PersonNotification>`
    select notifications.id, membership_id as user_id, subject, message, notifications.created_at, navigate, data,
      is_read, societies.name as apartment_name
    from notifications join memberships on memberships.id = membership_id
      join societies on societies.id = memberships.society_id
    where person_id = ${person.id}
    order by notifications.created_at desc, notifications.id desc
    limit ${pageSize} offset ${pageSize * integer(body.page, 'Page')}`;
  db.run`
    update notifications set is_read = 1, read_at = ${now}
    where id in ${anyOf(data.map(({ id }) => id))} and is_read = 0
      and membership_id in (select id from memberships where person_id = ${person.id} and not ${isActive})`;
  return { total, data, message: none };
});

answer(['admin', 'user'], NOTIFICATION_NEW_COUNT_URL, {}, ({ db, member }) => ({
  data: { unread_count: unreadCount(db, member.id) },
}));
