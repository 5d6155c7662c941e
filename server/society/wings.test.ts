import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WING_SETUP_AGAIN, WINGS_DD_URL, WINGS_LISTS_URL, WINGS_SAVE_URL } from '../../protocol/society/wings.ts';
import { readWing, type Wing } from '../../protocol/units.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Units, Wings } from '../core/society/records.ts';
import { waitingVisitor } from '../security/visitors.fixture.ts';
import { attempt, testServer } from '../testing.ts';
import { PastMembers } from './past-members.ts';

/** A society with empty wings, and one of its committee. */
function setUp({ type = 1, names = ['A'] } = {}) {
  let time = new Date('2026-12-26T10:00:00+05:30');
  const server = testServer({ clock: () => time });
  const home = server.society({ type });
  for (const name of names) server.db.insert(Wings, { society_id: home.id, name });
  const token = server.enter(server.admin(home));
  const list = async () => (await server.request('admin', WINGS_LISTS_URL, {}, { token })).data.wings.map(readWing);
  const save = (fields: object, as = token) => server.request('admin', WINGS_SAVE_URL, fields, { token: as });
  const again = (fields: object) => server.request('admin', WING_SETUP_AGAIN, fields, { token });
  const wait = (minutes: number) => (time = new Date(time.getTime() + minutes * 60_000));
  return { ...server, home, token, list, save, again, wait };
}

const form = { name: 'Tower', total_floor: '2', max_unit_per_floor: '2', number_format: 1 };
const cells = (...statuses: (number | null)[][]) =>
  statuses.map(floor => floor.map(status => (status === null ? null : { status })));

/** "Tower 2x2: 101/1 102/1, 201/1 202/4" */
const seen = ({ name, total_floor, max_unit_per_floor, floor_info }: Wing) =>
  `${name} ${total_floor}x${max_unit_per_floor}: ` +
  floor_info
    .map(floor => floor.flatMap(({ id, number, status }) => (id ? `${number}/${status}` : [])).join(' '))
    .join(', ');

test('each step of a set-up stores its own part, and units keep their ids', async () => {
  const { list, save } = setUp();
  const [{ id }] = await list();
  const steps: [posted: object, stored: string, is_setup: number][] = [
    [{ ...form, step1: true, step2: 0, floor_info: cells([4, 4]) }, 'Tower 2x2: , ', 0],
    [{ ...form, total_floor: 1, step1: true }, 'Tower 1x2: ', 0],
    [{ ...form, step1: true }, 'Tower 2x2: , ', 0],
    [
      { name: 'No', total_floor: 9, step2: 1, floor_info: cells([1, 3], [2]) },
      'Tower 2x2: 101/1 102/3, 201/2 202/1',
      1,
    ],
    [{ ...form, name: 'B', total_floor: 9, step1: true }, 'B 2x2: 101/1 102/3, 201/2 202/1', 1],
    [{ step2: 1, floor_info: cells([4, null], []) }, 'B 2x2: 101/4 102/3, 201/2 202/1', 1],
    [{ ...form, number_format: 4, step1: true }, 'Tower 2x2: G1/4 G2/3, 1/2 2/1', 1],
  ];
  const ids = new Set<string>();
  for (const [posted, stored, is_setup] of steps) {
    const response = await save({ id, ...posted });
    assert.deepEqual(response.wing, { id });
    const [wing] = await list();
    assert.deepEqual([seen(wing), wing.is_setup], [stored, is_setup]);
    if (is_setup)
      ids.add(
        wing.floor_info
          .flat()
          .map(unit => unit.id)
          .join(),
      );
  }
  assert.equal(ids.size, 1);
});

test("a confirmation changes what it listed; neither it nor step 1 undoes a colleague's change", async () => {
  const { list, save, home, wing, unitsOf, db } = setUp({ names: [] });
  const [mine, theirs] = unitsOf(wing(home, { name: 'A', floors: 1, units: 2 }));
  db.update(Units, theirs.id, { status: 3 });
  await save({ id: mine.wing_id, step2: 1, floor_info: cells([2, 1]), changed: [[mine.id, 1]] });
  assert.equal(seen((await list())[0]), 'A 1x2: 101/2 102/3');
  const outdated = { id: mine.wing_id, step2: 1, floor_info: cells([2, 4]), changed: [[theirs.id, 1]] };
  await assert.rejects(save(outdated), /changed in the meantime/);
  // Step 1 posts the grid that the phone holds: outdated, and with taps that were not confirmed.
  await save({ id: mine.wing_id, ...form, step1: true, step2: 0, floor_info: cells([4, 1]) });
  assert.equal(seen((await list())[0]), 'Tower 1x2: 101/2 102/3');
});

