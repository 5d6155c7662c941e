import assert from 'node:assert/strict';
import { test } from 'node:test';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { VISITOR_SAVE_URL } from '../../protocol/gatekeeper/entries.ts';
import { browserToken, type PushMessage } from '../../protocol/push.ts';
import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
  VISITOR_STATUS_UPDATE_URL,
} from '../../protocol/security/visitors.ts';
import { notify, silently, unreadCount } from '../core/messages/notify.ts';
import type { Work } from '../core/messages/work.ts';
import { Memberships, Units, type Person } from '../core/society/records.ts';
import { waitingVisitor } from '../security/visitors.fixture.ts';
import { attempt, testServer } from '../testing.ts';
import { GateSettings } from './hosts.ts';
import { Visitors } from './visitor-records.ts';

/** A rented home with its owner and its tenant, two guards and a neighbour, each with a phone that hears its pushes. */
function setUp(setup?: Parameters<typeof testServer>[0]) {
  const server = testServer(setup);
  const home = server.society();
  const wing = server.wing(home, { name: 'A', floors: 1, units: 2 });
  const [unit, next] = server.unitsOf(wing);
  server.db.update(Units, unit.id, { status: 3 });

  const listen = (person: Person) => {
    const heard: PushMessage[] = [];
    server.pushes.listen(`${browserToken}${person.id}`, message => heard.push(message));
    return heard;
  };
  const phoneOf = (person: Person) => ({
    person,
    heard: listen(person),
    token: server.signIn(person, `${browserToken}${person.id}`),
  });
  const owner = phoneOf(server.person({ first_name: 'Olga' }));
  const tenant = phoneOf(server.person({ first_name: 'Tara', last_name: 'Rao' }));
  const neighbour = phoneOf(server.person());
  const [guard, nextShift] = [phoneOf(server.person()), phoneOf(server.person())];
  server.member(home, 'user', { person: owner.person, unit_id: unit.id, unit_status_id: 1 });
  server.member(home, 'user', { person: tenant.person, unit_id: unit.id, unit_status_id: 3 });
  server.member(home, 'user', { person: neighbour.person, unit_id: next.id, unit_status_id: 1 });
  const [{ id: created_by }] = [guard, nextShift].map(({ person }) => server.member(home, 'visitor', { person }));
  const visitor = waitingVisitor(server, unit, { created_by });
  return { ...server, home, listen, phoneOf, unit, owner, tenant, neighbour, guard, nextShift, visitor };
}

/** The types of what a phone has heard: 20 asks, 21 orders the guard, 26 rings nowhere. */
const types = (heard: PushMessage[]) => heard.map(({ type }) => type).join(' ');

test('who lives in the unit is asked, decides once, and the guard who entered the visitor is told', async () => {
  const { request, db, visitor, owner, tenant, neighbour, guard, nextShift } = setUp();
  const [question, ...more] = tenant.heard;
  assert.equal(more.length, 0);
  assert.deepEqual(
    [question.type, question.id, question.request_type],
    ['20', String(visitor.id), 'gatekeeperrequest'],
  );
  const decide = (status: number, { token }: { token: string }) =>
    request('user', VISITOR_FIREBASE_STATUS_UPDATE_URL, { id: question.id, status, firebase: 1 }, { token });

  for (const stranger of [owner, neighbour, guard]) {
    assert.deepEqual(stranger.heard, []);
    assert.deepEqual(await attempt(decide(2, stranger)), { error: true, message: 'This visitor has not come to you.' });
  }
  assert.equal((await attempt(decide(1, tenant))).error, true);

  assert.equal((await decide(3, tenant)).message, 'Ravi Kumar will be turned away. The gate has been told.');
  const again = await decide(2, tenant);
  assert.deepEqual(again, { message: 'Ravi Kumar has already been turned away by Tara Rao.' });
  assert.equal(db.find(Visitors, { id: visitor.id })!.status, 3);
  assert.equal(unreadCount(db, Number(question.user_id)), 0);
  const [settled, { id, status, message }] = guard.heard;
  assert.deepEqual([id, status, message], [question.id, '3', 'A 101: Do not let Ravi Kumar in.']);
  assert.equal(settled.message, message);
  // Other phones of the family stop asking, and the lists of the next shift follow.
  assert.deepEqual(
    [tenant, guard, nextShift, neighbour].map(({ heard }) => types(heard)),
    ['20 26', '26 21', '26', ''],
  );
});

