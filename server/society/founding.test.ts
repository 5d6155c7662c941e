import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SOCIETY_MAKE_ACTIVE_URL } from '../../protocol/account/memberships.ts';
import { GET_CITY_LISTS, SOCIETY_SAVE_URL } from '../../protocol/society/societies.ts';
import { WINGS_LISTS_URL } from '../../protocol/society/wings.ts';
import { table, types } from '../core/database/schema.ts';
import { AdminRoles, Societies, Wings } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';

/** Stands for any feature's record of a wing. */
const Notes = table('test_notes', { wing_id: types.of(Wings, 'cascade') });

const form = { type: 1, app_name: 'Green Meadows', total_wings: '3', selectedState: [27], address: '12 Lake Road' };

function setUp() {
  const server = testServer();
  const token = server.signIn(server.person());
  const save = (fields: object, as = token) =>
    server.request('user', SOCIETY_SAVE_URL, { ...form, ...fields }, { token: as });
  /** "type 1: A B C", as the founder sees it. */
  const seen = async (founder: string) => {
    const { data, apartment } = await server.request('admin', WINGS_LISTS_URL, {}, { token: founder });
    return `type ${apartment.type}: ${data.wings.map(wing => wing.name).join(' ')}`;
  };
  return { ...server, token, save, seen };
}

test('a founded society has its wings, a code that nobody guesses, and its founder in the committee', async () => {
  const { save, seen, db } = setUp();
  const cases = [
    [{}, 'type 1: A B C'],
    [{ type: 2, total_wings: undefined }, 'type 2: A'],
    [{ type: '3', total_wings: 28 }, `type 3: ${[...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].join(' ')} AA AB`],
  ] as const;
  for (const [fields, wings] of cases) {
    const { data, params } = await save(fields);
    assert.equal(await seen(data.token), wings);
    assert.ok(params.length);
  }
  const codes = db.findAll(Societies, {}).map(({ code }) => code);
  assert.equal(new Set(codes).size, 3);
  for (const code of codes) assert.match(code, /^\d{8}$/);

  for (let count = 3; count < 10; count++) await save({});
  await assert.rejects(save({}), /ten societies a day/);
});

test('an unfinished society is changed by its founder, and loses no wing that is set up', async () => {
  const { save, seen, db } = setUp();
  const { data } = await save({});
  const id = data.apartment_id;
  const finish = (name: string) => () => db.run`update wings set is_setup = 1 where name = ${name}`;

  const steps: [fields: object, message: RegExp, seen: string, before?: () => void][] = [
    [{ type: 2, total_wings: '0' }, /saved/, 'type 2: A'],
    [{ total_wings: 4 }, /saved/, 'type 1: C B D E', () => db.run`update wings set name = 'C'`],
    [{ type: 2, total_wings: 4 }, /type can't be changed/, 'type 1: C B D E', finish('E')],
    [{ total_wings: 1 }, /2 wings are set up/, 'type 1: C B D E', finish('B')],
    [{ type: 3, total_wings: 2, app_name: 'Blue Meadows' }, /Blue Meadows is saved/, 'type 3: B E'],
    [{ total_wings: 4 }, /set up already/, 'type 3: B E'],
  ];
  for (const [fields, message, wings, before] of steps) {
    before?.();
    assert.match((await attempt(save({ id, ...fields }))).message!, message);
    assert.equal(await seen(data.token), wings);
  }
  assert.deepEqual({ ...db.one`select count(*) as count, name from societies`! }, { count: 1, name: 'Blue Meadows' });
});

test('fewer wings cost none that has records or limits an admin', async () => {
  const { save, seen, db, admin } = setUp();
  const { data } = await save({ total_wings: 4 });
  const id = data.apartment_id;
  const [, , c, d] = db.findAll(Wings, {});
  db.insert(Notes, { wing_id: c.id });
  admin(db.get(Societies, id), { permission_wing_id: d.id });
  await assert.rejects(save({ id, total_wings: 1 }), /can't be less/);
  await save({ id, total_wings: 3 });
  assert.equal(await seen(data.token), 'type 1: A C D');
});

test('whoever may not finish a society is not asked to, and cannot', async () => {
  const { save, request, db, society, admin, person, signIn } = setUp();
  const home = society();
  const wing_id = db.insert(Wings, { society_id: home.id, name: 'A' });
  const permission_id = db.insert(AdminRoles, { society_id: home.id, name: 'Accounts' });
  for (const [limits, mayFinish] of [
    [{ permission_id }, false],
    [{ permission_wing_id: wing_id }, false],
    [{}, true],
  ] as const) {
    const who = person();
    const token = signIn(who);
    const { id } = admin(home, { person: who, ...limits });
    const { apartment } = await request('user', SOCIETY_MAKE_ACTIVE_URL, { id }, { token });
    assert.equal(!apartment.is_setup, mayFinish);
    assert.equal(!(await attempt(save({ id: home.id }, token))).error, mayFinish);
  }
  await assert.rejects(save({ id: home.id }), /Only a committee member/);
});

test('a society that misses something is not founded, nor one by somebody who has not proved their number', async () => {
  const { save, db, signIn, person } = setUp();
  const cases: [fields: object, message: RegExp][] = [
    [{ app_name: ' ' }, /Building Name is required/],
    [{ type: 2, app_name: '' }, /Society Name is required/],
    [{ total_wings: '' }, /Total Wings must be between 1 and 50/],
    [{ type: 4 }, /Type/],
    [{ selectedState: '' }, /choose your state/],
    [{ selectedItems: [29001] }, /city of your state/],
  ];
  for (const [fields, message] of cases) await assert.rejects(save(fields), message);
  await assert.rejects(save({}, signIn(person({ is_verified: 0 }))), /verify your mobile number/);
  assert.equal(db.one`select id from societies`, undefined);
});

test('the cities offered are those of the chosen state', async () => {
  const { request, token } = setUp();
  const citiesOf = async (selectedState: number[] | '') => {
    const { states, cities } = await request('user', GET_CITY_LISTS, { selectedState }, { token });
    assert.equal(states.length, 36);
    return cities.map(({ name }) => name);
  };
  assert.deepEqual(await citiesOf(''), []);
  assert.deepEqual(await citiesOf([38]), ['Kargil', 'Leh']);
});
