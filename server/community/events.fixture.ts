import {
  EVENT_ATTEND_SAVE_URL,
  EVENT_DELETE_URL,
  EVENT_DETAILS_URL,
  EVENT_LIST_URL,
  EVENT_REMINDER_URL,
  EVENT_SAVE_URL,
} from '../../protocol/community/events.ts';
import { Notifications } from '../core/messages/notify.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { EventAnswers, Events } from './event-records.ts';

const date = '2099-01-26 09:00';

const event = fixture('society', ({ db, society, tag }) =>
  db.insert(Events, { society_id: society.id, name: `${tag} event`, date }),
);
fixture('home', ({ db, get, unit, resident, tag }) =>
  db.insert(EventAnswers, {
    event_id: get(event),
    unit_id: unit.id,
    resident_id: resident.id,
    person_count: 3,
    notes: `${tag} notes`,
  }),
);

const sample = ({ get }: HomeScope) => ({ id: get(event) });

access('admin', EVENT_LIST_URL, 90);
access('user', EVENT_LIST_URL, 19, { household: { shows: ['unit_replied', 'may_reply'] } });
access('admin', EVENT_DETAILS_URL, 90, { sample, otherWing: { shows: ['may_delete'] } });
access('admin', EVENT_SAVE_URL, 87, {
  sample: () => ({ name: 'Holi', date }),
  otherWing: { changes: [Notifications] },
});
// All units may come, so a reminder asks them all anew.
access('admin', EVENT_SAVE_URL, 88, {
  sample: home => ({ ...sample(home), name: 'Holi', date }),
  otherWing: { changes: [EventAnswers] },
});
access('admin', EVENT_DELETE_URL, 89, { sample });
access('admin', EVENT_REMINDER_URL, 90, { sample });
// The answer of a let unit's tenant stays; that of a predecessor is replaced.
access('user', EVENT_SAVE_URL, 19, {
  sample: home => ({ ...sample(home), person_count: '2' }),
  household: { shows: ['error', 'message'], changes: [EventAnswers] },
});
access('admin', EVENT_ATTEND_SAVE_URL, 132, {
  sample: home => ({ ...sample(home), unit_id: home.unit.id, person_count: '2' }),
});
