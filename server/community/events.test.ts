import assert from 'node:assert/strict';
import { test } from 'node:test';
import * as api from '../../protocol/community/events.ts';
import { memberType } from '../../protocol/society/members.ts';
import { Notifications } from '../core/messages/notify.ts';
import { attempt, testServer } from '../testing.ts';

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
  return { ...server, units, owner, tenant, neighbour, admin, save, list, id };
}

test('a unit has one answer: the last of its owner, its tenant or the committee', async () => {
  const { request, enter, units, owner, tenant, admin, list, id } = await setUp();
  const cases = [
    [owner, '4', 4],
    [owner, '', 4],
    [owner, '2.5', 4],
    [tenant, 0, 0],
    [tenant, '2', 2],
  ] as const;
  for (const [member, person_count, total] of cases) {
    await attempt(request('user', api.EVENT_SAVE_URL, { id, person_count }, { token: enter(member) }));
    assert.equal((await list())[0].total_count, total);
  }
  const { event_users } = (await request('admin', api.EVENT_DETAILS_URL, { id }, admin)).data;
  const event_user_id = event_users[`unit_${units[0].id}`].id;
  await request(
    'admin',
    api.EVENT_ATTEND_SAVE_URL,
    { id, unit_id: units[1].id, event_user_id, person_count: 5 },
    admin,
  );
  assert.equal((await list())[0].total_count, 7);
  assert.equal((await request('user', api.EVENT_LIST_URL, {}, { token: enter(owner) })).data[0].person_count, 2);
});

test('everybody is invited once, units without an answer are reminded, and deleting leaves nothing', async () => {
  const { db, request, enter, owner, tenant, neighbour, admin, save, id } = await setUp();
  const notified = () => db.findAll(Notifications, {}).map(({ membership_id }) => membership_id);
  await assert.rejects(save({ id, name: 'Holi', date: '2020-03-10 10:00' }), /in the past/);
  await save({ id, name: 'Holi party', date: '2099-03-11 10:00' });
  await request('user', api.EVENT_SAVE_URL, { id, person_count: 0 }, { token: enter(owner) });
  await request('admin', api.EVENT_REMINDER_URL, { id }, admin);
  assert.deepEqual(notified(), [owner.id, tenant.id, neighbour.id, neighbour.id]);
  await request('admin', api.EVENT_DELETE_URL, { id }, admin);
  assert.deepEqual(notified(), []);
});
