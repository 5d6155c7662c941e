import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GUARD_DASHBOARD_URL } from '../../protocol/gatekeeper/dashboard.ts';
import {
  MEMEBER_DETAILS_URL,
  VISITOR_ADD_REQUIRED_INFO_URL,
  VISITOR_MEMBER_SEARCH,
  VISITOR_OUT_SAVE_URL,
  VISITOR_QUEUE_LIST_URL,
  VISITOR_SAVE_URL,
} from '../../protocol/gatekeeper/entries.ts';
import { VEHICLE_LIST_URL } from '../../protocol/security/vehicles.ts';
import {
  VISITOR_DETAILS_URL,
  VISITOR_LIST_URL,
  VISITOR_PDF_DOWNLOAD_URL,
  VISITOR_SETTINGS_SAVE_URL,
  VISITOR_ST_URL,
  VISITOR_STATUS_UPDATE_URL,
} from '../../protocol/security/visitors.ts';
import { DASHBOARD_SAVE_URL } from '../../protocol/shell/dashboards.ts';
import { readWing } from '../../protocol/units.ts';
import { unreadOf } from '../core/messages/notify.ts';
import { AdminRoles, Memberships, Units } from '../core/society/records.ts';
import { Visitors } from '../gatekeeper/visitor-records.ts';
import { attempt, httpRequest, readDocument, testServer } from '../testing.ts';
import { Gates } from './gate-records.ts';
import { Attendance, StaffLinks } from './staff-records.ts';

/** A 101 is rented, A 102 has its owner, and A 103 is unsold. */
function setUp() {
  const server = testServer({ clock: () => new Date('2027-03-10T06:30:00Z') });
  const { db, request } = server;
  const society = server.society();
  const [rented, owned, empty] = server.unitsOf(server.wing(society, { name: 'A', floors: 1, units: 3 }));
  db.update(Units, rented.id, { status: 3 });
  db.update(Units, empty.id, { status: 2 });
  const join = (role: 'user' | 'visitor', first_name: string, given = {}) => {
    const member = server.member(society, role, { person: server.person({ first_name }), ...given });
    return { ...member, token: server.enter(member) };
  };
  const landlord = join('user', 'Olga', { unit_id: rented.id, unit_status_id: 1 });
  const tenant = join('user', 'Tara', { unit_id: rented.id, unit_status_id: 3 });
  const owner = join('user', 'Nina', { unit_id: owned.id, unit_status_id: 1 });
  const guard = join('visitor', 'Ganesh');
  const admin = { token: server.enter(server.admin(society)) };
  const save = (entry: object = {}) =>
    request('visitor', VISITOR_SAVE_URL, { page: 'new_visitor', unit_id: rented.id, name: 'Ravi', ...entry }, guard);
  const details = async (id: number) => (await request('visitor', VISITOR_DETAILS_URL, { id }, guard)).data;
  const settings = (who: { token: string }, permission: object) =>
    request('user', VISITOR_SETTINGS_SAVE_URL, { permission }, who);
  return {
    ...server,
    society,
    join,
    rented,
    owned,
    empty,
    landlord,
    tenant,
    owner,
    guard,
    admin,
    save,
    details,
    settings,
  };
}

test('a visit to a unit needs a decision, unless its host has waived that', async () => {
  const { save, details, settings, tenant, landlord, empty } = setUp();
  await settings(landlord, { md1: 0, md2: 0 });
  const cases: [entry: object, ofTenant: object, asked: 0 | 1, flat: string][] = [
    [{ page: 'new_visitor', id: 1, status: 2 }, {}, 1, 'A 101'],
    [{ page: 'search_member' }, {}, 1, 'A 101'],
    [{ unit_id: empty.id }, {}, 1, 'A 103'],
    [{ page: 'society_visitor', status: 1 }, {}, 0, ''],
    [{}, { md1: 0 }, 0, 'A 101'],
    [{}, { md1: 0, md2: 1 }, 1, 'A 101'],
  ];
  for (const [entry, ofTenant, asked, flat] of cases) {
    await settings(tenant, ofTenant);
    const { verify_unit, visitor_id } = await save(entry);
    const { is_verify_unit, status, flat_number, total_person } = await details(visitor_id);
    assert.deepEqual(
      [verify_unit, is_verify_unit, status, flat_number, total_person],
      [asked, asked, asked ? 1 : 2, flat, '1'],
      JSON.stringify([entry, ofTenant]),
    );
  }
});

