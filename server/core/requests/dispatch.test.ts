import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { download, post, type ApiResponse } from '../../../protocol/endpoint.ts';
import { GATE_NUMBER_LIST_URL } from '../../../protocol/security/gates.ts';
import { Gates } from '../../security/gate-records.ts';
import { attempt, httpRequest, testServer } from '../../testing.ts';
import { Refusal } from '../refusal.ts';
import { Memberships } from '../society/records.ts';
import { answer, answerAnyone, answerDownload, type MemberCall } from './answer.ts';

const PROMISED = post<object, ApiResponse>('test/promised');
const PREPARED = post<object, ApiResponse>('test/prepared');
const SLOW = post<object, ApiResponse>('test/slow');
const SLOW_FILE = download('test/slow-file', []);
const SLOW_IMPORT = post<object, ApiResponse>('test/slow-import');
const SLOW_LIST = post<object, ApiResponse>('test/slow-list');

function addGate({ db, society, send }: MemberCall, name: string) {
  db.insert(Gates, { society_id: society.id, name });
  send({ to: 'the guard', subject: '', text: name });
  return { message: name };
}

const refuseLater = () => Promise.reject(new Refusal('No.'));
// @ts-expect-error A handler returns no promise.
answer('admin', PROMISED, {}, call => Promise.resolve(addGate(call, 'Main')).then(refuseLater));

/** One for each preparation that has begun. */
let gateway: PromiseWithResolvers<string>[] = [];
answer('admin', PREPARED, { prepare: () => gateway[gateway.push(Promise.withResolvers()) - 1].promise }, addGate);

function holdUp() {
  for (const until = performance.now() + 30; performance.now() < until;);
  return {};
}
answer('admin', SLOW, {}, call => {
  holdUp();
  return addGate(call, 'Slow');
});
answerDownload('admin', SLOW_FILE, {}, () => ({ ...holdUp(), name: 'slow.txt', bytes: Buffer.from('') }));
answer('admin', SLOW_IMPORT, { prepare: () => setImmediate() }, holdUp);
answerAnyone('admin', SLOW_LIST, {}, holdUp);

function setUp(setup?: Parameters<typeof testServer>[0]) {
  gateway = [];
  const server = testServer(setup);
  const member = server.admin(server.society());
  const token = server.enter(member);
  const gates = async () => (await server.request('admin', GATE_NUMBER_LIST_URL, {}, { token })).total;
  const prepared = (key?: string) => server.request('admin', PREPARED, {}, { token, key });
  const untilAsked = async (times: number) => {
    while (gateway.length < times) await setImmediate();
  };
  return { ...server, member, token, gates, prepared, untilAsked };
}

test('an async handler, and a second one for an address, stop the start', () => {
  // @ts-expect-error A handler is not async.
  assert.throws(() => answer('admin', post('test/async'), {}, async () => ({})), /is async/);
  assert.throws(() => answer('admin', post('gates/all'), {}, () => ({})), /gates\/all has two handlers/);
});

test('a handler that returns a promise fails, also on the retry, and leaves nothing', async t => {
  t.mock.method(console, 'error', () => {});
  const { request, token, gates, outbox } = setUp();
  for (const _try of [1, 2])
    assert.equal((await attempt(request('admin', PROMISED, {}, { token, key: 'press' }))).error, true);
  assert.deepEqual([await gates(), outbox.messages], [0, []]);
});

test('a preparation holds up nobody, and runs once however often its request is repeated', async () => {
  const { prepared, gates, untilAsked, request } = setUp();
  assert.equal((await attempt(request('admin', PREPARED, {}))).token_not_found, 1);
  const tries = [prepared('press'), prepared('press')];
  await untilAsked(1);
  assert.equal(await gates(), 0);
  gateway[0].resolve('Order 7');
  const responses = [...(await Promise.all(tries)), await prepared('press')];
  assert.deepEqual(responses, Array(3).fill({ message: 'Order 7' }));
  assert.deepEqual([gateway.length, await gates()], [1, 1]);
});

test('nothing is stored when the preparation fails, or when the session ends meanwhile', async () => {
  const { prepared, untilAsked, db, member } = setUp();
  const failing = attempt(prepared('press'));
  await untilAsked(1);
  gateway[0].reject(new Refusal('The gateway is down.'));
  assert.equal((await failing).message, 'The gateway is down.');

  const retry = attempt(prepared('press'));
  await untilAsked(2);
  db.delete(Memberships, member.id);
  gateway[1].resolve('Order 8');
  assert.equal((await retry).token_not_found, 1);
  assert.deepEqual(db.findAll(Gates, {}), []);
});

test('whoever has held up all others for long waits, nobody else does, and a press that is repeated counts once', async () => {
  const { request, fetch, enter, admin, member, society, db } = setUp({ timeShare: 10 });
  const [greedy, modest] = [enter(member), enter(admin(society()))];
  const answered: string[] = [];
  const ask = async (name: string, token: string, key = name) => {
    await request('admin', SLOW, {}, { token, key });
    answered.push(name);
  };
  const began = performance.now();
  await ask('first', greedy);
  await Promise.all([ask('second', greedy), ask('second again', greedy, 'second'), ask('modest', modest)]);
  assert.deepEqual(answered, ['first', 'modest', 'second', 'second again']);
  assert.ok(performance.now() - began > 250);
  assert.equal(db.findAll(Gates, {}).length, 3);

  await ask('third', greedy);
  const crowd = Array.from({ length: 12 }, () => fetch(httpRequest('admin', GATE_NUMBER_LIST_URL, { token: greedy })));
  const statuses = (await Promise.all(crowd)).map(({ status }) => status);
  assert.deepEqual(statuses.toSorted(), [...Array(10).fill(200), 503, 503]);
});

test('nor do many requests at once get round it: for files, with a preparation, or outside of a society', async () => {
  const { fetch, enter, admin, society } = setUp({ timeShare: 10 });
  for (const endpoint of [SLOW_FILE, SLOW_IMPORT, SLOW_LIST]) {
    const token = enter(admin(society()));
    const began = performance.now();
    await Promise.all([1, 2, 3].map(() => fetch(httpRequest('admin', endpoint, { token }))));
    assert.ok(performance.now() - began > 450, Object.values(endpoint.paths)[0]);
  }
});
