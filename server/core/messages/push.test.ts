import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LOGOUT_URL } from '../../../protocol/account/login.ts';
import { browserToken, PUSH_STREAM, type PushMessage } from '../../../protocol/push.ts';
import { testServer } from '../../testing.ts';
import { People } from '../society/records.ts';

const app_token = `${browserToken}one`;

function setUp(setup: Parameters<typeof testServer>[0] = {}) {
  const server = testServer(setup);
  const person = server.person();
  const push = (text: string, to = person) => server.pushes.add(to.id, { message: text })();

  function listen(token?: string, after?: string) {
    const body = JSON.stringify({ token, app_token, after });
    const sent = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body };
    return server.fetch(new Request(`http://society.test${PUSH_STREAM}`, sent));
  }

  /** Listens as a browser does, for as many messages as are expected. */
  async function hear(token: string, count: number, after?: string) {
    const response = await listen(token, after);
    const heard: PushMessage[] = [];
    for await (const chunk of response.body!.pipeThrough(new TextDecoderStream())) {
      heard.push(
        ...chunk
          .split('\n')
          .filter(Boolean)
          .map(line => JSON.parse(line)),
      );
      if (heard.length >= count) break;
    }
    return heard;
  }
  return { ...server, person, push, listen, hear };
}
const texts = (heard: PushMessage[]) => heard.map(({ message }) => message);

test('a browser hears what it missed, and what comes while it listens, each once', async () => {
  const { push, hear, signIn, person } = setUp();
  const token = signIn(person, app_token);
  push('first');
  push('second');
  const [first] = await hear(token, 2);
  const rest = hear(token, 2, first.message_id);
  await new Promise(resolve => setTimeout(resolve, 20));
  push('third');
  assert.deepEqual(texts(await rest), ['second', 'third']);
});

test('only who is signed in on a device is heard there', async () => {
  const { push, hear, db, signIn, person, person: first } = setUp();
  signIn(first, app_token);
  push('private');
  db.run`delete from sessions`;
  push('after the logout');
  const next = { ...person, id: db.insert(People, { first_name: 'Next' }) };
  const ofNext = signIn(next, app_token);
  push('for the next one', next);
  assert.deepEqual(texts(await hear(ofNext, 1)), ['for the next one']);

  const ofFirst = signIn(first, app_token);
  push('for one who never logged out', next);
  push('for the last one');
  assert.deepEqual(texts(await hear(ofFirst, 2)), ['private', 'for the last one']);
});

test('a stream needs a session, hears only its own device, and ends with the session', async () => {
  const { request, listen, push, signIn, person, db, endStreams } = setUp();
  assert.match(await (await listen()).text(), /"token_not_found":1/);
  assert.match(await (await listen(signIn(person, 'phone'))).text(), /Only browsers/);

  const next = { ...person, id: db.insert(People, { first_name: 'Next' }) };
  const elsewhere = await listen(signIn(next, `${browserToken}other`));
  const token = signIn(person, app_token);
  const [loggedOut, replaced] = [await listen(token), await listen(signIn(person, app_token))];
  push('one');
  await request('admin', LOGOUT_URL, {}, { token });
  push('two');
  signIn(next, app_token);
  push('three', next);
  const heardOn = async (stream: Response) => (await stream.text()).match(/one|two|three/g);
  assert.deepEqual([await heardOn(loggedOut), await heardOn(replaced)], [['one'], ['one', 'two']]);
  endStreams();
  assert.deepEqual(await heardOn(elsewhere), ['three']);
});

test('a session and a person keep only their newest streams, and none that is not read', async () => {
  const { listen, push, signIn, person } = setUp();
  const token = signIn(person, app_token);
  const streams: Response[] = [];
  for (let count = 0; count < 5; count++) streams.push(await listen(token));
  // The phones of a large family.
  for (let count = 0; count < 28; count++) streams.push(await listen(signIn(person, app_token)));
  for (let count = 0; count < 200; count++) push('news');
  const heard = await Promise.all(streams.map(async stream => (await stream.text()).includes('news')));
  assert.deepEqual(heard, [false, false, false, ...Array(30).fill(true)]);
});

