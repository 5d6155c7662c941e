import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PERSONAL_PROFILE_SAVE_URL } from '../../protocol/account/profiles.ts';
import { adminMay, completeMap, permissionIds } from '../../protocol/permissions.ts';
import {
  ADMIN_USER_DELETE_URL,
  ADMIN_USER_LIST_URL,
  ADMIN_USER_SAVE_URL,
  SOCIETY_MEMBER_DD_LIST_URL,
  USER_ROLE_REQUIRED_INFO,
  USER_ROLE_SAVE,
} from '../../protocol/society/committee.ts';
import { MEMBER_SAVE_URL } from '../../protocol/society/members.ts';
import { AdminRoles, Memberships, People } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';

function setUp() {
  const server = testServer();
  const { db, society, wing, unitsOf, member, person, admin, enter, request } = server;
  const home = society();
  const [a, b] = ['A', 'B'].map(name => wing(home, { name, floors: 1, units: 3 }));
  const role = (name: string, ids: readonly number[]) =>
    db.insert(AdminRoles, {
      society_id: home.id,
      name,
      data: JSON.stringify(completeMap(permissionIds.admin, completeMap(ids, 1))),
    });
  const resident = (unit: number, first_name: string, of = a) =>
    member(home, 'user', {
      person: person({ first_name, last_name: '' }),
      unit_id: unitsOf(of)[unit].id,
      unit_status_id: 1,
    });
  const chair = admin(home);
  const token = enter(chair);
  const users = async (as = token) => (await request('admin', ADMIN_USER_LIST_URL, {}, { token: as })).data.users;
  const stored = (id: number) => db.get(Memberships, id);
  return { ...server, home, a, b, role, resident, chair, token, users, stored };
}

test('appointed residents keep their home, and lose only their place on the committee', async () => {
  const { request, enter, token, a, role, resident, users, stored } = setUp();
  const [meera, kabir] = [resident(0, 'Meera'), resident(1, 'Kabir')];
  const homes = [stored(meera.id), stored(kabir.id)];
  const permission_id = role('Treasurer', [adminMay.seeBills, adminMay.seeAdmins]);
  const choices = async () => (await request('admin', SOCIETY_MEMBER_DD_LIST_URL, {}, { token })).data;
  assert.deepEqual(await choices(), [
    { id: meera.id, name: 'A 101 Meera' },
    { id: kabir.id, name: 'A 102 Kabir' },
  ]);

  const selectedItems = [meera.id, kabir.id];
  const post = { permission_id, permission_wing_id: a.id };
  await request('admin', ADMIN_USER_SAVE_URL, { status: 1, selectedItems, ...post }, { token });
  const [, , appointed] = await users();
  assert.deepEqual(
    [appointed.first_name, appointed.flat_number, appointed.role_name, appointed.wing_name],
    ['Meera', 'A 101', 'Treasurer', 'A'],
  );
  assert.deepEqual(await choices(), []);

  const [session, atHome] = [enter(stored(appointed.id)), enter(meera)];
  assert.equal((await users(session)).length, 3);
  await request('admin', ADMIN_USER_DELETE_URL, { id: appointed.id }, { token });
  assert.equal((await attempt(request('admin', ADMIN_USER_LIST_URL, {}, { token: session }))).token_not_found, 1);
  assert.equal((await request('user', ADMIN_USER_LIST_URL, {}, { token: atHome })).data.total, 2);
  assert.deepEqual([stored(meera.id), stored(kabir.id)], homes);
});

