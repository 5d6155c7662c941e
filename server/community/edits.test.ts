import assert from 'node:assert/strict';
import { test } from 'node:test';
import { announcementKind, meetingKind } from '../../protocol/community/announcement-kinds.ts';
import { COMPLAIN_ASSIGN_LIST_URL, COMPLAIN_ASSIGN_SAVE_URL } from '../../protocol/community/complaints.ts';
import {
  EVENT_ATTEND_SAVE_URL,
  EVENT_DETAILS_URL,
  EVENT_LIST_URL,
  EVENT_SAVE_URL,
} from '../../protocol/community/events.ts';
import { MEETING_RESULT_SAVE_URL } from '../../protocol/community/meetings.ts';
import { RULE_LIST_URL, RULE_SAVE_URL } from '../../protocol/community/rules.ts';
import { SMS_SETTINGS_GET_URL, SMS_SETTINGS_SAVE_URL } from '../../protocol/community/sms.ts';
import { ticketKinds } from '../../protocol/community/ticket-kinds.ts';
import { wingIdsOf } from '../../protocol/community/tickets.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { checkOldForm } from '../testing-forms.ts';
import { setUpResidents } from './announcements.testing.ts';

function setUp() {
  const { request, token, home, member, ...world } = setUpResidents();
  const ask = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object = {}) =>
    request('admin', endpoint, body, { token });
  const [worker, guard] = (['worker', 'visitor'] as const).map(role => member(home, role).id);
  return { ...world, request, ask, worker, guard };
}

test('an old form of a notice, a meeting or its minutes, an event or an answer, or a rule undoes nothing', async () => {
  const { db, request, ask, as, a, b, a101 } = setUp();
  for (const { list, save } of [announcementKind, meetingKind]) {
    await ask(save, { name: 'Water', meeting_datetime: '2027-01-10 18:30', wing_id: [a.id], types: [1] });
    await checkOldForm(
      async () => {
        const [{ image: _, ...item }] = (await ask(list)).data;
        return { ...item, wing_id: wingIdsOf(item), types: item.unit_status_id.split(',').map(Number) };
      },
      form => ask(save, form),
      { name: 'Power', desc: 'Off', meeting_datetime: '2027-01-11 18:30', wing_id: [a.id, b.id], types: [1, 3] },
    );
  }
  const [{ id }] = (await ask(meetingKind.list)).data;
  await ask(MEETING_RESULT_SAVE_URL, { id, result_text: 'Agreed', result_modal_flag: true });
  await checkOldForm(
    async () => (await ask(meetingKind.list)).data[0],
    ({ result_note, ...form }) =>
      ask(MEETING_RESULT_SAVE_URL, { ...form, result_text: result_note, result_modal_flag: true }),
    { result_note: 'Agreed by all' },
  );

  await ask(EVENT_SAVE_URL, { name: 'Holi', date: '2027-03-10 10:00' });
  const listed = async () => (await ask(EVENT_LIST_URL)).data[0];
  await checkOldForm(listed, form => ask(EVENT_SAVE_URL, form), {
    name: 'Holi party',
    desc: 'Bring colours',
    date: '2027-03-11 10:00',
  });
  const event = await listed();
  await ask(EVENT_ATTEND_SAVE_URL, { id: event.id, unit_id: a101, person_count: 2 });
  await checkOldForm(
    async () => (await ask(EVENT_DETAILS_URL, { id: event.id })).data.event_users[`unit_${a101}`],
    answer => ask(EVENT_ATTEND_SAVE_URL, { ...answer, id: event.id, unit_id: a101 }),
    { person_count: 3, notes: 'By phone' },
  );
  await checkOldForm(
    async () => (await request('user', EVENT_LIST_URL, {}, as('Anil'))).data[0],
    form => request('user', EVENT_SAVE_URL, form, as('Anil')),
    { person_count: 4, notes: 'With guests' },
  );

  await ask(RULE_SAVE_URL, { rules: 'No horns.' });
  await checkOldForm(
    async () => (await ask(RULE_LIST_URL)).data[0],
    form => ask(RULE_SAVE_URL, form),
    { rules: 'No horns at night.' },
  );
  const told = db.all<{ message: string }>`select distinct message from notifications`.map(({ message }) => message);
  assert.deepEqual([told.includes('Agreed'), told.includes('No horns.')], [false, false], 'nor in the notifications');
});

test('an old form of a task, of assignees or of the SMS switches undoes nothing', async () => {
  const { ask, a, b, worker, guard } = setUp();
  const { complain, task } = ticketKinds;
  await ask(task.save, { name: 'Leak', category_id: 402, sub_category_id: 40201, wing_id: [a.id] });
  const [{ id }] = (await ask(task.list)).data;
  await checkOldForm(
    async () => {
      const { task: record, assign_data } = await ask(task.thread, { id });
      return { ...record!, wing_id: wingIdsOf(record!), choice: assign_data! };
    },
    ({ choice, image: _, ...record }) => ask(task.save, { ...record, ...choice }),
    {
      name: 'Leaks',
      desc: 'On the roof',
      category_id: 403,
      sub_category_id: 40301,
      prority_id: 3,
      status_id: 11,
      start_date: '2027-01-01',
      end_date: '2027-01-02',
      is_public: 1,
      wing_id: [b.id],
      choice: { assignees_workers: [worker], assignees_gatekeepers: [guard] },
    },
  );

  await ask(complain.save, { name: 'Noise', category_id: 101, wing_id: [a.id] });
  const [complaint] = (await ask(complain.list)).data;
  await checkOldForm(
    async () => (await ask(COMPLAIN_ASSIGN_LIST_URL, complaint)).assign_data!,
    choice => ask(COMPLAIN_ASSIGN_SAVE_URL, { ...complaint, ...choice }),
    { assignees_workers: [worker], assignees_gatekeepers: [guard] },
  );
  await checkOldForm(
    async () => {
      const { version, module_settings } = (await ask(SMS_SETTINGS_GET_URL)).data;
      return { version, permission: JSON.parse(module_settings) };
    },
    form => ask(SMS_SETTINGS_SAVE_URL, form),
    { permission: { md1: 1, md7: 1 } },
  );
});
