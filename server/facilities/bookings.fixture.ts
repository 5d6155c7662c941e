import { addDays } from '../../protocol/dates.ts';
import {
  PROPERTY_BOOKING_LIST_URL,
  PROPERTY_BOOKING_REQUIRED_DATA_URL,
  PROPERTY_BOOKING_SAVE_URL,
  PROPERTY_BOOKING_STATUS_UPDATE_URL,
} from '../../protocol/facilities/bookings.ts';
import { PROPERTY_DELETE_URL, PROPERTY_LIST_URL, PROPERTY_SAVE_URL } from '../../protocol/facilities/resources.ts';
import { Notifications } from '../core/messages/notify.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { Bookings, Resources } from './booking-records.ts';

const hall = fixture('society', ({ db, society, tag }) =>
  db.insert(Resources, { society_id: society.id, name: `${tag} hall`, amount: 50_000 }),
);

const unbooked = fixture('society', ({ db, society, tag }) =>
  db.insert(Resources, { society_id: society.id, name: `${tag} lawn`, amount: 50_000 }),
);

const booking = fixture('home', ({ db, society, unit, resident, tag, today, get }) =>
  db.insert(Bookings, {
    society_id: society.id,
    resource_id: get(hall),
    name: `${tag} hall`,
    unit_id: unit.id,
    resident_id: resident.id,
    start_date: today,
    end_date: today,
    amount: 50_000,
  }),
);

const ofHall = ({ get }: HomeScope) => ({ id: get(hall) });
const bookingWide = { changes: [Bookings, Notifications] };

access('admin', PROPERTY_LIST_URL, 42);
access('user', PROPERTY_LIST_URL, 22);
access('admin', PROPERTY_SAVE_URL, 157, { sample: () => ({ name: 'Terrace', amount: '100' }) });
access('admin', PROPERTY_SAVE_URL, 158, {
  sample: home => ({ ...ofHall(home), name: 'Terrace', amount: '100' }),
  otherWing: { changes: [Bookings] },
});
access('admin', PROPERTY_DELETE_URL, 159, { sample: ({ get }) => ({ id: get(unbooked) }) });

// A wing limit does not narrow bookings: all wings share the same resources.
access('admin', PROPERTY_BOOKING_LIST_URL, 161, { otherWing: { shows: ['data', 'total'] } });
access('user', PROPERTY_BOOKING_LIST_URL, 22);
access('admin', PROPERTY_BOOKING_REQUIRED_DATA_URL, 156, { sample: ofHall, otherWing: { shows: ['total', 'wings'] } });
access('user', PROPERTY_BOOKING_REQUIRED_DATA_URL, 22, { sample: ofHall, neighbour: { shows: ['total'] } });

const nextWeek = (home: HomeScope) => ({
  ...ofHall(home),
  start_date: addDays(home.today, 7),
  end_date: addDays(home.today, 8),
});
access('admin', PROPERTY_BOOKING_SAVE_URL, 156, {
  sample: home => ({ ...nextWeek(home), unit_id: home.unit.id, amount: '400' }),
  otherWing: { ...bookingWide, shows: ['message', 'error'] },
});
access('user', PROPERTY_BOOKING_SAVE_URL, 22, { sample: nextWeek, neighbour: { changes: [Notifications] } });
access('admin', PROPERTY_BOOKING_STATUS_UPDATE_URL, 160, {
  sample: ({ get }) => ({ id: get(booking), status_id: 3, amount: 100, payment_method: 2, payment_notes: 'No. 4711' }),
  otherWing: { ...bookingWide, shows: ['message', 'error'] },
});
access('user', PROPERTY_BOOKING_STATUS_UPDATE_URL, 22, {
  sample: ({ get }) => ({ id: get(booking), status_id: 3 }),
  neighbour: { changes: [Notifications] },
});
