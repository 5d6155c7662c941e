import assert from 'node:assert/strict';
import { generateKeyPairSync, verify } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { openFirebase } from './firebase.ts';

const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });

/** Stands in for Firebase: gives access to who signs with the right key, and answers messages with these statuses. */
const statuses: number[] = [];
const sent: Record<string, unknown>[] = [];
let accesses = 0;
const unknown = JSON.stringify({ error: { status: 'NOT_FOUND', details: [{ errorCode: 'UNREGISTERED' }] } });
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
  response.statusCode = statuses.shift() ?? 200;
  response.end(response.statusCode === 404 ? unknown : '{}');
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

test('a message that Firebase could not take is tried again; a phone that is gone is told', async () => {
  const sendPush = openFirebase(account, { host, pause: 0 });
  for (const [answers, isKnown, tries] of [
    [[503, 401, 200], true, 3],
    [[404], false, 1],
  ] as const) {
    statuses.push(...answers);
    assert.equal(await sendPush('phone', notice), isKnown);
    assert.equal(sent.splice(0).length, tries);
  }
});
