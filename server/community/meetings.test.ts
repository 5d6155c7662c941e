import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  MEETING_ATTEND_LIST_URL,
  MEETING_ATTEND_UNIT_DETAILS_URL,
  MEETING_DELETE_URL,
  MEETING_DETAILS_URL,
  MEETING_REMINDER_URL,
  MEETING_RESULT_PDF_DOWNLOAD_URL,
  MEETING_RESULT_SAVE_URL,
  MEETING_STATUS_UPDATE_URL,
} from '../../protocol/community/meetings.ts';
import { memberType } from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { Memberships, Units } from '../core/society/records.ts';
import { attempt, httpRequest, readDocument } from '../testing.ts';
import { setUpResidents } from './announcements.testing.ts';

async function setUp(fields?: object) {
  const world = setUpResidents();
  const { request, token, as } = world;
  const { id } = await world.invite(fields);
  const shown = async (as: { token: string }) => {
    const { data } = await request('user', MEETING_DETAILS_URL, { id }, as);
    const { is_attend, reason_name, meeting_note, unit_replied, may_reply } = data;
    return [is_attend, reason_name, meeting_note, unit_replied, may_reply];
  };
  return {
    ...world,
    id,
    shown,
    reply: (name: Parameters<typeof as>[0], fields: object) =>
      request('user', MEETING_STATUS_UPDATE_URL, { id, ...fields }, as(name)),
    record: (fields: object, by = token) =>
      request('admin', MEETING_STATUS_UPDATE_URL, { id, ...fields }, { token: by }),
    saveResult: (fields: object, by = token) =>
      request('admin', MEETING_RESULT_SAVE_URL, { id, ...fields }, { token: by }),
    grid: async (by = token) => (await request('admin', MEETING_ATTEND_LIST_URL, { id }, { token: by })).data,
  };
}

test('a unit has one reply, the last of those who live there; a reminder goes to the others', async () => {
  const { request, token, id, reply, record, grid, notified, adminOfB, a101, a102, a103, b101 } = await setUp();
  await reply('Lata', { status_id: 1 });
  await reply('Tara', { status_id: 2, reject_reason_id: 1, note: 'In Goa' });
  assert.equal((await reply('Bela', { status_id: 1, reject_reason_id: 1 })).data!.reason_name, '');

  await request('admin', MEETING_REMINDER_URL, { id }, { token });
  assert.deepEqual(notified('Reminder: Water'), ['Anil']);

  await record({ type: 'unit', unit_id: a103, status_id: 2 });
  await assert.rejects(record({ type: 'unit', unit_id: a101, status_id: 1 }, adminOfB), /another wing/);
  assert.deepEqual((await grid()).attend_lists, {
    [`unit_${a102}`]: { is_attend: 2 },
    [`unit_${a103}`]: { is_attend: 2 },
    [`unit_${b101}`]: { is_attend: 1 },
  });
  const limited = await grid(adminOfB);
  assert.deepEqual(
    [limited.wings.map(({ name }) => name), Object.keys(limited.attend_lists), Object.keys(limited.notifications)],
    [['B', 'Committee'], [`unit_${b101}`], [`unit_${b101}`]],
  );

  const unit = { id: a102, type: 'unit', announcement_id: id };
  const { member_details, attend_unit_data } = (
    await request('admin', MEETING_ATTEND_UNIT_DETAILS_URL, unit, { token })
  ).data;
  assert.deepEqual([member_details.flat_number, member_details.first_name], ['A 102', 'Tara']);
  assert.deepEqual(attend_unit_data, { is_attend: 2, reject_name: 'Out of town', note: 'In Goa', name: 'Tara Rao' });
});

