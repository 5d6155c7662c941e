import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pathFor } from '../../protocol/endpoint.ts';
import {
  MY_VEHICLE_LIST_URL,
  VEHICLE_DELETE_URL,
  VEHICLE_LIST_URL,
  VEHICLE_SAVE_URL,
  VEHICLE_SEARCH_URL,
  VEHICLE_UNIT_LIST_URL,
  type VehicleOwners,
} from '../../protocol/security/vehicles.ts';
import { ADMIN_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import { DOWNLOAD_MEMBER_URL, MEMBER_DETAILES_URL } from '../../protocol/society/members.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Societies, Units, type Membership } from '../core/society/records.ts';
import { Visitors, VisitorVehicles } from '../gatekeeper/visitor-records.ts';
import { attempt, testServer, unzip } from '../testing.ts';
import { Vehicles } from './vehicle-records.ts';

function setUp() {
  const server = testServer();
  const { db, request, enter, person, member } = server;
  const society = server.society();
  const [a, b] = ['A', 'B'].map(name => server.wing(society, { name, floors: 1, units: 4 }));
  const [units, [b101]] = [server.unitsOf(a), server.unitsOf(b)];
  const lives = (at: number, first_name: string, given: Partial<Membership> = {}) =>
    member(society, 'user', { person: person({ first_name }), unit_id: units[at].id, unit_status_id: 1, ...given });
  const as = (caller: Membership) => ({ token: enter(caller) });
  const admin = server.admin(society);
  const save = (caller: Membership, fields: object) => request(caller.role, VEHICLE_SAVE_URL, fields, as(caller));
  const add = async (unit: { id: number }, number: string, more = {}) => {
    assert.equal((await save(admin, { unit_id: unit.id, number, vehicle_type: 1, ...more })).message, 'Vehicle added.');
    return db.value<number>`select max(id) from vehicles`!;
  };
  return { ...server, home: society, a, b, units, b101, lives, as, committee: admin, save, add };
}

const rowsOf = ({ data }: VehicleOwners) =>
  data.map(row => `${row.show_number} ${row.first_name}: ${row.vehicle.map(({ number }) => number).join(', ')}`);

test('a vehicle is changed and deleted by its own household and by the committee of its wing only', async () => {
  const { db, request, society, admin, home, a, b, units, lives, as, save, add } = setUp();
  // What the committee enters is that of whoever lives there.
  const cases = [
    ['its landlord', lives(0, 'Asha'), false],
    ['its tenant', lives(0, 'Ravi', { unit_status_id: 3 }), true],
    ['a neighbour', lives(1, 'Omar'), false],
    ["its wing's committee member", admin(home, { permission_wing_id: a.id }), true],
    ["another wing's", admin(home, { permission_wing_id: b.id }), false],
    ["another society's", admin(society()), false],
  ] as const;
  for (const [who, caller, may] of cases) {
    db.run`delete from vehicles`;
    const id = await add(units[0], 'MH12AB1234');
    await attempt(save(caller, { id, number: 'MH12AB9999', unit_id: units[1].id }));
    const { number, unit_id } = db.get(Vehicles, id);
    assert.deepEqual([number, unit_id], [may ? 'MH12AB9999' : 'MH12AB1234', units[0].id], who);
    if (caller.role === 'admin') {
      const { data } = await attempt(request('admin', VEHICLE_UNIT_LIST_URL, { unit_id }, as(caller)));
      assert.equal(data?.length, may ? 1 : undefined, who);
    }
    await attempt(request(caller.role, VEHICLE_DELETE_URL, { id }, as(caller)));
    assert.equal(!db.find(Vehicles, { id }), may, who);
  }
});

test('a save keeps what it lacks, and a resident neither changes what the committee entered nor reads its note', async () => {
  const { db, request, units, lives, as, committee, save, add } = setUp();
  const asha = lives(0, 'Asha');
  const id = await add(units[0], 'MH12AB1234', { parking_allotment: 'P-7', note: 'LEAKS OIL', sticker_number: '41' });
  await save(asha, { id, number: 'mh 12 ab 4321', vehicle_type: 3, parking_allotment: 'P-1', sticker_number: '' });
  const [mine] = (await request('user', MY_VEHICLE_LIST_URL, {}, as(asha))).data;
  assert.deepEqual(
    [mine.number, mine.icon, mine.parking_allotment, mine.sticker_number, mine.note],
    ['MH 12 AB 4321', 'scooter', 'P-7', '41', ''],
  );
  await save(committee, { id, parking_allotment: '' });
  const { vt_id, parking_allotment, note } = db.get(Vehicles, id);
  assert.deepEqual([vt_id, parking_allotment, note], [3, '', 'LEAKS OIL']);

  db.update(Units, units[3].id, { status: 4 });
  const refused = [
    [{ number: 'MH-12-AB-4321' }, /already has/],
    [{ number: '- 12 -' }, /full vehicle number/],
    [{ vehicle_type: '' }, /^Type/],
    [{ unit_id: units[3].id }, /closed/],
  ] as const;
  for (const [fields, message] of refused)
    await assert.rejects(save(committee, { unit_id: units[0].id, number: 'KA01A1', vehicle_type: 1, ...fields }), {
      message,
    });
});

test('who moves into an empty unit can add the vehicle that the committee has entered for it', async () => {
  const { request, units, lives, as, save, add } = setUp();
  await add(units[1], 'MH12AB1234');
  const id = await add(units[0], 'MH12AB1234', { parking_allotment: 'P-7' });
  const asha = lives(0, 'Asha');
  await save(asha, { number: 'MH 12 AB 1234', vehicle_type: 1 });
  const { data } = await request('user', MY_VEHICLE_LIST_URL, {}, as(asha));
  assert.deepEqual(
    data.map(mine => [mine.id, mine.parking_allotment]),
    [[id, 'P-7']],
  );
});

test('lists and searches name whose vehicle it is, and hide numbers where the society does', async () => {
  const { db, request, member, person, home, b, units, b101, lives, as, save, add } = setUp();
  const asha = lives(0, 'Asha');
  await save(asha, { number: 'GA01L7777', vehicle_type: 1 });
  lives(0, 'Ravi', { unit_status_id: 3, contact: '9744444444' });
  db.insert(ExtraUnits, { unit_id: units[1].id, membership_id: asha.id });
  lives(2, 'Waiting', { status: 0 });
  await add(units[0], 'MH 12 AB 1234');
  await add(units[0], 'MH12ZZ9', { vehicle_type: 2 });
  await add(units[1], 'KA01C5555');
  await add(units[2], 'KA01C6666');
  await add(b101, 'DL3CAB1239');
  const list = (fields: object) => request('user', VEHICLE_LIST_URL, fields, as(asha));
  const [landlord, tenant] = ['A 101 Asha: GA01L7777', 'A 101 Ravi: MH 12 AB 1234, MH12ZZ9'];

  const first = await list({ wing_id: 0 });
  assert.deepEqual(rowsOf(first), [landlord, tenant, 'A 102 Asha: KA01C5555', 'A 103 : KA01C6666']);
  assert.deepEqual(
    first.total!.map(({ icon, total }) => [icon, total]),
    [
      ['car', 4],
      ['motorcycle', 1],
    ],
  );
  assert.equal(first.data[1].vehicle[1].icon, 'motorcycle');
  assert.equal(first.data[1].contact, '9744444444');
  assert.deepEqual(rowsOf(await list({ wing_id: b.id })), ['B 101 : DL3CAB1239']);
  assert.deepEqual(rowsOf(await list({ search: 'ab-123' })), [tenant, 'B 101 : DL3CAB1239']);
  assert.deepEqual(rowsOf(await list({ search: '%' })), []);

  db.update(Societies, home.id, { contact_hide: 0 });
  const guard = member(home, 'visitor', { person: person() });
  const responses = [
    list({ wing_id: 0 }),
    list({ search: '1234' }),
    request('visitor', VEHICLE_SEARCH_URL, { search: '1234' }, as(guard)),
  ];
  assert.deepEqual(
    (await Promise.all(responses)).map(({ data }) => data[0].contact),
    ['', '', '9744444444'],
  );
});

test("a member's details, the statistics and the spreadsheets show the vehicles", async () => {
  const { request, fetch, admin, home, b, units, b101, lives, as, committee, add } = setUp();
  const { id } = lives(0, 'Asha');
  await add(units[0], 'MH12AB1234');
  await add(b101, 'DL3CAB1239');
  const details = await request('admin', MEMBER_DETAILES_URL, { id }, as(committee));
  assert.deepEqual(JSON.stringify(details).match(/MH12AB1234|DL3CAB1239/g), ['MH12AB1234']);
  const { data } = await request('admin', ADMIN_OVERVIEW_URL, {}, as(committee));
  assert.deepEqual(
    data.vehicle.map(({ name, total }) => [name, total]),
    [['Car', 2]],
  );
  const cases = [
    [committee, '', 'MH12AB1234,DL3CAB1239'],
    [committee, '&type=all&download=members', undefined],
    [admin(home, { permission_wing_id: b.id }), '&type=all&download=vehicle', 'DL3CAB1239'],
  ] as const;
  for (const [caller, query, expected] of cases) {
    const response = await fetch(
      new Request(`http://society.test${pathFor(DOWNLOAD_MEMBER_URL, 'admin')}?token=${as(caller).token}${query}`),
    );
    const sheets = Object.values(unzip(await response.bytes())).join();
    assert.equal(sheets.match(/MH12AB1234|DL3CAB1239/g)?.join(), expected, query);
  }
});

test("a search finds a recent visitor's vehicle once, but not for the neighbours of their host", async () => {
  const { db, now, request, home, units, lives, as, committee } = setUp();
  const [host, neighbour] = [lives(0, 'Asha'), lives(1, 'Omar')];
  for (const [name, created_at] of [
    ['Long ago', '2020-01-01 10:00:00'],
    ['Courier', now()],
    ['Courier', now()],
  ]) {
    const visitor_id = db.insert(Visitors, {
      society_id: home.id,
      unit_id: units[0].id,
      host_id: host.id,
      name,
      created_at,
    });
    db.insert(VisitorVehicles, { visitor_id, vt_id: 2, number: 'GJ5X4242', plate: 'GJ5X4242' });
  }
  const courier = ['A 101 Courier: GJ5X4242'];
  const cases = [
    [committee, '4242', courier],
    [committee, '4243', []],
    [host, '4242', courier],
    [neighbour, '4242', []],
  ] as const;
  for (const [caller, search, expected] of cases)
    assert.deepEqual(rowsOf(await request(caller.role, VEHICLE_LIST_URL, { search }, as(caller))), expected);
});
