import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { test, type TestContext } from 'node:test';
import { openServer } from '../requests/server.ts';
import type { Message } from './outbox.ts';

/** A server on a file, and a provider that fails the first `failures` posts. */
async function setUp(t: TestContext, failures: number) {
  t.mock.method(console, 'error', () => {});
  const posts: { id: string; text: string; status: number }[] = [];
  const provider = createServer(async (request, response) => {
    const body = (await json(request)) as { id: string; text: string };
    const status = posts.length < failures ? 503 : 200;
    posts.push({ ...body, status });
    response.writeHead(status, { connection: 'close' }).end();
  }).listen(0, '127.0.0.1');
  await once(provider, 'listening');
  const folder = mkdtempSync(join(tmpdir(), 'outbox-'));
  const file = join(folder, 'society.db');
  const printed: string[] = [];
  let time = Date.now();
  const messageUrl = `http://127.0.0.1:${(provider.address() as AddressInfo).port}/`;
  const open = () => openServer({ file, messageUrl, clock: () => new Date(time), print: line => printed.push(line) });
  let server = open();
  t.after(() => {
    server.close();
    provider.close();
    rmSync(folder, { recursive: true });
  });
  return {
    posts,
    printed,
    send: (...messages: Message[]) => server.transaction(({ send }) => messages.forEach(send)),
    async wait(minutes: number) {
      time += minutes * 60_000;
      await server.outbox.deliver();
    },
    get db() {
      return server.db;
    },
    /** Returns what the file held in between. */
    restart() {
      server.close();
      const stored = readFileSync(file, 'latin1');
      server = open();
      return stored;
    },
  };
}

const mail = { to: 'asha@example.com', subject: 'No water', text: 'No water until noon' };
const code = { to: '+919800000001', subject: 'Code', text: '123456', validMinutes: 10 };

test('a message reaches the provider once, through two failures and a restart, and leaves no text behind', async t => {
  const { posts, printed, send, wait, restart } = await setUp(t, 2);
  // A line break would begin another header of the mail.
  send({ ...mail, subject: 'No\r\nwater' });
  await wait(0);
  await wait(0);
  assert.equal(posts.length, 1);
  assert.ok(restart().includes(mail.text));
  for (const minutes of [1, 1, 60]) await wait(minutes);
  const { id } = posts[0];
  assert.deepEqual(
    posts,
    [503, 503, 200].map(status => ({ id, channel: 'email', ...mail, status })),
  );
  assert.ok(!restart().includes(mail.text));
  assert.deepEqual(printed, []);
});

test('a code that has expired is dropped, other messages are not', async t => {
  const { posts, send, wait } = await setUp(t, 2);
  send(code, mail);
  await wait(0);
  await wait(11);
  assert.deepEqual(
    posts.slice(2).map(({ text }) => text),
    [mail.text],
  );
});

test('a code does not wait behind many other messages', async t => {
  const { posts, send, wait } = await setUp(t, 0);
  send(...Array.from({ length: 60 }, () => mail));
  send(code);
  await wait(0);
  assert.equal(new Set(posts.map(({ id }) => id)).size, 61);
  assert.ok(posts.findIndex(({ text }) => text === code.text) < 20);
});

test('while the disk is full, nobody gets the same message every few seconds', async t => {
  const { posts, db, send, wait } = await setUp(t, 0);
  send(mail);
  db.run`create trigger no_update before update on outbox begin select raise(abort, 'disk is full'); end`;
  db.run`create trigger no_delete before delete on outbox begin select raise(abort, 'disk is full'); end`;
  for (const minutes of [0, 1, 1]) await wait(minutes);
  assert.equal(posts.length, 1);
  db.run`drop trigger no_update`;
  db.run`drop trigger no_delete`;
  await wait(1);
  assert.equal(db.value`select count(*) from outbox`, 0);
});
