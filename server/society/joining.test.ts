import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  SOCIETY_LISTS_URL,
  SOCIETY_MAKE_ACTIVE_URL,
  type Membership as Card,
} from '../../protocol/account/memberships.ts';
import { SOCIETY_NOTIFICATION_LIST_URL } from '../../protocol/community/notifications.ts';
import { MEMBER_SAVE_URL, MEMBER_UPDATE_STATUS, memberAction, memberStatus } from '../../protocol/society/members.ts';
import { SOCIETY_APP_CODE_SUBMIT_URL, SOCIETY_JOIN_REQUEST_URL } from '../../protocol/society/societies.ts';
import { Notifications } from '../core/messages/notify.ts';
import { AdminRoles, Memberships } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';

/** A society whose only floor has an owned, a rented, a half let, a fully let and a closed unit, a free one and a gap. */
function setUp() {
  let time = new Date('2026-12-26T10:00:00+05:30');
  const server = testServer({ clock: () => time });
  const home = server.society({ code: '48291345' });
  const units = server.unitsOf(server.wing(home, { name: 'A', floors: 1, units: 7 }));
  const [free, owned, rented, half, full, closed, gap] = units.map(({ id }) => id);
  server.db.run`update units set status = 3 where id in (${rented}, ${half}, ${full})`;
  server.db.run`update units set status = 4 where id = ${closed}`;
  server.db.run`update units set status = 0 where id = ${gap}`;
  for (const unit_id of [owned, half, full]) server.member(home, 'user', { unit_id, unit_status_id: 1 });
  server.member(home, 'user', { unit_id: full, unit_status_id: 3 });
  const asker = server.person();
  const token = server.signIn(asker);
  const look = (app_code: string) => server.request('user', SOCIETY_APP_CODE_SUBMIT_URL, { app_code }, { token });
  const join = (id: number, unit_status = 1, as = token) =>
    server.request('user', SOCIETY_JOIN_REQUEST_URL, { id, unit_status, app_code: home.code }, { token: as });
  const wait = (minutes: number) => (time = new Date(time.getTime() + minutes * 60_000));
  return { ...server, home, free, owned, rented, half, full, closed, gap, look, join, wait, asker, token };
}

/** The same with a chair who decides, and the cards of whoever asks. */
function setUpChair() {
  const world = setUp();
  const { request, admin, enter, home, token } = world;
  const [signedIn, asChair] = [{ token }, { token: enter(admin(home)) }];
  const cards = async () => (await request('user', SOCIETY_LISTS_URL, { version: '4.7' }, signedIn)).data as Card[];
  const decide = (id: number, status: number) => request('admin', MEMBER_UPDATE_STATUS, { id, status }, asChair);
  return { ...world, signedIn, asChair, cards, decide };
}

test('a request waits for the committee, and only for places that are free', async () => {
  const { join, db, asker, free, owned, rented, half, full, closed, gap, society, wing, unitsOf } = setUp();
  const [elsewhere] = unitsOf(wing(society(), { name: 'A', floors: 1, units: 1 }));
  const cases: [unit: number, unit_status: number, message: RegExp][] = [
    [free, 1, /has your request/],
    [free, 1, /has your name .* already/],
    [owned, 1, /Owner person already registered/],
    [rented, 3, /has your request/],
    [half, 1, /Owner person already registered/],
    [half, 3, /has your request/],
    [full, 3, /Rented person already registered/],
    [closed, 1, /closed/],
    [gap, 1, /no unit/],
    [elsewhere.id, 1, /no longer exists/],
  ];
  for (const [unit, unit_status, message] of cases)
    assert.match((await attempt(join(unit, unit_status))).message!, message);
  const waiting = db.all<object>`select unit_id, unit_status_id, person_id, role from memberships where status = 0`;
  assert.deepEqual(
    waiting.map(member => ({ ...member })),
    [
      { unit_id: free, unit_status_id: 1, person_id: asker.id, role: 'user' },
      { unit_id: rented, unit_status_id: 3, person_id: asker.id, role: 'user' },
      { unit_id: half, unit_status_id: 3, person_id: asker.id, role: 'user' },
    ],
  );
});

test('whoever was declined may ask again; whoever has not proved their number may not ask', async () => {
  const { join, db, free, signIn, person, request } = setUp();
  await join(free);
  db.run`update memberships set status = 3 where status = 0`;
  assert.match((await join(free)).message!, /has your request/);
  assert.equal(db.value`select count(*) from memberships where unit_id = ${free}`, 1);
  const stranger = signIn(person({ is_verified: 0 }));
  await assert.rejects(join(free, 1, stranger), /verify your mobile number/);
  await assert.rejects(
    request('user', SOCIETY_APP_CODE_SUBMIT_URL, { app_code: '1' }, { token: stranger }),
    /verify your mobile number/,
  );
});