test('whom the gate asks, how long the guard waits, and which guard hears of the decision', async () => {
  const { request, db, home, wing, unitsOf, member, person, phoneOf, signIn, enter } = setUp();
  const units = unitsOf(wing(home, { name: 'B', floors: 1, units: 6 }));
  const guards = ['Ganesh', 'Gita'].map(first_name => {
    const phone = phoneOf(person({ first_name }));
    return { ...phone, token: enter(member(home, 'visitor', { person: phone.person })) };
  });
  const live = (at: number, who?: Person) =>
    member(home, 'user', { person: who, unit_id: units[at].id, unit_status_id: 1 });
  const asha = phoneOf(person({ first_name: 'Asha' }));
  const ravi = phoneOf(person({ first_name: 'Ravi' }));
  live(1);
  live(2, person({ first_name: 'Signed out' }));
  live(3, asha.person);
  db.insert(GateSettings, { membership_id: live(4, ravi.person).id, asks: 0, is_closed: 1 });
  const silent = person();
  signIn(silent);
  live(5, silent);

  const cases: [flat: string, wait: number, host?: typeof asha][] = [
    ['empty', 0],
    ['without a login', 0],
    ['signed out on every phone', 0],
    ['with a login', 60, asha],
    ['closed for visitors', 60, ravi],
    ['signed in where no push arrives', 0],
  ];
  for (const [at, [flat, expected, host]] of cases.entries()) {
    guards.forEach(({ heard }) => heard.splice(0));
    const entry = { page: 'new_visitor', unit_id: units[at].id, name: 'Imran' } as const;
    const { verify_unit, visitor_id: id, wait, message } = await request('visitor', VISITOR_SAVE_URL, entry, guards[0]);
    assert.deepEqual([verify_unit, wait, types(host?.heard ?? [])], [1, expected, host ? '20' : ''], flat);
    if (!host) assert.equal(message, `Nobody in B 10${at + 1} uses the app, so nobody could be asked.`);

    if (host) await request('user', VISITOR_FIREBASE_STATUS_UPDATE_URL, { id: `${id}`, status: 2, firebase: 1 }, host);
    else await request('visitor', VISITOR_STATUS_UPDATE_URL, { id, status: 2, reason_id: 4 }, guards[1]);
    assert.deepEqual(
      guards.map(({ heard }) => types(heard)),
      ['26 21', '26'],
      flat,
    );
  }
});

test('the alert of a closed app gets the visitor and decides like the app itself', async () => {
  const { request, listen, visitor, unit, tenant, neighbour, guard } = setUp();
  const item = { id: visitor.id, apartment_id: unit.society_id };
  assert.equal((await attempt(request('user', VISITOR_ALERT_URL, item, neighbour))).error, true);
  const { data } = await request('user', VISITOR_ALERT_URL, item, tenant);
  assert.deepEqual([data.name, data.flat_number, data.is_verify_unit], ['Ravi Kumar', 'A 101', 1]);
  assert.equal(data.action_url, '/api/user/visitor/alert/answer');

  await request('user', VISITOR_ALERT_ANSWER_URL, { ...item, event: 'accept' }, tenant);
  assert.equal(guard.heard.at(-1)!.status, '2');
  // Another phone of the household that was away stays quiet.
  await assert.rejects(request('user', VISITOR_ALERT_URL, item, tenant), {
    message: 'This visitor is no longer waiting.',
  });
  assert.equal(types(listen(tenant.person)), '26');
});

test('a society rings a phone 60 times an hour, bills keep no visitor waiting, and a guard hears every answer', async () => {
  const server = setUp({ clock: () => new Date('2027-03-10T06:00:00Z') });
  const { db, request, transaction, home, society, member, unit, tenant, neighbour, guard, enter } = server;
  const count = (type: string) => tenant.heard.filter(message => message.type === type).length;
  const tell = (of: typeof home, times: number, how = (work: Work) => work) => {
    const { id } = member(of, 'user', { person: tenant.person });
    const notice = { kind: noticeKinds.bill, subject: 'New bill', route: 'Bills' } as const;
    for (let at = 0; at < times; at++)
      transaction(work => notify(how(work), [id], { ...notice, message: `Bill ${at}` }));
    return unreadCount(db, id);
  };
  assert.deepEqual([tell(home, 70, silently), count('notification')], [70, 0]);
  // A stranger could enter the same person many times. What made no phone ring doesn't count.
  assert.deepEqual([tell(home, 50), tell(home, 50), count('notification')], [50, 50, 60]);
  assert.deepEqual([tell(society(), 5), count('notification')], [5, 65]);

  const post = db.find(Memberships, { person_id: guard.person.id })!;
  const token = enter(post);
  for (let at = 0; at < 70; at++) {
    const entry = { page: 'new_visitor', unit_id: unit.id, name: `Guest ${at}` } as const;
    const { visitor_id: id } = await request('visitor', VISITOR_SAVE_URL, entry, { token });
    await request('user', VISITOR_FIREBASE_STATUS_UPDATE_URL, { id: `${id}`, status: 3, firebase: 1 }, tenant);
  }
  const orders = ({ heard }: typeof guard) => heard.filter(({ type }) => type === '21').length;
  assert.deepEqual([count('20'), orders(guard)], [71, 70]);

  // Whoever enters visitors can give the guard's place to anybody's number before they are answered.
  const visitors = Array.from({ length: 310 }, () => waitingVisitor(server, unit, { created_by: post.id }));
  db.update(Memberships, post.id, { person_id: neighbour.person.id });
  for (const { id } of visitors)
    await request('user', VISITOR_FIREBASE_STATUS_UPDATE_URL, { id: `${id}`, status: 3, firebase: 1 }, tenant);
  assert.equal(orders(neighbour), 300);
});