test('an entry keeps its photo and vehicles; a picture comes from our records, never from a posted name', async () => {
  const { save, details, db, fetch } = setUp();
  const image = new File([new Uint8Array([0xff, 0xd8, 0xff, 1])], 'ravi.jpg');
  const first = await details(
    (await save({ image, vehicle_numbers: ['mh 12 a 1', 'KA 5'], vehicle_type_id: [3, 1] })).visitor_id,
  );
  assert.deepEqual(
    first.vehicles!.map(({ number, icon }) => `${icon} ${number}`),
    ['scooter MH 12 A 1', 'car KA 5'],
  );
  assert.equal((await fetch(new Request(`http://society.test/storage${first.image}`))).status, 200);
  assert.equal((await details((await save({ visited_id: first.id, image: '/x' })).visitor_id)).image, first.image);
  assert.equal((await details((await save({ image: first.image })).visitor_id)).image, '');

  const refused = [
    { name: '' },
    { unit_id: 0 },
    { vehicle_numbers: ['KA 5'] },
    { page: 'unit_gate_pass_validate', gate_pass_id: 1 },
  ];
  for (const entry of refused) assert.equal((await attempt(save(entry))).error, true, JSON.stringify(entry));
  assert.equal(db.findAll(Visitors, {}).length, 3);
});

test("a staff entry is the day's attendance, and a unit's helper is no staff", async () => {
  const { save, details, db, society, member } = setUp();
  const link = (kind: 'staff' | 'helper') =>
    db.insert(StaffLinks, {
      society_id: society.id,
      membership_id: member(society, 'worker').id,
      kind,
      image: 'a.jpg',
    });
  const { is_staff, flat_number, image } = await details(
    (await save({ page: 'staff', staff_id: link('staff') })).visitor_id,
  );
  assert.deepEqual([is_staff, flat_number, image], [1, '', '/user/a.jpg']);
  assert.equal((await attempt(save({ page: 'staff', staff_id: link('helper') }))).error, true);
  assert.deepEqual(
    db.findAll(Attendance, {}).map(({ day }) => day),
    ['2027-03-10'],
  );
});

test('the first decision holds, and a later one that differs is refused', async () => {
  const world = setUp();
  const { request, save, details, guard, db, tenant } = world;
  type Step = ['guard' | 'tenant' | 'landlord' | 'owner', status: number, isRefused?: true];
  const cases: [steps: Step[], status: number, by: string, reason: string][] = [
    [
      [
        ['tenant', 2],
        ['guard', 3, true],
      ],
      2,
      'Tara Rao',
      '',
    ],
    [
      [
        ['tenant', 3],
        ['guard', 2, true],
      ],
      3,
      'Tara Rao',
      '',
    ],
    [
      [
        ['guard', 3],
        ['tenant', 2, true],
      ],
      3,
      'Ganesh Rao',
      'Host not reachable',
    ],
    [
      [
        ['tenant', 2],
        ['guard', 2],
      ],
      2,
      'Tara Rao',
      '',
    ],
    [
      [
        ['landlord', 2, true],
        ['owner', 2, true],
        ['guard', 1, true],
      ],
      1,
      '',
      '',
    ],
  ];
  const decide = (id: number, [who, status]: Step) =>
    request(who === 'guard' ? 'visitor' : 'user', VISITOR_STATUS_UPDATE_URL, { id, status, reason_id: 4 }, world[who]);
  for (const [steps, ...expected] of cases) {
    const { visitor_id: id } = await save();
    for (const step of steps) assert.equal((await attempt(decide(id, step))).error, step[2], JSON.stringify(steps));
    const { status, decision_name, reason } = await details(id);
    assert.deepEqual([status, decision_name, reason], expected);
    assert.equal(
      (await attempt(request('visitor', VISITOR_OUT_SAVE_URL, { id }, guard))).error,
      status === 2 ? undefined : true,
    );
  }
  const { data: queue } = await request('visitor', VISITOR_QUEUE_LIST_URL, {}, guard);
  assert.deepEqual(
    queue.map(({ first_name }) => first_name),
    ['Tara'],
  );
  // One request is open, the guard has decided once, and two have left.
  assert.deepEqual(
    unreadOf(db, tenant.id).map(({ id, count }) => `${id}: ${count}`),
    ['20: 1', '22: 1', '25: 2'],
  );

  const { visitor_id: id } = await save();
  const [ofHost, ofGuard] = await Promise.all([attempt(decide(id, ['tenant', 2])), attempt(decide(id, ['guard', 3]))]);
  assert.notEqual(ofHost.error, ofGuard.error);
  assert.equal((await details(id)).status, ofHost.error ? 3 : 2);
});

test('a visit is seen by its host only: not by the landlord, nor by who moves in later', async () => {
  const { request, save, db, join, rented, tenant, landlord } = setUp();
  const { visitor_id: id } = await save();
  const sees = async (who: { token: string }) => [
    (await request('user', VISITOR_LIST_URL, {}, who)).total,
    !(await attempt(request('user', VISITOR_DETAILS_URL, { id }, who))).error,
  ];
  assert.deepEqual(
    [await sees(tenant), await sees(landlord)],
    [
      [1, true],
      [0, false],
    ],
  );
  db.delete(Memberships, tenant.id);
  const next = join('user', 'Nadia', { unit_id: rented.id, unit_status_id: 3 });
  assert.deepEqual(await sees(next), [0, false]);
  assert.equal((await attempt(request('user', VISITOR_STATUS_UPDATE_URL, { id, status: 2 }, next))).error, true);
});

