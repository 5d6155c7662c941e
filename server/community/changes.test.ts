import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ANNOUNCEMENT_DELETE_URL, ANNOUNCEMENT_REMINDER_URL } from '../../protocol/community/announcements.ts';
import { EVENT_LIST_URL, EVENT_REMINDER_URL, EVENT_SAVE_URL } from '../../protocol/community/events.ts';
import { MEETING_REMINDER_URL, MEETING_STATUS_UPDATE_URL } from '../../protocol/community/meetings.ts';
import { browserToken } from '../../protocol/push.ts';
import { unreadCount } from '../core/messages/notify.ts';
import { setUpResidents } from './announcements.testing.ts';
import { SmsCredits, smsModules, SmsSwitches } from './sms-records.ts';

/** Anil has the app. Everybody gets an SMS. */
function setUp() {
  const world = setUpResidents();
  const { db, home, request, token, outbox, pushes, signIn, people } = world;
  db.insert(SmsCredits, { society_id: home.id, count: 1000 });
  for (const { id: module } of Object.values(smsModules)) db.insert(SmsSwitches, { society_id: home.id, module });
  signIn({ id: people.Anil.person_id! }, `${browserToken}anil`);
  const heard: string[] = [];
  pushes.listen(`${browserToken}anil`, ({ title }) => heard.push(title));
  const hold = async (fields: object) => {
    await request('admin', EVENT_SAVE_URL, { name: 'Water', date: '2027-01-10 18:30', ...fields }, { token });
    return { id: (await request('admin', EVENT_LIST_URL, {}, { token })).data[0].id };
  };
  /** What has been pushed, and the SMS, since the last call. */
  const news = () => {
    const text = outbox.messages.findLast(({ to }) => to === `+91${people.Anil.contact}`)?.text;
    outbox.messages.length = 0;
    return [heard.splice(0).join(), text?.replace('Green Meadows: ', '') ?? ''];
  };
  return { ...world, hold, news };
}

const [today, yesterday] = ['2026-12-26 10:00', '2026-12-25 10:00'];
const place = { desc: 'School hall' };
// prettier-ignore
const cases: [what: string, kind: 'invite' | 'hold' | 'announce', before: object, edit: object, push: string, sms: RegExp, isUnread: number][] = [
  ["a meeting's place", 'invite', {}, place, 'Changed: Water', /^Changed: Water.*7 6:30 PM: School hall$/, 1],
  ["a meeting's name", 'invite', {}, { name: 'Tank' }, 'Changed: Tank', /^Changed: Tank.*Club house$/, 1],
  ['the place of a meeting that has just begun', 'invite', { meeting_datetime: today }, place, 'Changed: Water', /School/, 1],
  ['a meeting of yesterday', 'invite', { meeting_datetime: yesterday }, place, '', /^$/, 0],
  ['nothing', 'invite', {}, {}, '', /^$/, 0],
  ["an event's place", 'hold', {}, place, 'Changed: Water', /^Changed: Water, 10 Jan 2027 6:30 PM.*School hall$/, 1],
  ['nothing of an event', 'hold', {}, {}, '', /^$/, 0],
  ['a notice for a coming day', 'announce', { meeting_datetime: '2027-01-10 09:00' }, place, 'Changed: Water', /School/, 1],
  ['a notice for yesterday', 'announce', { meeting_datetime: yesterday }, place, '', /^$/, 0],
  ['a notice for yesterday that loses its day', 'announce', { meeting_datetime: yesterday }, { meeting_datetime: '' }, '', /^$/, 0],
  ['a notice for a coming day that is over already', 'announce', { meeting_datetime: '2027-01-10 09:00' }, { meeting_datetime: yesterday }, 'Changed: Water', /25 Dec/, 1],
  ['a notice without a day', 'announce', {}, place, '', /^$/, 1],
];

for (const [what, kind, before, edit, push, sms, isUnread] of cases)
  test(`who hears of an edit: ${what}`, async () => {
    const { db, request, token, people, as, notified, news, [kind]: save } = setUp();
    const fields = { desc: 'Club house', ...before };
    const { id } = await save(fields);
    if (kind === 'announce') await request('admin', ANNOUNCEMENT_REMINDER_URL, { id }, { token });
    db.run`update notifications set is_read = 1`;
    const going = () =>
      kind === 'hold'
        ? request('user', EVENT_SAVE_URL, { id, person_count: 2 }, as('Anil'))
        : request('user', MEETING_STATUS_UPDATE_URL, { id, status_id: 1 }, as('Anil'));
    const isReminded = async () => {
      await request('admin', kind === 'hold' ? EVENT_REMINDER_URL : MEETING_REMINDER_URL, { id }, { token });
      return notified(`Reminder: ${'name' in edit ? edit.name : 'Water'}`).includes('Anil');
    };
    if (kind !== 'announce') await going();
    news();

    await save({ ...fields, ...edit, id });
    const [pushed, text] = news();
    assert.equal(pushed, push);
    assert.match(text, sms);
    assert.equal(unreadCount(db, people.Anil.id), isUnread);
    if (kind === 'announce') return;
    assert.equal(await isReminded(), !!push, 'whoever is going is reminded of what has changed since');
    db.run`delete from notifications`;
    await going();
    assert.equal(await isReminded(), false);
  });

test('a notice that is deleted before its day has ended is told as a meeting is', async () => {
  const { request, token, announce, news } = setUp();
  for (const [meeting_datetime, push] of [
    [today, 'Cancelled: Water'],
    [yesterday, ''],
    ['', ''],
  ]) {
    const { id } = await announce({ meeting_datetime });
    news();
    await request('admin', ANNOUNCEMENT_DELETE_URL, { id }, { token });
    assert.deepEqual(news(), [push, push && `${push}. 26 Dec 2026 10:00 AM`]);
  }
});
