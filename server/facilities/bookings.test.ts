import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ApiResponse, Versioned } from '../../protocol/endpoint.ts';
import {
  PROPERTY_BOOKING_REQUIRED_DATA_URL as bookedDays,
  PROPERTY_BOOKING_STATUS_UPDATE_URL as decide,
  PROPERTY_BOOKING_LIST_URL as list,
  PROPERTY_BOOKING_SAVE_URL as save,
} from '../../protocol/facilities/bookings.ts';
import { PROPERTY_DELETE_URL } from '../../protocol/facilities/resources.ts';
import { MEMBER_DELETE_URL } from '../../protocol/society/members.ts';
import { unreadCount, unreadOf } from '../core/messages/notify.ts';
import { attempt } from '../testing.ts';
import { Bookings, Resources } from './booking-records.ts';
import { openSociety } from './facilities.testing.ts';

function setUp() {
  const world = openSociety();
  const id = world.db.insert(Resources, { society_id: world.society.id, name: 'Hall', amount: 250_050 });
  const days = (first: number, last = first) => ({
    id,
    start_date: `2027-03-${String(first).padStart(2, '0')}`,
    end_date: `2027-03-${String(last).padStart(2, '0')}`,
  });
  return { ...world, id, days };
}

test("a resident's booking is pending, for their own unit and at the price that their form has shown", async () => {
  const { db, as, chair, ravi, meera, id, days } = setUp();
  const book = (amount: string) => as(ravi, save, { ...days(12, 14), unit_id: meera.unit_id, amount, status_id: 2 });
  await assert.rejects(book('2000.00'), /price of Hall has changed to Rs 2500\.50/);
  await book('2500.50');
  await as(chair, list, days(20));
  assert.deepEqual({ ...unreadOf(db, chair.id)[0] }, { id: 8, count: 1 });
  await as(chair, list, days(12));
  assert.equal(unreadCount(db, chair.id), 0);

  await assert.rejects(as(chair, PROPERTY_DELETE_URL, { id }), /booked until 14 Mar 2027/);
  const [{ name, flat_number, amount, status_id }] = (await as(ravi, list, days(14, 20))).data;
  assert.deepEqual([name, flat_number, amount, status_id], ['Hall', 'A 101', 2500.5, 1]);
  assert.equal((await as(ravi, list, days(15, 20))).total, 0);
  assert.equal((await as(meera, list)).total, 0);
});

test('a day goes to one of two who ask at once, and is free again after a cancellation', async () => {
  const { db, as, chair, ravi, meera, id, days } = setUp();
  const both = await Promise.all([ravi, meera].map(who => attempt(as(who, save, days(12, 14)))));
  assert.equal(both.filter(({ error }) => error).length, 1);
  for (const [period, message] of [
    [days(11, 12), /already booked on 12 Mar/],
    [days(14, 16), /already booked on 14 Mar/],
    [days(11, 16), /already booked on 12 Mar/],
    [days(9), /in the past/],
    [days(17, 16), /before the first/],
    [{ id }, /choose the days/],
    [{ ...days(20), end_date: '2028-06-01' }, /a year long/],
    [days(10, 11), /days are held/],
  ] as const)
    assert.match((await attempt(as(meera, save, period))).message!, message);

  await as(chair, decide, { id: db.find(Bookings, { start_date: '2027-03-12' })!.id, status_id: 3 });
  assert.deepEqual(Object.keys((await as(ravi, bookedDays, { id })).data), ['2027-03-10', '2027-03-11']);
  await as(chair, save, { ...days(13), unit_id: ravi.unit_id, amount: '0' });
});

test('the moves of a booking by role', async () => {
  const { db, as, make, society, chair, ravi, meera, days } = setUp();
  await as(ravi, save, days(12));
  const { id } = db.find(Bookings, {})!;
  const ofOtherWing = make.wing(society, { name: 'B', floors: 1, units: 1 });
  const wingAdmin = make.admin(society, { permission_wing_id: ofOtherWing.id });
  const committee = ['1→2', '1→3', '2→3'];
  for (const [member, allowed] of [
    [chair, committee],
    [wingAdmin, committee],
    [ravi, ['1→3']],
    [meera, []],
  ] as const) {
    const moved = [];
    for (const from of [1, 2, 3])
      for (const to of [1, 2, 3]) {
        db.update(Bookings, id, { status_id: from });
        const { error } = await attempt(as(member, decide, { id, status_id: to }));
        assert.equal(db.get(Bookings, id).status_id, error ? from : to);
        if (!error) moved.push(`${from}→${to}`);
      }
    assert.deepEqual(moved, allowed);
  }
  // The committee hears of the booking, and that its resident has cancelled it.
  assert.equal(unreadCount(db, chair.id), 2);
});

test('a confirmation sets the amount; a cancellation records its refund beside it', async () => {
  const { db, as, chair, ravi, days } = setUp();
  await as(ravi, save, days(12));
  const { id } = db.find(Bookings, {})!;
  await as(chair, decide, { id, status_id: 2, amount: '2000' });
  const refund = { id, status_id: 3, payment_method: '2', payment_notes: 'No. 4711' };
  await assert.rejects(as(chair, decide, { ...refund, amount: '2001' }), /can't be more/);
  await as(chair, decide, { ...refund, amount: '1500' });
  const { amount, refund_amount, payment_method, confirm_name } = db.get(Bookings, id);
  assert.deepEqual([amount, refund_amount, payment_method, confirm_name], [200_000, 150_000, 2, 'Asha Rao']);
  assert.deepEqual({ ...unreadOf(db, ravi.id)[0] }, { id: 8, count: 2 });
});

test("a booking of a family that has left stays, and doesn't look like the next one's", async () => {
  const { db, as, make, society, chair, ravi, meera, days } = setUp();
  for (const day of [12, 14]) await as(ravi, save, days(day));
  const { message } = await as(chair, MEMBER_DELETE_URL, { id: ravi.id });
  assert.match(message!, /stays booked for Ravi .*: Hall on 12 Mar 2027, Hall on 14 Mar 2027\.$/);
  const { unit_id } = ravi;
  const next = make.member(society, 'user', { person: make.person(), unit_id, unit_status_id: 1 });
  await as(next, save, days(16));
  await as(meera, save, days(18));
  const { data } = await as(chair, list);
  assert.deepEqual(
    data.map(({ flat_number }) => flat_number),
    ['A 101 (moved out)', 'A 101 (moved out)', 'A 101', 'A 102'],
  );
  const confirm = (at: number) => as(chair, decide, { ...data[at], status_id: 2 });
  assert.deepEqual(
    [(await confirm(0)).message, (await confirm(2)).message],
    ['Booking confirmed. Nobody was told, because no member has this booking.', 'Booking confirmed.'],
  );
  assert.equal(unreadCount(db, next.id), 1);
});

test('a booking that somebody else has confirmed meanwhile is cancelled only knowingly', async () => {
  const { db, as, chair, ravi, days } = setUp();
  await as(ravi, save, days(12));
  const [opened] = (await as(chair, list)).data;
  await as(chair, decide, { ...opened, status_id: 2, amount: '2000' });
  const cancel = (version = opened.version): Promise<ApiResponse & Versioned> =>
    attempt(as(chair, decide, { ...opened, version, status_id: 3 }));
  const refused = await cancel();
  assert.match(refused.message!, /^This has been changed/);
  assert.equal(db.get(Bookings, opened.id).status_id, 2);
  await cancel(refused.version);
  assert.equal(db.get(Bookings, opened.id).status_id, 3);
});
