/*
 * Fills a demo society with announcements and two meetings of different ages. Each item goes
 * through `publish`, after which part of its notifications are marked as read, and the meetings
 * then get answers through `saveReply`. The older meeting is closed with a result once its answers
 * are in.
 */
import { memberType } from '../../protocol/society/members.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { Memberships, Wings } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { Announcements, kindOf, publish, type AnnouncementRow } from './announcement-records.ts';
import { residentsOf } from './audience.ts';
import { saveReply } from './meeting-records.ts';

export default function announcements({ db, daysAgo, meadows: society, members }: Demo) {
  const wings = db.findAll(Wings, { society_id: society.id }).map(({ id }) => id);
  const everybody = { wing_ids: JSON.stringify(wings), type_ids: JSON.stringify(Object.values(memberType)) };
  // `daysAgo` counts backwards, so the sign is turned: `at(11, '10:30')` is 11 days ahead, while
  // `at(-35, '19:00')` is 35 days back, ten days after that meeting was posted.
  const at = (daysAhead: number, time: string) => `${daysAgo(-daysAhead).today} ${time}`;
  const withLogin = [members.owner.id, members.neighbour.id];

  /** Most members have read it. Those who can sign in have read all but the latest. */
  function post(days: number, name: string, description: string, more: Partial<AnnouncementRow> = {}) {
    const call = { ...daysAgo(days), society, member: members.admin };
    const item = publish(call, { is_meeting: 0, ...everybody, name, description, ...more });
    // Members with a `person_id` have read the posts of 45, 20 and 8 days ago, but not those of 3
    // and 1. For the others the remainder decides: membership 8 gives 0 and stays unread, 9 gives
    // 1 and is read.
    db.run`
      update notifications set is_read = 1, read_at = created_at
      where record_id = ${item.id} and kind = ${kindOf(item).notice}
        and iif(membership_id in (select id from memberships where person_id), ${Number(days > 3)}, membership_id % 4)`;
    return item;
  }

  function reply(meeting: AnnouncementRow, oneIn: number) {
    // The two members with a login are left out, so this function records no answer for them.
    const residents = residentsOf(db, meeting).filter(id => id % oneIn === 0 && !withLogin.includes(id));
    for (const resident of residents.map(id => db.get(Memberships, id))) {
      // With `oneIn` 3, member 15 says no, while 3, 6, 9 and 12 say yes.
      const status_id = resident.id % 5 ? meetingAnswer.yes : meetingAnswer.no;
      const fields = { status_id, reject_reason_id: 1 + (resident.id % 4), note: '' };
      saveReply({ db }, meeting, [{ unit_id: resident.unit_id!, resident_id: resident.id }], resident, fields);
    }
  }

  const past = post(45, 'Monthly meeting', '1. Quotations for painting\n2. Visitor parking', {
    is_meeting: 1,
    meeting_datetime: at(-35, '19:00'),
  });
  reply(past, 3);
  const result_note = 'The lowest of three quotations for painting was accepted. Six slots are marked for visitors.';
  db.update(Announcements, past.id, { is_closed: 1, result_note });

  post(20, 'Register your tenants', 'Please hand in the police verification of every tenant at the society office.', {
    type_ids: JSON.stringify([memberType.owner]),
  });
  // Needs a second wing: without one, `[undefined]` would be stored as `[null]`, which names no
  // wing.
  post(8, 'Lift service in Wing B', 'Both lifts are serviced, one after the other. One is running at all times.', {
    wing_ids: JSON.stringify([wings[1]]),
  });
  const agenda = "1. Last year's accounts\n2. The budget and maintenance charges\n3. Solar panels on the roofs";
  reply(post(3, 'Annual general meeting', agenda, { is_meeting: 1, meeting_datetime: at(11, '10:30') }), 2);
  post(1, 'Water tank cleaning', 'There will be no water for four hours. Please store what you need.', {
    meeting_datetime: at(3, '09:00'),
  });
}
