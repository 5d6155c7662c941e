import assert from 'node:assert/strict';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { pathFor } from '../../protocol/endpoint.ts';
import { GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../protocol/gates.ts';
import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import { testServer } from '../testing.ts';
import { handlers } from './answer.ts';

type Posted = { method?: string; headers?: Record<string, string>; body?: BodyInit };
const request = (path: string, posted?: Posted) => new Request(`http://society.test${path}`, posted);
const json = (body: unknown) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: typeof body === 'string' ? body : JSON.stringify(body),
});

/** One request to each address that stands behind a login, with every id that a stranger could try. */
function attempts(token: string | undefined, id: number) {
  const ids = Object.fromEntries(
    ['id', 'unit_id', 'wing_id', 'user_id', 'unit_status_id', 'role_id'].map(key => [key, id]),
  );
  return handlers
    .filter(({ session }) => session !== 'anyone')
    .map(handler => {
      const path = pathFor(handler.endpoint, handler.role);
      const query = new URLSearchParams({ ...ids, ...(token ? { token } : {}) } as Record<string, string>);
      const sent = 'keys' in handler.endpoint ? request(`${path}?${query}`) : request(path, json({ ...ids, token }));
      return { handler, path, sent };
    });
}

test('no address behind a login answers without a session, or for a session of another role', async () => {
  const { fetch, society, member, person, enter } = testServer();
  const wrong = { admin: 'user', user: 'visitor', visitor: 'worker', worker: 'vendor', vendor: 'admin' } as const;
  const home = society();
  for (const { path, sent } of attempts(undefined, 1)) {
    const told: any = await (await fetch(sent)).json();
    assert.deepEqual([told.error, told.token_not_found], [true, 1], path);
  }
  for (const { handler, path } of attempts(undefined, 1)) {
    if (handler.session === 'person') continue;
    const token = enter(member(home, wrong[handler.role], { person: person() }));
    const sent = 'keys' in handler.endpoint ? request(`${path}?token=${token}`) : request(path, json({ token }));
    assert.equal(((await (await fetch(sent)).json()) as any).error, true, path);
  }
});

test('what the app hides for a missing permission, the server refuses, whatever else is allowed', async () => {
  const { fetch, db, society, admin, member, person, enter } = testServer();
  const home = society();
  const permission_id = db.insert('admin_roles', { society_id: home.id, name: 'Limited' });
  const owners = db.insert('member_permissions', { society_id: home.id, unit_status_id: 1 });
  const limited = [
    ['admin', 'admin_roles', permission_id, admin(home, { permission_id })],
    ['user', 'member_permissions', owners, member(home, 'user', { person: person(), unit_status_id: 1 })],
  ] as const;
  for (const [role, table, id, who] of limited)
    for (const { handler, path, sent } of attempts(enter(who), 1)) {
      if (handler.role !== role || handler.permission === undefined) continue;
      const missing = [handler.permission].flat();
      const others = permissionIds[role].filter(other => !missing.includes(other));
      for (const allowed of [[], others]) {
        db.update(table, id, { data: JSON.stringify(completeMap(allowed, 1)) });
        const told: any = await (await fetch(sent.clone())).json();
        assert.equal(told.message, 'You are not allowed to do this.', path);
      }
    }
});

test('what was answered once is answered again for the same key, and stored once', async () => {
  const { ask, society, admin, enter } = testServer();
  const token = enter(admin(society()));
  const other = enter(admin(society()));
  const save = (as: string) =>
    ask('admin', GATE_NUMBER_SAVE_URL, { name: 'Main gate' }, { token: as, key: 'one press' });
  assert.deepEqual(await save(token), await save(token));
  await save(other);
  for (const as of [token, other]) assert.equal((await ask('admin', GATE_NUMBER_LIST_URL, {}, { token: as })).total, 1);
});

test('a request that makes no sense gets a clear answer, changes nothing, and the server lives on', async () => {
  const { fetch, ask, society, admin, enter } = testServer();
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
    const told: any = await (await fetch(request(path, sent))).json();
    assert.deepEqual(told, { error: true, message }, path);
  }
  assert.equal((await ask('admin', GATE_NUMBER_LIST_URL, {}, { token })).total, 0);
});

test('a server that is opened again on its file knows everything it had answered', async () => {
  const file = join(mkdtempSync(join(tmpdir(), 'orvella-')), 'society.db');
  const first = testServer({ file });
  const token = first.enter(first.admin(first.society()));
  await first.ask('admin', GATE_NUMBER_SAVE_URL, { name: 'Main gate' }, { token });
  // Not closed: it may have been killed.
  const { data } = await testServer({ file }).ask('admin', GATE_NUMBER_LIST_URL, {}, { token });
  assert.deepEqual(
    data.map(({ name }) => name),
    ['Main gate'],
  );
});