test('a stream that could not open on a full or damaged disk is not left behind', async t => {
  t.mock.method(console, 'error', () => {});
  const { db, listen, push, signIn, person } = setUp();
  const token = signIn(person, app_token);
  push('heard');
  const heard = db.value<number>`select id from pushes`;
  const statuses: number[] = [];
  async function open(times: number) {
    for (let count = 0; count < times; count++) statuses.push((await listen(token, String(heard))).status);
  }
  db.run`create trigger full before delete on pushes begin select raise(abort, 'disk is full'); end`;
  await open(4);
  db.run`drop trigger full`;
  const reading = t.mock.method(db, 'all', () => {
    throw new Error('disk I/O error');
  });
  await open(4);
  reading.mock.restore();
  await open(1);
  assert.deepEqual(statuses, [...Array(8).fill(500), 200]);
});

test('what happened at the gate an hour ago is not told as if it were now', t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const { pushes, signIn, person } = setUp();
  signIn(person, app_token);
  for (const type of ['20', '21', 'notification']) pushes.add(person.id, { type })();
  const missedAfter = (minutes: number) => {
    t.mock.timers.tick(minutes * 60_000);
    const types: string[] = [];
    pushes.listen(app_token, ({ type }) => types.push(type))();
    return types;
  };
  assert.deepEqual(missedAfter(1), ['20', '21', 'notification']);
  assert.deepEqual(missedAfter(60), ['notification']);
});

test('a phone is reached until its push service has forgotten it, and we could note that', async t => {
  const log = t.mock.method(console, 'error', () => {});
  const sent: string[] = [];
  const sendPush = async (phone: string) => sent.push(phone) === 1;
  const { db, push, signIn, person } = setUp({ sendPush });
  signIn(person, 'phone');
  const neighbour = { ...person, id: db.insert(People, { first_name: 'Next' }) };
  signIn(neighbour, 'another phone');
  db.run`create trigger busy before update on sessions begin select raise(abort, 'database is locked'); end`;
  for (const text of ['one', 'two', 'three', 'four']) {
    if (text === 'three') db.run`drop trigger busy`;
    push(text);
    await new Promise(setImmediate);
  }
  push('for the neighbour', neighbour);
  assert.deepEqual(sent, ['phone', 'phone', 'phone', 'another phone']);
  assert.equal(log.mock.callCount(), 1);
});

test('whoever only reads pushes on their phone stays signed in there', async () => {
  let now = Date.parse('2027-01-01');
  const sendPush = async (phone: string) => phone === 'in use' || undefined;
  const { db, push, signIn, person, runJobs } = setUp({ sendPush, clock: () => new Date(now) });
  for (const phone of ['in use', 'in a drawer']) signIn(person, phone);
  for (let month = 0; month < 12; month++) {
    now += 31 * 24 * 3600_000;
    push('News');
    await new Promise(setImmediate);
    await runJobs();
  }
  assert.deepEqual(
    db.all<{ app_token: string }>`select app_token from sessions`.map(session => session.app_token),
    ['in use'],
  );
});

test('many pushes leave a few at a time, and a visitor at the gate does not wait behind them', async () => {
  const sent: string[] = [];
  const service = Promise.withResolvers<boolean>();
  const { pushes, person, push, signIn } = setUp({
    sendPush: (_, { message }) => (sent.push(message), service.promise),
  });
  signIn(person, 'phone');
  for (let count = 0; count < 200; count++) push('News');
  pushes.add(person.id, { type: '20', message: 'Visitor' })();
  assert.deepEqual([sent.length < 100, sent.at(-1)], [true, 'Visitor']);

  service.resolve(true);
  await new Promise(setImmediate);
  assert.equal(sent.length, 201);
});

test('what nobody listens to does not pile up', async () => {
  const { push, pushes, db, signIn, person } = setUp();
  const neighbour = { ...person, id: db.insert(People, { first_name: 'Next' }) };
  signIn(neighbour, `${browserToken}other`);
  push('Visitor', neighbour);
  signIn(person, app_token);
  for (let count = 0; count < 60; count++) push(String(count));
  assert.equal(db.value`select count(*) from pushes`, 51);
  assert.equal(db.value`select message ->> 'message' from pushes order by id desc`, '59');
  pushes.dropHeard(app_token, Number.MAX_SAFE_INTEGER);
  assert.equal(db.value`select group_concat(message ->> 'message') from pushes`, 'Visitor');
});