test('ten requests of a person may wait, and 20 a day ring, also after the clock was a year ahead', async () => {
  const { join, wait, db, home, wing, unitsOf } = setUp();
  const homes = unitsOf(wing(home, { name: 'B', floors: 1, units: 40 })).map(({ id }) => id);
  const ask = async (count: number) => {
    for (const id of homes.splice(0, count)) await join(id);
  };
  const decline = () => db.run`update memberships set status = 3 where status = 0`;
  await ask(10);
  await assert.rejects(join(homes[0]), /10 of your requests are waiting/);
  decline();
  await ask(10);
  decline();
  await assert.rejects(join(homes[0]), /tomorrow/);
  for (const minutes of [24 * 60 + 1, -365 * 24 * 60]) {
    wait(minutes);
    await ask(10);
    decline();
  }
});

test('a declined request stays until its decision was read under the bell, but for a week at most', async () => {
  const { join, wait, db, free, rented, cards, decide, signedIn, request } = setUpChair();
  for (const unit of [free, rented]) await join(unit);
  for (const { id } of db.findAll(Memberships, { status: memberStatus.waiting }))
    await decide(id, memberAction.decline);
  const [card] = await cards();
  await assert.rejects(request('user', SOCIETY_MAKE_ACTIVE_URL, card, signedIn), /has declined your request/);
  wait(7 * 24 * 60);
  assert.equal((await cards()).length, 2);
  wait(1);
  assert.equal((await cards()).length, 0);

  await join(free);
  await decide(db.find(Memberships, { status: memberStatus.waiting })!.id, memberAction.decline);
  assert.equal((await cards()).length, 1);
  const { data } = await request('user', SOCIETY_NOTIFICATION_LIST_URL, { page: 0 }, signedIn);
  assert.match(data[0].message, /declined your request for A 101/);
  assert.equal((await cards()).length, 0);
});

test('whom the committee adds to the flat that they have asked for has one card', async () => {
  for (const declined of [false, true]) {
    const { join, db, free, cards, decide, asChair, request } = setUpChair();
    await join(free);
    const { id, contact } = db.find(Memberships, { status: memberStatus.waiting })!;
    if (declined) await decide(id, memberAction.decline);
    const typed = { first_name: 'Asha', contact, unit_id: free, unit_status_id: 1 };
    assert.match((await request('admin', MEMBER_SAVE_URL, typed, asChair)).message!, /accepts their request to join/);
    assert.deepEqual(
      (await cards()).map(({ status, notification_count }) => [status, notification_count]),
      [[memberStatus.active, declined ? 2 : 1]],
    );
  }
});

test("they have one card for it too if their number was mistyped at first, and nobody's other request is lost", async () => {
  const { join, db, free, rented, cards, asChair, request, person, signIn } = setUpChair();
  await join(free);
  await join(rented, 3);
  await join(free, 1, signIn(person()));
  const { contact } = db.find(Memberships, { status: memberStatus.waiting })!;
  const typed = { first_name: 'Asha', contact: '9700000000', unit_id: free, unit_status_id: 1 };
  await request('admin', MEMBER_SAVE_URL, typed, asChair);
  const { id } = db.find(Memberships, { contact: typed.contact })!;
  await request('admin', MEMBER_SAVE_URL, { id, contact }, asChair);
  assert.deepEqual(
    (await cards()).map(({ status }) => status),
    [memberStatus.active, memberStatus.waiting],
  );
  assert.equal(db.findAll(Memberships, { status: memberStatus.waiting }).length, 2);
});

test('the committee members who can decide are told', async () => {
  const { join, db, home, free, admin, wing } = setUp();
  const other = wing(home, { name: 'B', floors: 1, units: 1 });
  const permission_id = db.insert(AdminRoles, { society_id: home.id, name: 'Accounts', data: '{"md133":0}' });
  const all = admin(home);
  admin(home, { permission_wing_id: other.id });
  admin(home, { permission_id });
  await join(free);
  const notices = db.findAll(Notifications, {});
  assert.equal(notices.length, 1);
  assert.equal(notices[0].membership_id, all.id);
  assert.equal(notices[0].message, 'Asha Rao asks to join as the owner of A 101.');
  assert.equal(notices[0].navigate, 'MemberDetails');
  assert.equal(JSON.parse(notices[0].data).data.id, db.value`select id from memberships where status = 0`);
});

test('a code shows the homes of its society; guessing ends after ten tries an hour', async () => {
  const { look, home, full, wait, society } = setUp();
  const { data } = await look(' 48291345 ');
  assert.deepEqual(data.app, { id: home.id, code: home.code, type: 1 });
  assert.ok(Number(data.selected_unit[`unit_${full}`].rent_user_id) > 0);
  await assert.rejects(look(society({ code: '777' }).code), /still setting up/);

  for (let guess = 0; guess < 10; guess++) await assert.rejects(look(String(guess)), /no society/);
  await assert.rejects(look(home.code), /Too many/);
  wait(61);
  await look(home.code);
});