test('whoever is going hears of a new name or date, whoever is added or left out too, and the bell keeps no old text', async () => {
  const { db, request, token, id, reply, invite, saveResult, notified, lives, a, b, b102 } = await setUp();
  const { id: inA } = await invite({ name: 'Lift', wing_id: [a.id] });
  lives(b102, 'Nina');
  const told = ['Anil', 'Lata', 'Tara', 'Bela'];
  await invite({ id: inA, name: 'Lift', wing_id: [a.id, b.id] });
  assert.deepEqual(notified('Meeting: Lift'), [...told, 'Nina']);

  await reply('Anil', { status_id: 1 });
  await invite({ id, name: 'Tank' });
  assert.deepEqual([notified('Meeting: Water'), notified('Changed: Tank')], [[], [...told, 'Nina']]);
  await invite({ id, name: 'Tank', meeting_datetime: '2027-01-12 19:00' });
  assert.deepEqual(notified('Changed: Tank'), [...told, 'Nina']);
  const texts = (about: number) =>
    db.all<{ text: string }>`select distinct subject || ', ' || message as text from notifications
      where record_id = ${about}`.map(({ text }) => text);
  assert.deepEqual(texts(id), ['Changed: Tank, 12 Jan 2027 7:00 PM']);
  await request('admin', MEETING_DELETE_URL, { id: inA }, { token });
  assert.deepEqual(notified('Cancelled: Lift'), [...told, 'Nina']);
  await invite({ id, name: 'Tank', meeting_datetime: '2027-01-12 19:00', wing_id: [b.id] });
  assert.deepEqual(notified('No longer for you: Tank'), ['Anil', 'Lata', 'Tara']);

  for (const result_text of ['Agred.', 'Agreed.']) await saveResult({ result_modal_flag: true, result_text });
  await invite({ id, name: 'Tank', meeting_datetime: '2027-01-11 19:00' });
  assert.deepEqual(texts(id), ['Result: Tank, Agreed.'], 'nobody is told anew');
});

test("a reply's reason and note stay with the household that gave it, also when the flat is sold", async () => {
  const { db, request, token, id, reply, shown, grid, record, notified, lives, enter, as, people, a101 } =
    await setUp();
  await reply('Anil', { status_id: 2, reject_reason_id: 3, note: 'Surgery on Monday' });
  assert.deepEqual(await shown(as('Anil')), [2, 'Not well', 'Surgery on Monday', undefined, undefined]);
  db.delete(Memberships, people.Anil.id);
  const buyer = { token: enter(lives(a101, 'Nisha')) };
  assert.deepEqual(await shown(buyer), [0, '', '', 2, 1]);

  const { member_details, attend_unit_data } = (
    await request('admin', MEETING_ATTEND_UNIT_DETAILS_URL, { id: a101, type: 'unit', announcement_id: id }, { token })
  ).data;
  assert.deepEqual([member_details.first_name, attend_unit_data!.name], ['Nisha', 'Anil Rao']);
  assert.equal((await grid()).attend_lists[`unit_${a101}`].is_attend, 2);
  await request('admin', MEETING_REMINDER_URL, { id }, { token });
  assert.deepEqual(notified('Reminder: Water'), ['Lata', 'Tara', 'Bela']);

  await record({ type: 'unit', unit_id: a101, status_id: 1, note: 'By phone' });
  assert.deepEqual(await shown(buyer), [1, '', 'By phone', undefined, undefined]);
});

test("the reply of a let unit's tenant holds over its owner's, whichever comes first", async () => {
  const { db, request, id, reply, shown, grid, lives, enter, as, a102, a103, b101 } = await setUp();
  db.update(Units, a103, { status: unitStatus.rented });
  const zoya = { token: enter(lives(a103, 'Zoya', { unit_status_id: memberType.tenant })) };
  await request('user', MEETING_STATUS_UPDATE_URL, { id, status_id: 2, note: 'Ours' }, zoya);
  await reply('Bela', { status_id: 1, note: 'From home, for all that I own' });
  await reply('Lata', { status_id: 1 });
  assert.deepEqual(await shown(as('Tara')), [0, '', '', 1, 1]);
  await reply('Tara', { status_id: 2 });
  await assert.rejects(reply('Lata', { status_id: 1 }), /Only its present occupant/);
  assert.deepEqual((await grid()).attend_lists, {
    [`unit_${a102}`]: { is_attend: 2 },
    [`unit_${a103}`]: { is_attend: 2 },
    [`unit_${b101}`]: { is_attend: 1 },
  });
  assert.deepEqual(await shown(as('Lata')), [0, '', '', 2, 0]);
  assert.equal((await shown(zoya))[2], 'Ours');
});