test('a place on the committee belongs to whoever has its number, and is not handed over by editing alone', async () => {
  const { request, enter, token, stored, person, admin, home, chair, role } = setUp();
  const [old, next] = [person(), person()];
  const permission_id = role('Editor', [adminMay.seeAdmins, adminMay.editAdminOrGatekeeper]);
  const [colleague, editor] = [admin(home, { person: old, permission_id }), admin(home, { permission_id })];
  const [session, asEditor] = [enter(colleague), enter(editor)];
  const save = async (id: number, contact: string, as = token) =>
    (await request('admin', ADMIN_USER_SAVE_URL, { ...stored(id), contact, status: 2 }, { token: as })).message!;

  await assert.rejects(save(colleague.id, next.contact, asEditor), /rights to delete and to add/);
  await assert.rejects(save(colleague.id, chair.contact), /under "Admin" already/);
  // Under a neighbour's number they would get whatever role the neighbour is given later.
  await assert.rejects(save(editor.id, next.contact, asEditor), /number that you log in with/);
  await assert.rejects(save(chair.id, '9000000000'), /number that you log in with/);
  assert.deepEqual([stored(colleague.id), stored(editor.id), stored(chair.id)], [colleague, editor, chair]);

  assert.match(await save(colleague.id, next.contact), /both numbers have been told/);
  const moved = { person_id: next.id, contact: next.contact, last_login: '' };
  assert.deepEqual({ ...stored(colleague.id) }, { ...colleague, ...moved });
  assert.equal((await attempt(request('admin', ADMIN_USER_LIST_URL, {}, { token: session }))).token_not_found, 1);
});

test("an admin's own number changes in the profile, and one that has an account as that says", async () => {
  const { db, request, enter, signIn, token, stored, person, member, chair, a, home, unitsOf } = setUp();
  const login = db.get(People, chair.person_id!);
  const next = person({ contact: '9811111111' });
  const flat = member(home, 'user', { person: login, unit_id: unitsOf(a)[0].id, unit_status_id: 1 });
  const profile = { first_name: 'Asha', contact: next.contact };
  const correctHome = (as: string) => request('admin', MEMBER_SAVE_URL, { id: flat.id, ...profile }, { token: as });
  await assert.rejects(correctHome(token), /under My Properties, in the Profile/);
  await assert.rejects(
    request('user', PERSONAL_PROFILE_SAVE_URL, profile, { token: signIn(login) }),
    /add that number under "Admin", log in with it, delete your old entry there, and correct your home/,
  );

  const seat = { ...profile, permission_id: chair.permission_id, status: 2 };
  await request('admin', ADMIN_USER_SAVE_URL, seat, { token });
  const asNext = enter(db.find(Memberships, { role: 'admin', person_id: next.id })!);
  await assert.rejects(correctHome(asNext), /delete the older entry there first/);
  await request('admin', ADMIN_USER_DELETE_URL, { id: chair.id }, { token: asNext });
  await correctHome(asNext);
  assert.equal(stored(flat.id).person_id, next.id);
});

test('a resident gets a committee role and gives it back', async () => {
  const { request, token, users, role, resident, stored } = setUp();
  const meera = resident(0, 'Meera');
  const [secretary, guest] = [role('Secretary', permissionIds.admin), role('Guest', [])];
  const save = (type_request: number, permission_id: number) =>
    request('admin', USER_ROLE_SAVE, { ...meera, permission_id, permission_wing_id: 0, type_request }, { token });
  const roles = async () => (await users()).map(user => user.role_name).sort();

  await save(3, secretary);
  assert.deepEqual(await roles(), ['Admin', 'Secretary']);
  await save(3, guest);
  assert.deepEqual(await roles(), ['Admin', 'Guest']);
  await save(4, guest);
  assert.deepEqual(await roles(), ['Admin']);
  await assert.rejects(save(4, guest), /has no admin role/);
  assert.deepEqual(stored(meera.id), meera);
});

test('adding, changing and removing a committee member are allowed one by one', async () => {
  const { request, enter, home, admin, role } = setUp();
  const ids = [adminMay.addAdminOrGatekeeper, adminMay.editAdminOrGatekeeper, adminMay.deleteAdminOrGatekeeper];
  const permission_id = role('Guest', []);
  for (const missing of ids) {
    const others = permissionIds.admin.filter(id => id !== missing);
    const token = enter(admin(home, { permission_id: role('Others', others) }));
    const colleague = { ...admin(home, { permission_id }), status: 2 };
    const added = { ...colleague, id: undefined, contact: String(9_700_000_000 + missing) };
    const response = [
      await attempt(request('admin', ADMIN_USER_SAVE_URL, added, { token })),
      await attempt(request('admin', ADMIN_USER_SAVE_URL, colleague, { token })),
      await attempt(request('admin', ADMIN_USER_DELETE_URL, colleague, { token })),
    ];
    const refused = response.map(({ message }) => message?.startsWith('You are not allowed to do this.'));
    const isMissing = ids.map(id => id === missing);
    assert.deepEqual([refused, response.map(({ error = false }) => error)], [isMissing, isMissing]);
  }
});

