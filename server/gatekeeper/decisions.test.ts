import assert from 'node:assert/strict';
import { test } from 'node:test';
import { browserToken, type PushMessage } from '../../protocol/push.ts';
import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
} from '../../protocol/security/visitors.ts';
import { unreadCount } from '../core/messages/notify.ts';
import { Units, type Person } from '../core/society/records.ts';
import { waitingVisitor } from './visitors.fixture.ts';
import { attempt, testServer } from '../testing.ts';
import { Visitors } from './visitor-records.ts';

/** A rented home with its owner and its tenant, a guard and a neighbour, each with a phone that hears its pushes. */
function setUp() {
  const server = testServer();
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
  const guard = phoneOf(server.person());
  server.member(home, 'user', { person: owner.person, unit_id: unit.id, unit_status_id: 1 });
  server.member(home, 'user', { person: tenant.person, unit_id: unit.id, unit_status_id: 3 });
  server.member(home, 'user', { person: neighbour.person, unit_id: next.id, unit_status_id: 1 });
  server.member(home, 'visitor', { person: guard.person });
  return { ...server, listen, unit, owner, tenant, neighbour, guard, visitor: waitingVisitor(server, unit) };
}

test('who lives in the unit is asked, decides once, and the guards are told', async () => {
  const { request, db, visitor, owner, tenant, neighbour, guard } = setUp();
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
  assert.deepEqual(
    guard.heard.map(({ type, id, status, message }) => [type, id, status, message]),
    [['21', question.id, '3', 'A 101: Do not let Ravi Kumar in.']],
  );
});

test('the alert of a closed app gets the visitor and decides like the app itself', async () => {
  const { request, listen, visitor, unit, tenant, neighbour, guard } = setUp();
  const item = { id: visitor.id, apartment_id: unit.society_id };
  assert.equal((await attempt(request('user', VISITOR_ALERT_URL, item, neighbour))).error, true);
  const { data } = await request('user', VISITOR_ALERT_URL, item, tenant);
  assert.deepEqual([data.name, data.flat_number, data.is_verify_unit], ['Ravi Kumar', 'A 101', 1]);
  assert.equal(data.action_url, '/api/user/visitor/alert/answer');

  await request('user', VISITOR_ALERT_ANSWER_URL, { ...item, event: 'accept' }, tenant);
  assert.equal(guard.heard[0].status, '2');
  // Another phone of the household that was away stays quiet.
  await assert.rejects(request('user', VISITOR_ALERT_URL, item, tenant), {
    message: 'This visitor is no longer waiting.',
  });
  assert.deepEqual(listen(tenant.person), []);
});
