import assert from 'node:assert/strict';
import { test } from 'node:test';
import * as api from '../../protocol/community/events.ts';
import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import { memberType } from '../../protocol/society/members.ts';
import { Notifications } from '../core/messages/notify.ts';
import { AdminRoles, Memberships } from '../core/society/records.ts';
import { attempt, testServer } from '../testing.ts';
import { Events } from './event-records.ts';

async function setUp() {
  const server = testServer();
  const { request, enter } = server;
  const society = server.society();
  const units = server.unitsOf(server.wing(society, { name: 'A', floors: 1, units: 2 }));
  const resident = (unit_id: number, unit_status_id: number = memberType.owner) =>
    server.member(society, 'user', { person: server.person(), unit_id, unit_status_id });
  const [owner, tenant, neighbour] = [
    resident(units[0].id),
    resident(units[0].id, memberType.tenant),
    resident(units[1].id),
  ];
  const admin = { token: enter(server.admin(society)) };
  const save = (event: object) => request('admin', api.EVENT_SAVE_URL, event, admin);
  const list = async () => (await request('admin', api.EVENT_LIST_URL, {}, admin)).data;
  await save({ name: 'Holi', date: '2099-03-10 10:00' });
  const [{ id }] = await list();
  return { ...server, seat: server.admin, society, units, owner, tenant, neighbour, admin, save, list, id };
}

test("a unit has one answer, its tenant's before its owner's, and the number stays with who gave it", async () => {
  const { db, request, enter, units, owner, tenant, neighbour, admin, list, id } = await setUp();
  const answer = (member: typeof owner, person_count: string | number, notes = '') =>
    attempt(request('user', api.EVENT_SAVE_URL, { id, person_count, notes }, { token: enter(member) }));
  const cases = [
    [owner, '4', 4],
    [owner, '', 4],
    [owner, '2.5', 4],
    [tenant, 0, 0],
    [tenant, '2', 2],
    [owner, '5', 2],
  ] as const;
  for (const [member, person_count, total] of cases) {
    await answer(member, person_count);
    assert.equal((await list())[0].total_count, total);
  }
  const shown = async (member: typeof owner) => {
    const [event] = (await request('user', api.EVENT_LIST_URL, {}, { token: enter(member) })).data;
    return [event.person_count, event.notes, event.unit_replied, event.may_reply];
  };
  assert.deepEqual(await shown(tenant), [2, '', undefined, undefined]);
  assert.deepEqual(await shown(owner), [undefined, undefined, 1, 0]);

  const record = (unit_id: number, fields: object) =>
    request('admin', api.EVENT_ATTEND_SAVE_URL, { ...fields, id, unit_id }, admin);
  const given = async () => (await request('admin', api.EVENT_DETAILS_URL, { id }, admin)).data.event_users;
  await record(units[1].id, { person_count: 5, notes: 'By phone' });
  assert.deepEqual([(await list())[0].total_count, await shown(neighbour)], [7, [5, 'By phone', undefined, undefined]]);

  // The form posts back the notes of a tenant who has left. The owner must not get them as their own.
  await answer(tenant, 3, 'A wheelchair');
  db.delete(Memberships, tenant.id);
  const { name, ...stored } = (await given())[`unit_${units[0].id}`];
  assert.equal(name, 'Asha Rao');
  await record(units[0].id, { ...stored, person_count: 1 });
  assert.deepEqual(await shown(owner), [undefined, undefined, 1, 1]);
});

test('an event that is over takes answers from the committee only, and nobody is asked for one', async () => {
  const { db, request, enter, units, owner, admin, list, id } = await setUp();
  const answered = { id, unit_id: units[1].id, person_count: 2 };
  const resident = { token: enter(owner) };
  assert.equal((await list())[0].may_reply, undefined);
  db.update(Events, id, { date: '2020-03-10 10:00' });
  assert.deepEqual(
    [(await list())[0].may_reply, (await request('user', api.EVENT_LIST_URL, {}, resident)).data[0].may_reply],
    [0, 0],
  );
  await assert.rejects(request('user', api.EVENT_SAVE_URL, answered, resident), /over/);
  await assert.rejects(request('admin', api.EVENT_REMINDER_URL, { id }, admin), /over/);
  await request('admin', api.EVENT_ATTEND_SAVE_URL, answered, admin);
  assert.equal((await list())[0].total_count, 2);
});

test('an admin of one wing may delete an event until another wing has answered', async () => {
  const { db, request, enter, wing, unitsOf, member, person, seat, units, owner, society, id } = await setUp();
  const [unit] = unitsOf(wing(society, { name: 'B', floors: 1, units: 1 }));
  const elsewhere = member(society, 'user', { person: person(), unit_id: unit.id, unit_status_id: memberType.owner });
  const data = JSON.stringify(completeMap(permissionIds.admin, 1));
  const permission_id = db.insert(AdminRoles, { society_id: society.id, name: 'Wing', data });
  const ofWing = { token: enter(seat(society, { permission_id, permission_wing_id: units[0].wing_id })) };
  const mayDelete = async () => (await request('admin', api.EVENT_DETAILS_URL, { id }, ofWing)).data.may_delete;

  await request('user', api.EVENT_SAVE_URL, { id, person_count: 2 }, { token: enter(owner) });
  assert.equal(await mayDelete(), 1);
  await request('user', api.EVENT_SAVE_URL, { id, person_count: 2 }, { token: enter(elsewhere) });
  assert.equal(await mayDelete(), 0);
  await assert.rejects(request('admin', api.EVENT_DELETE_URL, { id }, ofWing), /other wings have answered/);
});

test('everybody is invited, units without an answer are reminded, and all hear of a new date or that it is off', async () => {
  const { db, request, enter, owner, tenant, neighbour, admin, save, id } = await setUp();
  /** Whose list has what, in the order in which it was sent. */
  const notified = () => {
    const entries = db.findAll(Notifications, {}).map(({ subject, message }) => `${subject}, ${message}`);
    return [...new Set(entries)].map(text => [text, entries.filter(entry => entry === text).length]);
  };
  await assert.rejects(save({ id, name: 'Holi', date: '2020-03-10 10:00' }), /in the past/);
  await request('user', api.EVENT_SAVE_URL, { id, person_count: 0 }, { token: enter(owner) });
  await request('admin', api.EVENT_REMINDER_URL, { id }, admin);
  const [first, second] = ['10 Mar 2099 10:00 AM', '11 Mar 2099 10:00 AM'];
  assert.deepEqual(notified(), [
    [`Event: Holi, ${first}. Are you going?`, 3],
    [`Reminder: Holi, ${first}. Are you going?`, 1],
  ]);
  assert.deepEqual(db.findAll(Notifications, {}).at(-1)!.membership_id, neighbour.id);
  await save({ id, name: 'Holi party', date: '2099-03-11 10:00' });
  assert.deepEqual(notified(), [[`Changed: Holi party, ${second}. Are you going?`, 3]]);
  db.delete(Memberships, tenant.id);
  await request('admin', api.EVENT_DELETE_URL, { id }, admin);
  assert.deepEqual(notified(), [[`Cancelled: Holi party, ${second}`, 2]]);
});
