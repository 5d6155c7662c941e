import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  GATE_KEEPER_USER_DELETE_URL,
  GATE_KEEPER_USER_LIST_URL,
  GATE_KEEPER_USER_SAVE_URL,
} from '../../protocol/security/gatekeepers.ts';
import { GATE_NUMBER_DELETE_URL } from '../../protocol/security/gates.ts';
import { STAFF_USER_LIST_URL } from '../../protocol/security/staff.ts';
import { Memberships } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';
import { chooseGate, Gates } from './gate-records.ts';

async function setUp() {
  const server = testServer();
  const { request, enter } = server;
  const home = server.society();
  const token = enter(server.admin(home));
  const save = (fields: object) => request('admin', GATE_KEEPER_USER_SAVE_URL, fields, { token });
  const list = async () => (await request('admin', GATE_KEEPER_USER_LIST_URL, {}, { token })).data.users;
  await save({ first_name: 'Ganesh', contact: server.person().contact, notes: 'Nights', status: 0 });
  const [guard] = await list();
  return { ...server, home, token, save, list, guard };
}

test('an edit leaves the gate and the status alone, and deleting the gate frees its guard', async () => {
  const { db, request, home, token, save, list, guard } = await setUp();
  const gate = db.insert(Gates, { society_id: home.id, name: 'Main' });
  chooseGate(db, guard.id, gate);
  await save({ ...guard, last_name: 'More', status: 2 });
  assert.deepEqual(await list(), [{ ...guard, last_name: 'More', status: 1, gate_number: gate }]);
  await request('admin', GATE_NUMBER_DELETE_URL, { id: gate }, { token });
  assert.deepEqual(await list(), [{ ...guard, last_name: 'More' }]);
});

test('a number belongs to one guard, and a new number or a deletion ends the sessions', async () => {
  const { db, request, enter, person, token, save, list, guard } = await setUp();
  await assert.rejects(save({ first_name: 'Twin', contact: guard.contact }), /already/);
  const endings = [
    () => save({ ...guard, contact: person().contact }),
    (id: number) => request('admin', GATE_KEEPER_USER_DELETE_URL, { id }, { token }),
  ];
  for (const end of endings) {
    const [{ id }] = await list();
    const session = { token: enter(db.get(Memberships, id)) };
    const isLetIn = async () => !(await attempt(request('visitor', STAFF_USER_LIST_URL, {}, session))).error;
    assert.equal(await isLetIn(), true);
    await end(id);
    assert.equal(await isLetIn(), false);
  }
});

test("residents do not get the committee's note", async () => {
  const { request, enter, member, person, home, guard } = await setUp();
  const token = enter(member(home, 'user', { person: person(), unit_status_id: 1 }));
  const [shown] = (await request('user', GATE_KEEPER_USER_LIST_URL, {}, { token })).data.users;
  assert.deepEqual([guard.notes, shown.notes, shown.contact], ['Nights', undefined, guard.contact]);
});