test('the committee can neither lose its last unlimited member nor be taken over', async () => {
  const { db, request, enter, token, home, a, b, role, resident, admin, chair, users, society, wing } = setUp();
  const may = [adminMay.seeAdmins, adminMay.addAdminOrGatekeeper, adminMay.editAdminOrGatekeeper];
  const [all, some] = [role('Everything', permissionIds.admin), role('Some', may)];
  const [equal, limited] = [
    admin(home, { permission_id: all }),
    admin(home, { permission_id: some, permission_wing_id: a.id }),
  ];
  const [asEqual, asLimited] = [enter(equal), enter(limited)];
  const [meera, kabir] = [resident(0, 'Meera'), resident(0, 'Kabir', b)];
  const chairsFlat = resident(1, chair.first_name);
  db.update(Memberships, chairsFlat.id, { person_id: chair.person_id });
  const elsewhere = admin(society());
  const foreignWing = wing(society(), { name: 'X', floors: 1, units: 1 });
  const before = await users();

  const post = (permission_id: number, permission_wing_id = 0) => ({ permission_id, permission_wing_id, status: 2 });
  const typed = { first_name: 'Ravi', contact: '9812345678' };
  const cases = [
    [ADMIN_USER_DELETE_URL, { id: chair.id }, token, /your own role/],
    [ADMIN_USER_SAVE_URL, { ...chair, ...post(some) }, token, /your own role/],
    [ADMIN_USER_DELETE_URL, { id: chair.id }, asEqual, /at least one/],
    [ADMIN_USER_SAVE_URL, { ...chair, ...post(all) }, asEqual, /at least one/],
    [MEMBER_SAVE_URL, { id: chairsFlat.id, contact: typed.contact }, asEqual, /at least one/],
    [ADMIN_USER_SAVE_URL, { ...typed, ...post(all, a.id) }, asLimited, /^Role: please choose/],
    [ADMIN_USER_SAVE_URL, { ...typed, ...post(some, b.id) }, asLimited, /^Wing: please choose/],
    [ADMIN_USER_SAVE_URL, { ...typed, ...post(some) }, asLimited, /^Wing: please choose/],
    [ADMIN_USER_SAVE_URL, { ...chair, ...post(some, a.id), ...typed }, asLimited, /rights that you don't have/],
    [ADMIN_USER_SAVE_URL, { ...post(some, a.id), status: 1, selectedItems: [kabir.id] }, asLimited, /choose from the/],
    [USER_ROLE_SAVE, { id: kabir.id, type_request: 3, ...post(some, a.id) }, asLimited, /another wing/],
    [ADMIN_USER_DELETE_URL, { id: equal.id }, asLimited, /not allowed/],
    [USER_ROLE_SAVE, { id: meera.id, type_request: 4, ...post(some) }, token, /no admin role/],
    [ADMIN_USER_SAVE_URL, { ...typed, ...post(some, foreignWing.id) }, token, /^Wing: please choose/],
    [ADMIN_USER_SAVE_URL, { ...typed, ...post(some), contact: equal.contact }, token, /on the committee already/],
    [ADMIN_USER_DELETE_URL, { id: elsewhere.id }, token, /no longer exists/],
    [ADMIN_USER_DELETE_URL, { id: meera.id }, token, /no longer exists/],
  ] as const;
  for (const [endpoint, fields, as, message] of cases)
    await assert.rejects(request('admin', endpoint as typeof ADMIN_USER_SAVE_URL, fields, { token: as }), { message });
  assert.deepEqual(await users(), before);

  const offered = await request('admin', USER_ROLE_REQUIRED_INFO, {}, { token: asLimited });
  assert.deepEqual([offered.roles, offered.wings], [[{ id: some, name: 'Some' }], [{ id: a.id, name: 'A' }]]);
  const changeable = (await users(asLimited)).filter(user => user.may_change);
  assert.deepEqual(
    changeable.map(({ id }) => id),
    [limited.id],
  );
});
