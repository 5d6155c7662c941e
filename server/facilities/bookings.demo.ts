import { bookingStatus } from '../../protocol/facilities/bookings.ts';
import { householdOf } from '../core/society/occupancy.ts';
import type { Demo } from '../scenarios/demo.ts';
import { Bookings, Resources } from './booking-records.ts';

const { pending, confirmed, cancelled } = bookingStatus;

export default function bookings({ db, meadows, members, daysAgo }: Demo) {
  const society_id = meadows.id;
  const [hall, room, lawn] = [
    { name: 'Community Hall', amount: 250_000, notes: 'Seats 120, with a pantry and a stage. Music until 10 pm.' },
    { name: 'Guest Room', amount: 80_000, notes: 'A double bed and a bathroom, on the ground floor of wing C.' },
    { name: 'Party Lawn', amount: 150_000, notes: 'Behind the clubhouse. Please leave it as you found it.' },
  ].map(resource => db.get(Resources, db.insert(Resources, { society_id, ...resource })));

  const { owner, neighbour, tenant } = members;
  const booked = [
    [hall, tenant, -12, 1, confirmed],
    [hall, neighbour, 3, 2, confirmed],
    [room, owner, 6, 3, pending],
    [lawn, tenant, 9, 1, pending],
    [hall, owner, 14, 1, cancelled],
    [lawn, owner, 20, 1, confirmed],
  ] as const;
  for (const [{ id: resource_id, name, amount }, { unit_id }, inDays, days, status_id] of booked)
    db.insert(Bookings, {
      society_id,
      resource_id,
      name,
      amount,
      status_id,
      unit_id: unit_id!,
      resident_id: householdOf(db, unit_id)!.id,
      start_date: daysAgo(-inDays).today,
      end_date: daysAgo(1 - inDays - days).today,
      confirm_name: status_id === confirmed ? 'Dev Malhotra' : '',
      created_at: daysAgo(15).now,
    });
}