test('a vehicle search shows visitors only to committee members who may see them', async () => {
  const { request, save, db, society, admin, enter, member, person } = setUp();
  await save({ vehicle_numbers: ['KA 5'], vehicle_type_id: [1] });
  const permission_id = db.insert(AdminRoles, { society_id: society.id, name: 'Parking', data: '{"md75":1}' });
  const parking = { token: enter(member(society, 'admin', { person: person(), permission_id })) };
  const found = async (who: { token: string }) =>
    (await request('admin', VEHICLE_LIST_URL, { search: 'ka5' }, who)).data.length;
  assert.deepEqual([await found(admin), await found(parking)], [1, 0]);
});

test('lists, counts and the PDF agree', async () => {
  const { request, fetch, db, society, rented, owned, admin } = setUp();
  const visit = (name: string, created_at: string, given = {}) =>
    db.insert(Visitors, { society_id: society.id, unit_id: rented.id, status: 2, name, created_at, ...given });
  visit('Yesterday', '2027-03-09 23:59:59');
  visit('Gone', '2027-03-10 00:00:00', { out_time: '2027-03-10 01:00:00', unit_id: owned.id });
  visit('Inside', '2027-03-10 08:00:00', { contact: '9811122233' });
  visit('Waiting', '2027-03-10 09:00:00', { status: 1 });
  visit('Refused', '2027-03-10 10:00:00', { status: 3 });
  visit('Gardener', '2027-03-10 11:00:00', { is_staff: 1, unit_id: null });
  for (let day = 10; day < 26; day++) visit(`Old ${day}`, `2027-01-${day} 12:00:00`);

  const today = { start_date: '2027-03-10', end_date: '2027-03-10' };
  const cases: [object, string][] = [
    [today, 'Gardener Refused Waiting Inside Gone'],
    [{ ...today, current_mode: 2, is_staff: 0 }, 'Refused Waiting Inside Gone'],
    [{ ...today, current_mode: 1, is_staff: 0 }, 'Inside'],
    [{ current_mode: 1, is_staff: 1, start_date: '', end_date: '' }, 'Gardener'],
    [{ search: 'a102' }, 'Gone'],
    [{ search: '11222' }, 'Inside'],
    [{ search: 'yester', id: 3, status: 1, unit_id: owned.id }, 'Yesterday'],
    [{ search: '%' }, ''],
    [{ page_index: 1 }, 'Old 11 Old 10'],
  ];
  for (const [filter, names] of cases) {
    const { data } = await request('admin', VISITOR_LIST_URL, filter, admin);
    assert.equal(data.map(({ name }) => name).join(' '), names, JSON.stringify(filter));
  }
  assert.equal((await request('admin', VISITOR_LIST_URL, {}, admin)).data.length, 22);
  assert.deepEqual((await request('admin', VISITOR_ST_URL, {}, admin)).data, {
    today_visitor_count: 4,
    today_still_inside_visitor_count: 1,
    today_staff_count: 1,
    today_still_inside_staff_count: 1,
  });
  const pdf = await fetch(httpRequest('admin', VISITOR_PDF_DOWNLOAD_URL, { ...admin, ...today }));
  const text = String(await readDocument(new Uint8Array(await pdf.arrayBuffer())));
  assert.match(text, /Gardener.*Refused.*Waiting.*Inside.*Gone/s);
  assert.doesNotMatch(text, /Yesterday/);
});

test('the guard finds who lives in a unit, and which units their hosts have closed', async () => {
  const { request, settings, guard, landlord, owner, owned, empty } = setUp();
  for (const who of [landlord, owner]) await settings(who, { md2: 1 });
  const { data, closed_unit } = await request('visitor', VISITOR_ADD_REQUIRED_INFO_URL, { type: 'unit' }, guard);
  assert.deepEqual(Object.keys(closed_unit!), [`unit_${owned.id}`]);
  assert.deepEqual(
    readWing(data!.wings[0]).floor_info[0].map(({ status }) => status),
    [1, 1, 1],
  );

  for (const [search, found] of [
    ['tara', 'A 101 Tara'],
    ['Olga', ''],
    [owner.contact, 'A 102 Nina'],
    ['a 10', 'A 101 Tara,A 102 Nina,A 103 '],
  ]) {
    const hosts = (await request('visitor', VISITOR_MEMBER_SEARCH, { search }, guard)).data;
    assert.equal(hosts.map(host => `${host.flat_number} ${host.first_name}`).join(), found);
  }
  assert.equal((await request('visitor', MEMEBER_DETAILS_URL, { id: empty.id }, guard)).data.last_name, '');
});

test("the dashboard's save changes the guard's gate and nothing else", async () => {
  const { request, db, society, guard } = setUp();
  const record = async () => (await request('visitor', GUARD_DASHBOARD_URL, {}, guard)).data.user!;
  const before = await record();
  const gate_number = db.insert(Gates, { society_id: society.id, name: 'North' });
  const posted = { ...before, first_name: 'Somebody', contact: '9', gate_number };
  await request('visitor', DASHBOARD_SAVE_URL, posted, guard);
  assert.deepEqual(await record(), { ...before, gate_number });
});
