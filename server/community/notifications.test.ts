import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SOCIETY_LISTS_URL } from '../../protocol/account/memberships.ts';
import {
  noticeKinds,
  NOTIFICATION_LIST_URL,
  SOCIETY_NOTIFICATION_LIST_URL,
} from '../../protocol/community/notifications.ts';
import { DASHBOARD_URL, INTERACTION_DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { notify } from '../core/messages/notify.ts';
import { MemberPermissions } from '../core/society/records.ts';
import { testServer } from '../testing.ts';

test('notifications are counted for their member until the list has shown them', async () => {
  let clock = new Date('2026-12-26T10:00:00+05:30');
  const server = testServer({ clock: () => clock });
  const { request, enter } = server;
  const society = server.society();
  const resident = server.member(society, 'user', { person: server.person(), unit_status_id: 1 });
  const neighbour = server.member(society, 'user', { person: server.person() });
  const token = enter(resident);
  const { announcement, meeting } = noticeKinds;
  const say = (kind: number, subject: string, members = [resident.id]) =>
    notify({ db: server.db, now: server.now(), push() {} }, members, {
      kind,
      subject,
      message: 'Please read.',
      route: 'AnnouncementView',
      params: { data: { id: 7 } },
    });
  const counts = async () => (await request('user', DASHBOARD_URL, {}, { token })).data;
  const list = async () => {
    const { new_data, data, new_total, old_total } = await request('user', NOTIFICATION_LIST_URL, {}, { token });
    assert.deepEqual([new_total, old_total], [new_data.length, data.length]);
    return [new_data, data].map(entries => entries.map(({ subject, is_read }) => `${subject} ${is_read}`));
  };

  say(announcement, 'Water');
  say(announcement, 'Holi', [resident.id, neighbour.id]);
  say(meeting, 'Meeting');
  const notification = [
    { id: announcement, count: 2 },
    { id: meeting, count: 1 },
  ];
  assert.deepEqual(await counts(), { notification, unread_count: 3 });
  assert.deepEqual((await request('user', INTERACTION_DASHBOARD_URL, {}, { token })).notification, notification);

  const { unit_status_id } = resident;
  server.db.insert(MemberPermissions, { society_id: society.id, unit_status_id, data: '{"md10":1,"md180":0}' });
  assert.deepEqual(await counts(), { notification: [notification[0]], unread_count: 3 }, 'no badge for a hidden entry');

  const all = ['Meeting 0', 'Holi 0', 'Water 0'];
  assert.deepEqual(await list(), [all, []]);
  assert.deepEqual(await counts(), { notification: [], unread_count: 0 });
  clock = new Date('2026-12-26T10:00:20+05:30');
  assert.deepEqual(await list(), [all, []], 'asked again because the answer was lost');

  clock = new Date('2026-12-26T11:00:00+05:30');
  say(meeting, 'New date');
  assert.deepEqual(await list(), [['New date 0'], ['Meeting 1', 'Holi 1', 'Water 1']]);
  assert.equal((await request('user', DASHBOARD_URL, {}, { token: enter(neighbour) })).data.unread_count, 1);

  for (let count = 0; count < 250; count++) say(meeting, 'Visitor');
  const lengths = async () => (await list()).map(entries => entries.length);
  assert.deepEqual(await lengths(), [251, 3], 'all that it marks as read, with the one of a moment ago');
  clock = new Date('2026-12-26T12:00:00+05:30');
  assert.deepEqual(await lengths(), [0, 254], 'all are still there while they are being read');
  clock = new Date('2026-12-28T12:00:00+05:30');
  assert.deepEqual(await lengths(), [0, 200]);
});

test("the list of all societies marks only the notifications of memberships that can't be entered", async () => {
  const { request, db, now, ...make } = testServer();
  const person = make.person();
  const ids = [memberStatus.active, memberStatus.declined].map(
    status => make.member(make.society(), 'user', { person, status }).id,
  );
  notify({ db, now: now(), push() {} }, ids, {
    kind: noticeKinds.member,
    subject: 'Decided',
    message: '',
    route: 'SocietyAll',
  });
  const as = { token: make.signIn(person) };

  const { data } = await request('user', SOCIETY_NOTIFICATION_LIST_URL, { page: 0 }, as);
  assert.deepEqual(
    data.map(row => row.is_read),
    [0, 0],
  );
  const home = await request('user', SOCIETY_LISTS_URL, {}, as);
  assert.partialDeepStrictEqual(home, { data: [{ id: ids[0], notification_count: 1 }], unread_count: 1 });
});
