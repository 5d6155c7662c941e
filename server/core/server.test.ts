import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { pathFor, type Endpoint } from '../../protocol/endpoint.ts';
import { GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../protocol/security/gates.ts';
import { startServer, testServer } from '../testing.ts';

type Posted = { method?: string; headers?: Record<string, string>; body?: BodyInit };
const httpRequest = (path: string, posted?: Posted) => new Request(`http://society.test${path}`, posted);
const json = (body: unknown) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: typeof body === 'string' ? body : JSON.stringify(body),
});

test('what was answered once is answered again for the same key, and stored once', async () => {
  const { request, society, admin, enter } = testServer();
  const token = enter(admin(society()));
  const other = enter(admin(society()));
  const save = (as: string) =>
    request('admin', GATE_NUMBER_SAVE_URL, { name: 'Main gate' }, { token: as, key: 'one press' });
  assert.deepEqual(await save(token), await save(token));
  await save(other);
  for (const as of [token, other])
    assert.equal((await request('admin', GATE_NUMBER_LIST_URL, {}, { token: as })).total, 1);
});

test('a request that makes no sense gets a clear answer, changes nothing, and the server lives on', async () => {
  const { fetch, request, society, admin, enter } = testServer();
  const token = enter(admin(society()));
  const save = pathFor(GATE_NUMBER_SAVE_URL, 'admin');
  const huge = new FormData();
  huge.append('token', token);
  huge.append('image', new File([new Uint8Array(50 * 1024 * 1024)], 'big.jpg'));
  const cases: [path: string, sent: Posted | undefined, message: string][] = [
    [save, json('{"name": "half'), "The request can't be read."],
    [save, json('["a", "list"]'), "The request can't be read."],
    [save, json({ token, name: { $ne: 1 } }), "Gate Number can't be read."],
    [
      save,
      { method: 'POST', headers: { 'Content-Type': 'multipart/form-data; boundary=x' }, body: 'x' },
      "The request can't be read.",
    ],
    [save, { method: 'POST', body: huge as unknown as BodyInit }, 'The file is too large: at most 12 MB.'],
    ['/api/admin/nothing', json({}), 'There is nothing at this address.'],
    ['/uploads/gate/%E0%A4%A', undefined, 'There is nothing at this address.'],
    ['/uploads/%2e%2e/%2e%2e/%2e%2e/package.json', undefined, 'There is nothing at this address.'],
  ];
  for (const [path, sent, message] of cases) {
    const response: any = await (await fetch(httpRequest(path, sent))).json();
    assert.deepEqual(response, { error: true, message }, path);
  }
  assert.equal((await request('admin', GATE_NUMBER_LIST_URL, {}, { token })).total, 0);
});

test('a server that is killed and started again knows everything it had answered', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  const file = join(folder, 'society.db');
  const made = testServer({ file });
  const token = made.enter(made.admin(made.society()));
  made.close();
  t.after(() => rmSync(folder, { recursive: true }));

  async function askAndKill(endpoint: Endpoint, fields: object) {
    const { origin, kill } = await startServer(file);
    const answer = fetch(origin + pathFor(endpoint, 'admin'), json({ ...fields, token }));
    return answer.then(response => response.json() as any).finally(kill);
  }
  await askAndKill(GATE_NUMBER_SAVE_URL, { name: 'Main gate' });
  assert.equal((await askAndKill(GATE_NUMBER_LIST_URL, {})).data[0].name, 'Main gate');
});