test('a row of houses has one floor; what is saved at once is counted from below and stays so', async () => {
  const houses = setUp({ type: 2 });
  const [row] = await houses.list();
  await houses.save({ id: row.id, ...form, max_unit_per_floor: 3, number_format: 2, step1: true });
  await houses.save({ id: row.id, step2: 1, floor_info: [] });
  assert.equal(seen((await houses.list())[0]), 'Tower 1x3: 1/1 2/1 3/1');

  const shops = setUp({ type: 3, names: [] });
  const { wing } = await shops.save({ ...form, id: 0, number_format: 2, floor_info: [] });
  assert.equal((await shops.list())[0].is_setup, 0);
  await shops.save({ ...form, ...wing, number_format: 2, floor_info: cells([1, 0], [1, 1]) });
  await shops.save({ ...wing, step2: 1, floor_info: cells([3]) });
  assert.equal(seen((await shops.list())[0]), 'Tower 2x2: 1/3 2/4, 3/1 4/1');
});

test('a gap between shops is stored apart from a closed unit, though both are sent alike', async () => {
  const { db, list, save, request, token } = setUp({ type: 3 });
  const [{ id }] = await list();
  const shops = { id, ...form, total_floor: 1, max_unit_per_floor: 3 };
  const stored = () => db.findAll(Units, {}).map(({ status }) => status);
  await save({ ...shops, floor_info: cells([0, 4, 1]) });
  const [sent] = await list();
  const { apartment } = await request('admin', WINGS_LISTS_URL, {}, { token });
  assert.deepEqual([stored(), seen(sent), apartment.total_unit], [[0, 4, 1], 'Tower 1x3: 101/4 102/4 103/1', 1]);
  for (const step of [{}, { step1: true }, { step2: 1 }]) {
    await save({ ...sent, ...step });
    assert.deepEqual(stored(), [0, 4, 1]);
  }
  await save({ ...shops, floor_info: cells([1, 0, 1]) });
  assert.deepEqual(stored(), [1, 0, 1]);
});

test('a society has at most 50 wings', async () => {
  const { save } = setUp({ names: Array.from({ length: 49 }, (_, at) => `W${at}`) });
  await save({ ...form, step1: true });
  await assert.rejects(save({ ...form, name: 'One more', step1: true }), /at most 50 wings/);
});

test('a society has at most 10,000 units, and a wing that would bring it above is refused at each step', async () => {
  const { list, save, wing, home, society, db } = setUp();
  const { id } = wing(home, { name: 'B', floors: 50, units: 99 });
  // Units elsewhere don't count.
  wing(society(), { name: 'A', floors: 1, units: 1 });
  const large = { ...form, total_floor: '99', max_unit_per_floor: '51' };
  const [{ id: unfinished }] = await list();
  await save({ id: unfinished, ...large, step1: true });
  await assert.rejects(
    save({ id: unfinished, ...large, max_unit_per_floor: '52', step1: true }),
    /so wing Tower can have at most 5,050/,
  );
  db.run`insert into units (society_id, wing_id, floor, position) values (${home.id}, ${id}, 50, 0), (${home.id}, ${id}, 50, 1)`;
  await assert.rejects(save({ id: unfinished, step2: 1, floor_info: [] }), /at most 5,048/);
  await assert.rejects(save({ ...large, name: 'C', floor_info: cells([1]) }), /at most 5,048/);
  await save({ id, name: 'B2', number_format: 1, step1: true });
});

test('the last wing of a society leads to the dashboard, every other save to the wings', async () => {
  const { list, save, request, token } = setUp({ names: ['A', 'B'] });
  const routes = [];
  for (const { id, name } of [...(await list()), (await list())[0]]) {
    await save({ ...form, id, name, step1: true });
    routes.push((await save({ id, step2: 1, floor_info: [] })).route);
  }
  assert.deepEqual(routes, ['Wings', 'AdminDashboard', 'Wings']);
  const { data } = await request('admin', WINGS_DD_URL, {}, { token });
  assert.deepEqual(
    data.map(({ name }) => name),
    ['A', 'B'],
  );
});

