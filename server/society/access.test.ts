import assert from 'node:assert/strict';
import { test } from 'node:test';
import { adminMay, completeMap, permissionIds, residentMay } from '../../protocol/permissions.ts';
import { GATE_NUMBER_LIST_URL } from '../../protocol/security/gates.ts';
import { PERMISSION_LIST_URL, PERMISSION_ROLE_SAVE_URL, PERMISSION_SAVE_URL } from '../../protocol/society/access.ts';
import { ADMIN_USER_LIST_URL } from '../../protocol/society/committee.ts';
import { AdminRoles } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';

function setUp() {
  const server = testServer();
  const home = server.society();
  const token = server.enter(server.admin(home));
  const lists = async () => {
    const { unit_status, roles } = (await server.request('admin', PERMISSION_LIST_URL, {}, { token })).data;
    return { owners: JSON.parse(unit_status[0].permission!.data), tenants: unit_status[1].permission!.data, roles };
  };
  const refused = async (role: 'admin' | 'user', endpoint: typeof ADMIN_USER_LIST_URL, as: string) =>
    (await attempt(server.request(role, endpoint, {}, { token: as }))).message?.startsWith('You are not allowed') ??
    false;
  return { ...server, home, token, lists, refused };
}

test('what is taken away from owners is refused at once, to owners alone', async () => {
  const { request, token, home, lists, refused, member, person, enter } = setUp();
  const [owner, tenant] = [1, 3].map(unit_status_id =>
    enter(member(home, 'user', { person: person(), unit_status_id })),
  );
  const before = await lists();
  assert.deepEqual([before.owners.md20, before.owners[`md${residentMay.seeAllDues}`]], [1, 0]);

  const save = (permission: object) =>
    request('admin', PERMISSION_SAVE_URL, { unit_status_id: 1, permission }, { token });
  await save({ ...before.owners, md20: 0, md1: '0', md999: 1 });
  assert.deepEqual(await lists(), { ...before, owners: { ...before.owners, md20: 0, md1: 0 } });
  assert.deepEqual(
    [await refused('user', ADMIN_USER_LIST_URL, owner), await refused('user', ADMIN_USER_LIST_URL, tenant)],
    [true, false],
  );
  await save({ md20: 1 });
  assert.deepEqual((await lists()).owners, { ...before.owners, md1: 0 }, 'the others stay as they were');
});

test('a role is added with what is ticked, and its members get a change at once', async () => {
  const { request, token, home, lists, refused, admin, enter } = setUp();
  const save = (fields: object) => request('admin', PERMISSION_ROLE_SAVE_URL, fields, { token });
  await save({ name: 'Security', permission: { [`md${adminMay.seeGates}`]: 1 } });
  const [unlimited, security] = (await lists()).roles;
  assert.deepEqual(JSON.parse(unlimited.data), completeMap(permissionIds.admin, 1));
  assert.deepEqual(JSON.parse(security.data), {
    ...completeMap(permissionIds.admin, 0),
    [`md${adminMay.seeGates}`]: 1,
  });

  const guard = enter(admin(home, { permission_id: security.id }));
  const gates = GATE_NUMBER_LIST_URL as unknown as typeof ADMIN_USER_LIST_URL;
  assert.equal(await refused('admin', gates, guard), false);
  await save({ ...security, permission: { [`md${adminMay.seeGates}`]: 0 } });
  assert.equal(await refused('admin', gates, guard), true);
  await assert.rejects(request('admin', gates, {}, { token: guard }), /"Manage gates, gate passes and daily helpers"/);
});

test('nobody changes the built-in role, their own, one of another society, or beyond their own rights', async () => {
  const { request, db, token, home, lists, admin, enter, society, wing } = setUp();
  const role = (society_id: number, name: string, ids: readonly number[]) =>
    db.insert(AdminRoles, { society_id, name, data: JSON.stringify(completeMap(ids, 1)) });
  const editor = role(home.id, 'Editor', [adminMay.changePermissions, adminMay.seeBills]);
  const [small, large] = [role(home.id, 'Small', [adminMay.seeBills]), role(home.id, 'Large', permissionIds.admin)];
  const foreign = role(society().id, 'Foreign', []);
  const asEditor = enter(admin(home, { permission_id: editor }));
  const { id: permission_wing_id } = wing(home, { name: 'A', floors: 1, units: 1 });
  const asLimited = enter(admin(home, { permission_id: large, permission_wing_id }));
  const before = await lists();

  const permission = { md144: 0 };
  const cases = [
    [{ id: 1 }, token, /can't be changed/],
    [{ id: foreign }, token, /no longer exists/],
    [{ id: editor }, asEditor, /your own role/],
    [{ id: large, permission: completeMap(permissionIds.admin, 0) }, asEditor, /rights that you don't have/],
    [{ id: small, permission: { [`md${adminMay.deleteBill}`]: 1 } }, asEditor, /rights that you don't have/],
    [{}, asEditor, /not allowed/],
    [{ id: small }, asLimited, /of all wings/],
    [{ name: 'admin' }, token, /a role admin already/],
    [{ name: ' ' }, token, /Role Name is required/],
  ] as const;
  for (const [fields, as, message] of cases)
    await assert.rejects(
      request('admin', PERMISSION_ROLE_SAVE_URL, { name: 'New', permission, ...fields }, { token: as }),
      message,
    );
  await assert.rejects(
    request('admin', PERMISSION_SAVE_URL, { unit_status_id: 1, permission }, { token: asLimited }),
    /of all wings/,
  );
  assert.deepEqual(await lists(), before);
});
