import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GATE_NUMBER_LIST_URL } from '../../../protocol/security/gates.ts';
import { DOWNLOAD_MEMBER_URL } from '../../../protocol/society/members.ts';
import { httpRequest, testServer } from '../../testing.ts';
import { Files } from '../documents/files.ts';

test('an address that does not exist or leads out of its folder is not found', async () => {
  const { fetch } = testServer();
  const cases = [
    ['POST', '/api/admin/nothing'],
    ['GET', '/uploads/gate/%E0%A4%A'],
    ['GET', '/uploads/%2e%2e/%2e%2e/%2e%2e/package.json'],
  ];
  for (const [method, path] of cases) {
    const response = await fetch(new Request(`http://society.test${path}`, { method }));
    assert.deepEqual(await response.json(), { error: true, message: 'There is nothing at this address.' }, path);
  }
});

test('no proxy keeps what is private, and no other site frames our pages', async () => {
  const { db, fetch, enter, admin, society } = testServer({ allowedOrigin: 'http://localhost:8081' });
  db.insert(Files, { path: '/uploads/gate/a.jpg', type: 'image/jpeg', content: new Uint8Array(1) });
  const headerOf = async (name: string, request: Request) => (await fetch(request)).headers.get(name);
  const get = (path: string) => new Request(`http://society.test${path}`);
  const download = httpRequest('admin', DOWNLOAD_MEMBER_URL, { token: enter(admin(society())) });
  assert.match((await headerOf('cache-control', get('/uploads/gate/a.jpg')))!, /^private, max-age/);
  assert.equal(await headerOf('cache-control', download), 'no-store');
  assert.equal(
    await headerOf('content-security-policy', get('/website')),
    "frame-ancestors 'self' http://localhost:8081",
  );
});

test('a flood of requests delays only its sender', async () => {
  const { request, fetch, enter, admin, society } = testServer();
  const token = enter(admin(society()));
  const answered: string[] = [];
  const ask = async (address: string) => {
    await request('admin', GATE_NUMBER_LIST_URL, {}, { token, address });
    answered.push(address);
  };
  await Promise.all(['10.0.0.1', '10.0.0.1', '10.0.0.1', '10.0.0.1', '10.0.0.2'].map(ask));
  assert.ok(answered.indexOf('10.0.0.2') < 3);

  const download = async () => (await fetch(httpRequest('admin', DOWNLOAD_MEMBER_URL, { token }))).status;
  assert.deepEqual(new Set(await Promise.all(Array.from({ length: 30 }, download))), new Set([200]));
});