test("in a meeting of owners, a let unit's new owner replies anew", async () => {
  const { db, reply, shown, lives, enter, people, a102 } = await setUp({ types: [memberType.owner] });
  await reply('Lata', { status_id: 2 });
  db.delete(Memberships, people.Lata.id);
  assert.deepEqual(await shown({ token: enter(lives(a102, 'Nisha')) }), [0, '', '', 2, 1]);
});

test('the result closes a meeting and goes into its PDF, with replies that outlive their members', async () => {
  const { db, fetch, request, token, id, reply, record, saveResult, grid, notified, people, a101 } = await setUp({
    types: [1],
  });
  const download = () => fetch(httpRequest('admin', MEETING_RESULT_PDF_DOWNLOAD_URL, { token, id }));
  await assert.rejects(reply('Tara', { status_id: 1 }), /not allowed/);
  await reply('Anil', { status_id: 1, note: 'With my wife' });
  await saveResult({ approval_flag: true, result_modal_flag: false, status_id: 1, result_text: 'A draft' });
  const [, other] = (await grid()).admin_lists;
  await record({ type: 'custom', unit_id: other.id, status_id: 2, note: 'Travelling' });
  assert.deepEqual(
    (await grid()).admin_lists.map(({ is_attend }) => is_attend),
    [1, 2],
  );
  assert.equal((await download()).status, 403);

  await assert.rejects(saveResult({ result_modal_flag: true, result_text: ' ' }), /required/);
  for (const result_text of ['Agreed.', 'Agreed by all.']) await saveResult({ result_modal_flag: true, result_text });
  assert.deepEqual(notified('Result: Water'), ['Anil', 'Lata', 'Bela']);
  for (const { message } of [
    await attempt(reply('Anil', { status_id: 2 })),
    await attempt(record({ type: 'unit', unit_id: a101, status_id: 2 })),
    await attempt(saveResult({ approval_flag: true, status_id: 2 })),
    await attempt(request('admin', MEETING_REMINDER_URL, { id }, { token })),
  ])
    assert.equal(message, 'This meeting is closed.');

  for (const leaving of [people.Anil, other]) db.delete(Memberships, leaving.id);
  const text = readDocument(await (await download()).bytes()).join('|');
  for (const part of ['Agreed by all.', '2 yes, 1 no', 'A 101|Anil Rao|Yes', 'With my wife', 'Travelling'])
    assert.ok(text.includes(part), `${part} in ${text}`);
});

test('a committee member who is removed and added again still has one reply', async () => {
  const { db, fetch, token, id, saveResult, grid, ...make } = await setUp();
  const person = make.person({ first_name: 'Ravi' });
  const before = make.admin(make.home, { person });
  await saveResult({ approval_flag: true, status_id: 1 }, make.enter(before));
  db.delete(Memberships, before.id);
  const after = make.admin(make.home, { person });
  assert.equal((await grid()).admin_lists.find(admin => admin.id === after.id)!.is_attend, 1);
  await saveResult({ approval_flag: true, status_id: 2 }, make.enter(after));
  await saveResult({ result_modal_flag: true, result_text: 'Agreed.' });
  const download = await fetch(httpRequest('admin', MEETING_RESULT_PDF_DOWNLOAD_URL, { token, id }));
  assert.match(readDocument(await download.bytes()).join('|'), /0 yes, 1 no/);
});
