import assert from 'node:assert/strict';
import { test } from 'node:test';
import { browserToken, PUSH_STREAM, type PushMessage } from '../../protocol/push.ts';
import { testServer } from '../testing.ts';
import { People } from './records.ts';

const app_token = `${browserToken}one`;

function setUp(setup: Parameters<typeof testServer>[0] = {}) {
  const server = testServer(setup);
  const person = server.person();
  const push = (text: string, to = person) => server.pushes.add(to.id, { message: text })();

  /** Listens as a browser does, for as many messages as are expected. */
  async function hear(count: number, after?: string) {
    const body = JSON.stringify({ app_token, after });
    const sent = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body };
    const response = await server.fetch(new Request(`http://society.test${PUSH_STREAM}`, sent));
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
  return { ...server, person, push, hear };
}
const texts = (heard: PushMessage[]) => heard.map(({ message }) => message);

test('a browser hears what it missed, and what comes while it listens, each once', async () => {
  const { push, hear, signIn, person } = setUp();
  signIn(person, app_token);
  push('first');
  push('second');
  const [first] = await hear(2);
  const rest = hear(2, first.message_id);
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
  signIn(next, app_token);
  push('for the next one', next);
  assert.deepEqual(texts(await hear(1)), ['for the next one']);

  signIn(first, app_token);
  push('for one who never logged out', next);
  push('for the last one');
  assert.deepEqual(texts(await hear(2)), ['private', 'for the last one']);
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

test('a phone is reached through its push service until that has forgotten it', async () => {
  const sent: string[] = [];
  const sendPush = async (phone: string) => sent.push(phone) === 1;
  const { push, signIn, person } = setUp({ sendPush });
  signIn(person, 'phone');
  for (const text of ['one', 'two', 'three']) {
    push(text);
    await new Promise(setImmediate);
  }
  assert.deepEqual(sent, ['phone', 'phone']);
});

test('what nobody listens to does not pile up', async () => {
  const { push, db, signIn, person } = setUp();
  signIn(person, app_token);
  for (let count = 0; count < 60; count++) push(String(count));
  assert.equal(db.value`select count(*) from pushes`, 50);
  assert.equal(db.value`select message ->> 'message' from pushes order by id desc`, '59');
});
