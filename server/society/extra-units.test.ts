import assert from 'node:assert/strict';
import { test } from 'node:test';
import { MEMBER_DETAILES_URL, MEMBER_MULTIPLE_OWNER_SAVE, type Member } from '../../protocol/society/members.ts';
import { occupancyToSend, occupantsOf } from '../core/society/occupancy.ts';
import { Memberships, Units, type Membership, type Person } from '../core/society/records.ts';
import { Vehicles } from '../security/vehicle-records.ts';
import { testServer } from '../testing.ts';
import { PastMembers } from './past-members.ts';

function setUp() {
  const server = testServer();
  const { db, society, wing, unitsOf, member, admin, enter, request } = server;
  const home = society();
  const units = unitsOf(wing(home, { name: 'A', floors: 1, units: 6 })).map(({ id }) => id);
  for (const [unit, status] of [
    [2, 3],
    [5, 4],
  ])
    db.update(Units, units[unit], { status });
  const lives = (unit: number, unit_status_id = 1, given: Partial<Membership> & { person?: Person } = {}) =>
    member(home, 'user', { first_name: 'Asha', unit_id: units[unit], unit_status_id, ...given }).id;
  const [owner, neighbour, tenant] = [lives(0), lives(1), lives(2, 3)];
  const save = (of: number, owned: number[], token = enter(admin(home)), version?: string) => {
    const unit = Object.fromEntries(owned.map(at => [`unit_${units[at]}`, { unit_id: units[at], user_id: of }]));
    return request('admin', MEMBER_MULTIPLE_OWNER_SAVE, { id: of, version, unit }, { token });
  };
  const occupied = () => {
    const sent = JSON.parse(JSON.stringify(occupancyToSend(db, home.id)));
    return units.map(id => {
      const entry = sent[`unit_${id}`];
      assert.deepEqual({ ...occupantsOf(db, { id }) }, entry ?? { user_id: 0, rent_user_id: 0 });
      return entry && [entry.user_id, entry.rent_user_id];
    });
  };
  return { ...server, home, units, owner, neighbour, tenant, lives, save, occupied };
}

test("an owner's units are added and taken away without touching other owners or tenants", async () => {
  const { owner, neighbour, tenant, save, occupied } = setUp();
  const others = [
    [neighbour, 0],
    [0, tenant],
  ];
  assert.deepEqual(occupied(), [[owner, 0], ...others, undefined, undefined, undefined]);
  // The map knows nothing of the neighbour and the tenant: they stay.
  await save(owner, [0, 2, 3, 4]);
  assert.deepEqual(occupied(), [[owner, 0], [neighbour, 0], [owner, tenant], [owner, 0], [owner, 0], undefined]);
  await save(owner, [0, 4]);
  assert.deepEqual(occupied(), [[owner, 0], ...others, undefined, [owner, 0], undefined]);
});

test('an extra unit that is sold remembers its owner, whose vehicles stay theirs', async () => {
  const { db, home, units, owner, save } = setUp();
  await save(owner, [0, 3]);
  const vehicle = { society_id: home.id, resident_id: owner, number: 'MH12AB1234', plate: 'MH12AB1234' };
  const id = db.insert(Vehicles, { ...vehicle, unit_id: units[3] });
  await save(owner, [0]);
  assert.deepEqual(
    db.findAll(PastMembers, {}).map(past => [past.unit_id, past.first_name]),
    [[units[3], 'Asha']],
  );
  assert.equal(db.get(Vehicles, id).unit_id, units[0]);
});

test('a form that was opened before a colleague gave the owner a unit takes it away only knowingly', async () => {
  const { owner, save, occupied, request, enter, admin, home } = setUp();
  const token = enter(admin(home));
  const { data } = await request('admin', MEMBER_DETAILES_URL, { id: owner }, { token });
  const { version } = data as Member;
  await save(owner, [0, 3]);
  await save(owner, [0], token, version);
  assert.deepEqual(occupied()[3], [owner, 0]);
  await assert.rejects(save(owner, [0, 4], token, version), /has been changed since/);
});

test('a request occupies nothing, does not keep an owner from the unit, and goes if it is their own', async () => {
  const { db, person: register, lives, save, occupied } = setUp();
  const person = register();
  const owner = lives(4, 1, { person });
  const requests = [lives(3, 1, { status: 0 }), lives(2, 1, { status: 0, person }), lives(3, 1, { status: 0, person })];
  assert.equal(occupied()[3], undefined);
  await save(owner, [4, 3]);
  assert.deepEqual(occupied()[3], [owner, 0]);
  assert.deepEqual(
    requests.filter(id => db.find(Memberships, { id })),
    requests.slice(0, 2),
  );
});

test('a unit that the owner cannot have, or cannot lose, is refused and nothing is saved', async () => {
  const { db, home, owner, tenant, lives, save, occupied, admin, enter, wing } = setUp();
  const other = wing(home, { name: 'B', floors: 1, units: 1 });
  const limited = enter(admin(home, { permission_wing_id: other.id }));
  const before = occupied();
  const cases = [
    [owner, [0, 3, 1], undefined, /already registered/],
    [owner, [0, 3, 5], undefined, /closed/],
    [owner, [3], undefined, /A 101 is where this owner is registered/],
    [owner, [0, 3], limited, /another wing/],
    [tenant, [2, 3], undefined, /Only an active owner/],
    [lives(4, 1, { status: 0 }), [3, 4], undefined, /Only an active owner/],
  ] as const;
  for (const [of, owned, as, message] of cases) await assert.rejects(save(of, [...owned], as), message);
  assert.deepEqual(occupied(), before);
  assert.equal(db.value`select count(*) from extra_units`, 0);
});
