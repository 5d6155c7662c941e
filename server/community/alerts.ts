import { ANNOUNCEMENT_ALERT_ANSWER_URL, ANNOUNCEMENT_ALERT_URL } from '../../protocol/community/announcements.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { alertAddress } from '../core/messages/push.ts';
import { Refusal } from '../core/refusal.ts';
import { answerPerson, type PersonCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { isActive } from '../core/society/occupancy.ts';
import { Societies } from '../core/society/records.ts';
import { Announcements, isPicture } from './announcement-records.ts';

/** The full-screen alert of an announcement. Its `id` is that of the notification which made the phone ring. */

answerPerson(ANNOUNCEMENT_ALERT_URL, {}, call => {
  const { db } = call;
  const notification = notificationOf(call);
  const { society_id, name, description, image, meeting_datetime } = db.get(Announcements, notification.record_id);
  return {
    data: {
      id: notification.id,
      apartment_id: society_id,
      apartment_name: db.get(Societies, society_id).name,
      name,
      desc: description,
      image: isPicture(image) ? image : '',
      meeting_datetime,
      action_url: alertAddress(ANNOUNCEMENT_ALERT_ANSWER_URL),
    },
  };
});

answerPerson(ANNOUNCEMENT_ALERT_ANSWER_URL, {}, call => {
  call.db.run`update notifications set is_read = 1, read_at = ${call.now} where id = ${notificationOf(call).id}`;
  return {};
});

function notificationOf({ body, db, person }: Pick<PersonCall<{ id: unknown }>, 'body' | 'db' | 'person'>) {
  const notification = db.one<{ id: number; record_id: number }>`
    select notifications.id, record_id from notifications join memberships on memberships.id = membership_id
    where notifications.id = ${id(body.id)} and kind = ${noticeKinds.announcement} and record_id <> 0
      and person_id = ${person.id} and ${isActive}`;
  if (!notification) throw new Refusal('This notice no longer exists.');
  return notification;
}