test('a wing that cannot be saved is refused and changes nothing', async () => {
  const { db, list, save, home, society, admin, enter, member, wing, unitsOf } = setUp({ names: ['A', 'B'] });
  const full = wing(home, { name: 'C', floors: 1, units: 3 });
  const [owned, asked, rented] = unitsOf(full);
  for (const { id } of [owned, asked, rented]) db.update(Units, id, { status: 3 });
  member(home, 'user', { unit_id: rented.id, unit_status_id: 3 });
  member(home, 'user', { unit_id: owned.id, unit_status_id: 1 });
  member(home, 'user', { unit_id: asked.id, unit_status_id: 3, status: 0 });
  const [{ id }, other] = await list();
  const limited = enter(admin(home, { permission_wing_id: other.id as number }));
  const stranger = enter(admin(society()));
  const before = await list();
  const cases: [fields: object, message: RegExp, as?: string][] = [
    [{ ...form, step1: true, name: ' ' }, /Name is required/],
    [{ ...form, step1: true, name: 'b' }, /wing b already/],
    [{ ...form, step1: true, total_floor: '' }, /Total Floor must be between 1 and 99/],
    [{ ...form, step1: true, max_unit_per_floor: '100' }, /Maximum Unit Per Floor must be between 1 and 99/],
    [{ ...form, step1: true, number_format: 6 }, /Number Format/],
    [{ step2: 1, floor_info: cells([1]) }, /no floors yet/],
    [{ ...form, floor_info: cells([9]) }, /Status/],
    [{ ...form, floor_info: '{' }, /can't be read/],
    [{ ...form, step1: true }, /not allowed/, limited],
    [{ ...form, id: 0, step1: true }, /not allowed/, limited],
    [
      {
        id: full.id,
        step2: 1,
        floor_info: cells([2, 2]),
        changed: [
          [owned.id, 1],
          [99, 1],
        ],
      },
      /changed in the meantime/,
    ],
    [{ id: full.id, step2: 1, floor_info: cells([4, 1]) }, /C 101 has a member/],
    [{ id: full.id, step2: 1, floor_info: cells([1, 4]) }, /C 102 has a member/],
    [{ id: full.id, step2: 1, floor_info: cells([0]) }, /C 101 has members/],
    [{ id: full.id, step2: 1, floor_info: cells([1, 1]) }, /C 102 has a tenant/],
    [{ id: full.id, step2: 1, floor_info: cells([1, 3, 2]) }, /C 103 has a tenant/],
  ];
  for (const [fields, message, as] of cases) await assert.rejects(save({ id, ...fields }, as), message);
  assert.equal((await attempt(save({ id, ...form, step1: true }, stranger))).error, true);
  assert.deepEqual(await list(), before);
});

test('a wing is emptied with the password, and only while nobody and nothing belongs to it', async () => {
  const { list, again, home, wing, unitsOf, member, transaction, db, wait } = setUp({ names: [] });
  const full = wing(home, { name: 'A', floors: 2, units: 2 });
  const [{ id: unit_id }] = unitsOf(full);
  const elsewhere = unitsOf(wing(home, { name: 'B', floors: 1, units: 1 }))[0];
  const neighbour = member(home, 'user', { unit_id: elsewhere.id, unit_status_id: 1 });
  const uses: [table: string, make: () => void][] = [
    ['memberships', () => member(home, 'user', { unit_id })],
    ['memberships', () => member(home, 'user', { unit_id, status: 0 })],
    ['extra_units', () => db.insert(ExtraUnits, { unit_id, membership_id: neighbour.id })],
    ['visitors', () => waitingVisitor({ transaction }, unitsOf(full)[0])],
  ];
  for (const [table, make] of uses) {
    make();
    assert.equal((await list())[0].is_reset, 0, table);
    await assert.rejects(again({ id: full.id, password: 'secret' }), /can't be set up again/, table);
    db.run(Object.assign([`delete from ${table} where unit_id = `, ''], { raw: [] }), unit_id);
  }

  member(home, 'user', { unit_id, status: 3 });
  db.insert(PastMembers, { society_id: home.id, unit_id, first_name: 'Entered by mistake' });
  assert.equal((await list())[0].is_reset, 1);
  for (const password of [undefined, '', 'Secret', ...'1234567'])
    await assert.rejects(again({ id: full.id, password }), /not right/);
  await assert.rejects(again({ id: full.id, password: 'secret' }), /too many/);
  wait(16);
  await again({ id: full.id, password: 'secret' });
  const [empty] = await list();
  assert.deepEqual([empty.name, empty.total_floor, empty.is_setup, empty.floor_info], ['A', 0, 0, []]);
  assert.deepEqual(unitsOf(full), []);
});
