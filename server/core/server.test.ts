import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { pathFor, type Endpoint } from '../../protocol/endpoint.ts';
import { GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../protocol/security/gates.ts';
import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import { Gates } from '../security/gates.ts';
import { startServer, testServer } from '../testing.ts';
import { handlers } from './answer.ts';
import { AdminRoles, MemberPermissions, Societies } from './records.ts';

type Posted = { method?: string; headers?: Record<string, string>; body?: BodyInit };
const httpRequest = (path: string, posted?: Posted) => new Request(`http://society.test${path}`, posted);
const json = (body: unknown) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: typeof body === 'string' ? body : JSON.stringify(body),
});

/** One request to each address that stands behind a login, with every id that a stranger could try. */
function attempts(token: string | undefined, id: number, fields = {}) {
  const keys = ['id', 'unit_id', 'wing_id', 'user_id', 'role_id', 'permission_id', 'apartment_id'];
  const ids = { unit_status_id: 1, ...Object.fromEntries(keys.map(key => [key, id])), ...fields };
  return handlers
    .filter(({ session }) => session !== 'anyone')
    .map(handler => {
      const path = pathFor(handler.endpoint, handler.role);
      const query = new URLSearchParams({ ...ids, ...(token ? { token } : {}) } as {});
      const sent =
        'keys' in handler.endpoint ? httpRequest(`${path}?${query}`) : httpRequest(path, json({ ...ids, token }));
      return { handler, path, sent };
    });
}

test('no address behind a login answers without a session, or for a session of another role', async () => {
  const { fetch, society, member, person, enter } = testServer();
  const wrong = { admin: 'user', user: 'visitor', visitor: 'worker', worker: 'vendor', vendor: 'admin' } as const;
  const home = society();
  for (const { path, sent } of attempts(undefined, 1)) {
    const response: any = await (await fetch(sent)).json();
    assert.deepEqual([response.error, response.token_not_found], [true, 1], path);
  }
  for (const { handler, path } of attempts(undefined, 1)) {
    if (handler.session === 'person') continue;
    const token = enter(member(home, wrong[handler.role], { person: person() }));
    const sent =
      'keys' in handler.endpoint ? httpRequest(`${path}?token=${token}`) : httpRequest(path, json({ token }));
    assert.equal(((await (await fetch(sent)).json()) as any).error, true, path);
  }
});

test("no address tells or changes anything of another society, whatever ids it's given", async () => {
  const { fetch, db, society, wing, unitsOf, admin, member, person, enter, signIn, visitor } = testServer();
  const hidden = { first_name: 'Hidden', contact: '9876500000' };
  const home = society({ name: 'Hidden' });
  for (const unit of unitsOf(wing(home, { name: 'Hidden', floors: 1, units: 3 }))) {
    member(home, 'user', { ...hidden, unit_id: unit.id, unit_status_id: 1, status: unit.id % 2 });
    admin(home, { ...hidden, permission_id: db.insert(AdminRoles, { society_id: home.id, name: 'Hidden' }) });
    db.insert(Gates, { society_id: home.id, name: 'Hidden' });
    visitor(unit, { name: 'Hidden' });
  }
  const tables = db.all<{ name: string }>`
    select tables.name from sqlite_schema tables, pragma_table_info(tables.name) columns
    where tables.type = 'table' and columns.name = 'society_id'`.map(({ name }) => name);
  const rowsOf = (table: string) =>
    db.all<{ society_id: number; unit_id: number }>(Object.assign([`select * from ${table}`], { raw: [] }));
  const stored = () => [
    db.find(Societies, { id: home.id }),
    ...tables.flatMap(rowsOf).filter(row => row.society_id === home.id || ids.includes(row.unit_id)),
  ];
  const ids = [1, 2, 3];
  const before = stored();

  const other = society({ name: 'Other' });
  const [{ id: unit_id }] = unitsOf(wing(other, { name: 'A', floors: 1, units: 1 }));
  const filled = { name: 'X', first_name: 'X', contact: '9811111111', password: 'secret', status: 1, search: 'Hid' };
  const stranger = person();
  for (const id of ids) {
    for (const fields of [filled, { ...filled, id: '' }, { ...filled, status: 2 }]) {
      for (const [at, { handler }] of attempts('', id).entries()) {
        const place = handler.role === 'admin' ? { permission_id: 1 } : { unit_id, unit_status_id: 1 };
        const inside = member(other, handler.role, { person: stranger, ...place });
        const token = handler.session === 'person' ? signIn(stranger) : enter(inside);
        const { path, sent } = attempts(token, id, fields)[at];
        const answer = await fetch(sent);
        assert.notEqual(answer.status, 500, path);
        assert.doesNotMatch(await answer.text(), /Hidden|9876500000/, path);
        assert.deepEqual(stored(), before, path);
      }
    }
  }
});

test('what the app hides for a missing permission, the server refuses, whatever else is allowed', async () => {
  const { fetch, db, society, admin, member, person, enter } = testServer();
  const home = society();
  const permission_id = db.insert(AdminRoles, { society_id: home.id, name: 'Limited' });
  const owners = db.insert(MemberPermissions, { society_id: home.id, unit_status_id: 1 });
  const limited = [
    ['admin', AdminRoles, permission_id, admin(home, { permission_id })],
    ['user', MemberPermissions, owners, member(home, 'user', { person: person(), unit_status_id: 1 })],
  ] as const;
  for (const [role, table, id, who] of limited)
    for (const { handler, path, sent } of attempts(enter(who), 1)) {
      if (handler.role !== role || handler.permission === undefined) continue;
      const missing = [handler.permission].flat();
      const others = permissionIds[role].filter(other => !missing.includes(other));
      for (const allowed of [[], others]) {
        db.update(table, id, { data: JSON.stringify(completeMap(allowed, 1)) });
        const response: any = await (await fetch(sent.clone())).json();
        assert.equal(response.message, 'You are not allowed to do this.', path);
      }
    }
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
