import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import {
  SMS_MESSAGE_REQUIRED_INFO_URL,
  SMS_MESSAGE_SEND_URL,
  SMS_SETTINGS_GET_URL,
  SMS_SETTINGS_SAVE_URL,
  SMS_SUMMERY_URL,
} from '../../protocol/community/sms.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { Notifications } from '../core/messages/notify.ts';
import { AdminRoles } from '../core/society/records.ts';
import { testServer } from '../testing.ts';
import { setUpResidents } from './announcements.testing.ts';
import { addCredits, remainingCredits, SmsCredits } from './sms-records.ts';

function setUp(count: number) {
  const world = setUpResidents();
  const { db, request, outbox, home, token, people } = world;
  db.insert(SmsCredits, { society_id: home.id, count });
  return {
    ...world,
    summary: async (by = token) => (await request('admin', SMS_SUMMERY_URL, { lists: true }, { token: by })).data,
    lastTo: (name: keyof typeof people) => outbox.latest(`+91${people[name].contact}`)?.text,
  };
}

test('a message costs its parts for each number, as estimated, and is refused beyond the credits', async () => {
  const { request, token, summary, lastTo, adminOfB, a, b } = setUp(10);
  const send = (fields: object, by = token) => request('admin', SMS_MESSAGE_SEND_URL, fields, { token: by });
  const { wings } = await request('admin', SMS_MESSAGE_REQUIRED_INFO_URL, {}, { token });
  assert.deepEqual(
    wings.map(({ id, total }) => [id, total]),
    [
      [0, 4],
      [a.id, 4],
      [b.id, 1],
    ],
  );

  const long = 'x'.repeat(161);
  await send({ wing_id: 0, total: 1, message: long });
  await assert.rejects(send({ wing_id: 0, message: 'Too dear' }), /takes 4, and 2 are left/);
  await assert.rejects(send({ wing_id: b.id }), /Message is required/);
  await assert.rejects(send({ wing_id: a.id, message: 'Not mine' }, adminOfB), /another wing/);
  await send({ wing_id: 0, message: 'Only B' }, adminOfB);

  assert.deepEqual([lastTo('Anil'), lastTo('Bela'), lastTo('Wasim')], [long, 'Only B', undefined]);
  const { remaining_credit, data } = await summary();
  assert.deepEqual([remaining_credit, data!.map(({ count }) => count)], [1, [1, 8]]);
  assert.equal((await summary(adminOfB)).data!.length, 1);
});

test('an automatic SMS leaves only for a module that is switched on, and never holds up its cause', async () => {
  const { db, home, transaction, request, token, announce, invite, notified, summary, lastTo, adminOfB } = setUp(5);
  await announce({ name: 'Before' });
  const { module } = (await request('admin', SMS_SETTINGS_GET_URL, {}, { token })).data;
  const { id } = module.find(({ name }) => name === 'Announcements')!;
  await request('admin', SMS_SETTINGS_SAVE_URL, { permission: { [`md${id}`]: 1 } }, { token });
  await assert.rejects(
    request('admin', SMS_SETTINGS_SAVE_URL, { permission: {} }, { token: adminOfB }),
    /of all wings/,
  );
  await invite();
  assert.equal(lastTo('Anil'), undefined);

  await announce({ desc: 'No supply. '.repeat(40) });
  await announce({ name: 'Power' });
  assert.match(lastTo('Anil')!, /^Green Meadows: Water\. No supply/);
  assert.equal(notified('Power').length, 4);
  const { remaining_credit, data } = await summary();
  assert.deepEqual([remaining_credit, data![0].notes], [1, 'Not sent, too few credits: Green Meadows: Power.']);

  // The committee hears of it once, until there are new credits.
  const told = () => db.findAll(Notifications, { subject: 'SMS not sent: too few credits' }).length;
  await announce({ name: 'Gas' });
  assert.equal(told(), 2);
  transaction(work => addCredits(work, home, 1));
  assert.equal(told(), 0);
  await announce({ name: 'Lift' });
  assert.equal(told(), 2);
});

test('the operator gives credits while the server runs, which leads the committee to the message, or takes them back', t => {
  const folder = mkdtempSync(join(tmpdir(), 'orvella-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'society.db');
  const { db, society, admin, close } = testServer({ file });
  const home = society();
  const { id: membership_id } = admin(home);
  const data = JSON.stringify({ [`md${adminMay.sendSms}`]: 0 });
  admin(home, { permission_id: db.insert(AdminRoles, { society_id: home.id, name: 'Treasurer', data }) });
  const add = (count: string) => {
    const env = { ...process.env, DATABASE: file };
    execFileSync(process.execPath, [join(import.meta.dirname, '../sms-credits.ts'), home.code, count], { env });
    return remainingCredits(db, home.id);
  };
  assert.deepEqual([add('500'), add('-700')], [500, 0]);
  const told = db.findAll(Notifications, {}).map(({ navigate, ...entry }) => [entry.membership_id, navigate]);
  assert.deepEqual(told, [[membership_id, 'SMSMessage']]);
  close();
});
