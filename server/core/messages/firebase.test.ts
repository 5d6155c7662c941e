import assert from 'node:assert/strict';
import { generateKeyPairSync, verify } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { testServer } from '../../testing.ts';
import { openFirebase } from './firebase.ts';

const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });

/** Stands in for Firebase: gives access to who signs with the right key, and answers messages with these statuses. */
const unregistered = { status: 'NOT_FOUND', details: [{ errorCode: 'UNREGISTERED' }] };
const statuses: (number | [status: number, error: object])[] = [];
const sent: Record<string, unknown>[] = [];
let accesses = 0;
const firebase = createServer(async (request, response) => {
  const body = await text(request);
  if (request.url === '/token') {
    const [head, claims, signature] = new URLSearchParams(body).get('assertion')!.split('.');
    const isSigned = verify(
      'RSA-SHA256',
      Buffer.from(`${head}.${claims}`),
      publicKey,
      Buffer.from(signature, 'base64url'),
    );
    response.statusCode = isSigned ? 200 : 403;
    response.end(JSON.stringify({ access_token: `access ${++accesses}` }));
    return;
  }
  assert.equal(request.url, '/v1/projects/orvella-test/messages:send');
  sent.push({ by: request.headers.authorization, ...JSON.parse(body).message });
  const [status, error] = [statuses.shift() ?? 200].flat() as [number, object?];
  response.statusCode = status;
  response.end(JSON.stringify({ error }));
}).listen(0, '127.0.0.1');
await once(firebase, 'listening');
after(() => firebase.close().closeAllConnections());

const host = `http://127.0.0.1:${(firebase.address() as AddressInfo).port}`;
const account = {
  project_id: 'orvella-test',
  client_email: 'server@orvella.test',
  private_key: privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
  token_uri: `${host}/token`,
};
const notice = { title: 'New bill', message: 'Rs 500 for May' };
const request = { ...notice, request_type: 'gatekeeperrequest', apartment_id: '1', id: '7' };

test('a notice is shown by the phone, a request by the app that it wakes, and one without a title by nobody', async () => {
  const sendPush = openFirebase(account, { host });
  assert.deepEqual([await sendPush('phone', notice), await sendPush('phone', request)], [true, true]);
  const [shown, rung] = sent.splice(0);
  assert.deepEqual([shown.token, shown.by, shown.data], ['phone', 'Bearer access 1', notice]);
  assert.deepEqual(shown.notification, { title: 'New bill', body: 'Rs 500 for May' });
  assert.deepEqual([rung.by, rung.data, rung.notification], ['Bearer access 1', request, undefined]);

  const settled = { type: '26', id: '7', apartment_id: '1' };
  await sendPush('phone', settled);
  const { data, notification, apns } = sent.pop()!;
  assert.deepEqual(
    [data, notification, (apns as { payload: object }).payload],
    [settled, undefined, { aps: { 'content-available': 1 } }],
  );

  await sendPush('phone', { title: 'सूचना'.repeat(100), message: 'पानी बंद रहेगा। '.repeat(500) });
  assert.ok(Buffer.byteLength(JSON.stringify(sent.pop())) < 4096, 'a long notice still fits');
});

test('a message that Firebase could not take is tried again; a phone is forgotten only when Firebase calls it unknown', async t => {
  const log = t.mock.method(console, 'error', () => {});
  const sendPush = openFirebase(account, { host, pause: 0 });
  const invalid = (rest: object) => ({
    status: 'INVALID_ARGUMENT',
    details: [{ errorCode: 'INVALID_ARGUMENT' }],
    ...rest,
  });
  const ofToken = [{ errorCode: 'INVALID_ARGUMENT' }, { fieldViolations: [{ field: 'message.token' }] }];
  const cases: [answers: typeof statuses, taken: boolean | undefined, tries: number, reason?: string][] = [
    [[503, 401, 200], true, 3],
    [[503, 503, 503, 503], undefined, 4, 'status 503'],
    [[404], undefined, 1, 'status 404'],
    [[[404, unregistered]], false, 1, 'UNREGISTERED'],
    [[[400, invalid({ message: 'The registration token is not a valid one' })]], false, 1, 'INVALID_ARGUMENT'],
    [[[400, invalid({ details: ofToken })]], false, 1, 'INVALID_ARGUMENT'],
    [[[400, invalid({ message: 'Message is too big' })]], undefined, 1, 'INVALID_ARGUMENT'],
    [
      [[403, { status: 'PERMISSION_DENIED', details: [{ errorCode: 'SENDER_ID_MISMATCH' }] }]],
      undefined,
      1,
      'SENDER_ID_MISMATCH',
    ],
  ];
  for (const [answers, taken, tries, reason] of cases) {
    statuses.push(...answers);
    assert.equal(await sendPush('phone', { ...notice, type: 'notification', user_id: '12' }), taken, reason);
    assert.equal(sent.splice(0).length, tries);
    const lines = log.mock.calls.map(call => call.arguments[0]);
    log.mock.resetCalls();
    assert.deepEqual(lines, reason ? [`Membership 12 got no push of type notification on a phone: ${reason}`] : []);
  }
});

test('a phone that can’t be forgotten while the database is locked is forgotten after its next push', async t => {
  const log = t.mock.method(console, 'error', () => {});
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  const file = join(folder, 'society.db');
  const server = testServer({ file, sendPush: openFirebase(account, { host }) });
  t.after(() => {
    server.close();
    rmSync(folder, { recursive: true });
  });
  server.db.one`pragma busy_timeout = 10`;
  const person = server.person();
  server.signIn(person, 'phone');
  const phones = () => server.db.value`select count(*) from sessions where app_token = 'phone'`;
  async function push(lines: number) {
    statuses.push([404, unregistered]);
    server.pushes.add(person.id, { ...notice, type: 'notification', user_id: '12' })();
    while (log.mock.callCount() < lines) await wait(10);
    return log.mock.calls.map(call => call.arguments[0]).join('\n');
  }

  const other = new DatabaseSync(file);
  other.exec('begin immediate');
  assert.match(await push(2), /^Membership 12 .*UNREGISTERED\n.*membership 12 .*database is locked$/);
  other.close();
  assert.equal(phones(), 1);
  await push(3);
  assert.equal(phones(), 0);
});
