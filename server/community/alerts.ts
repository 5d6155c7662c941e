import { ANNOUNCEMENT_ALERT_ANSWER_URL, ANNOUNCEMENT_ALERT_URL } from '../../protocol/community/announcements.ts';
import { answerPerson, type PersonCall } from '../core/answer.ts';
import type { Notifications } from '../core/notify.ts';
import { alertAddress } from '../core/push.ts';
import { id } from '../core/read.ts';
import { Refusal } from '../core/refusal.ts';
import type { Row } from '../core/schema.ts';

/** Pass it as a notice's `push` to make phones ring. The alert takes its picture and time from the notice's `params.data`. */
export const ringing = { request_type: 'announcement', url: alertAddress(ANNOUNCEMENT_ALERT_URL) };

answerPerson(ANNOUNCEMENT_ALERT_URL, {}, call => {
  const { subject: name, message: desc, data, society_id: apartment_id, apartment_name } = noticeOf(call);
  const { image, meeting_datetime } = (data && JSON.parse(data).data) || {};
  const action_url = alertAddress(ANNOUNCEMENT_ALERT_ANSWER_URL);
  return {
    data: { id: id(call.body.id), apartment_id, name, desc, image, meeting_datetime, apartment_name, action_url },
  };
});

answerPerson(ANNOUNCEMENT_ALERT_ANSWER_URL, {}, call => {
  call.db.run`update notifications set is_read = 1, read_at = ${call.now} where id = ${noticeOf(call).id}`;
  return {};
});

function noticeOf({ body, db, person }: Pick<PersonCall<{ id: unknown }>, 'body' | 'db' | 'person'>) {
  const notice = db.one<Row<typeof Notifications> & { society_id: number; apartment_name: string }>`
    select notifications.*, society_id, societies.name as apartment_name
    from notifications join memberships on memberships.id = membership_id
      join societies on societies.id = society_id
    where notifications.id = ${id(body.id)} and person_id = ${person.id}`;
  if (!notice) throw new Refusal('This notice no longer exists.');
  return notice;
}
