import { noticeKinds } from '../../protocol/community/notifications.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { fullName } from '../../protocol/values.ts';
import { Memberships } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { addEvent, EventAnswers } from './event-records.ts';

/** `counts` are the units' answers in turn; null is none. */
const demoEvents = [
  {
    name: 'Tree planting morning',
    description: 'Forty saplings along the east wall. Bring gloves; tea and poha afterwards.',
    daysAhead: -20,
    time: '07:30',
    counts: [2, 0, null, 3, 1],
  },
  {
    name: 'Annual day dinner',
    description: "Children's performances from 7 pm, then dinner on the lawn. Please tell us how many will come.",
    daysAhead: 9,
    time: '19:00',
    counts: [null, null, 4, 2, 0, null, 3],
  },
];

export default function events({ db, meadows: society, daysAgo }: Demo) {
  const owners = db.findAll(Memberships, {
    society_id: society.id,
    unit_status_id: memberType.owner,
    status: memberStatus.active,
  });
  for (const { name, description, daysAhead, time, counts } of demoEvents) {
    const date = `${daysAgo(-daysAhead).today} ${time}`;
    const event = addEvent({ ...daysAgo(14 - daysAhead), society }, { name, description, date });
    owners.forEach((owner, index) => {
      const { id, unit_id } = owner;
      const person_count = counts[index % counts.length];
      if (person_count === null) return;
      db.insert(EventAnswers, {
        event_id: event.id,
        unit_id: unit_id!,
        resident_id: id,
        name: fullName(owner),
        person_count,
      });
      db.run`
        update notifications set is_read = 1, read_at = created_at
        where record_id = ${event.id} and kind = ${noticeKinds.event} and membership_id = ${id}`;
    });
  }
}
