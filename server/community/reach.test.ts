import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BILL_REMINDER_URL } from '../../protocol/collection/collection.ts';
import { ANNOUNCEMENT_REMINDER_URL } from '../../protocol/community/announcements.ts';
import { Memberships } from '../core/society/records.ts';
import { issueBill } from '../money/bills.ts';
import { moneyServer } from '../money/money.testing.ts';
import { setUpResidents } from './announcements.testing.ts';
import { SmsCredits, smsModules, SmsSwitches } from './sms-records.ts';

test('whoever sends a reminder of dues reads how many units it reached: by login, mail or SMS', async () => {
  const { db, home, a, b, c, members, bills, on, transaction, request, enter } = moneyServer();
  transaction(work => issueBill(work, bills.april, [a.id, b.id, c.id]));
  on('2027-05-05');
  const remind = async () =>
    (await request('admin', BILL_REMINDER_URL, { reminder_type: 'bill_all' }, { token: enter(members.committee) }))
      .message;
  const addCredits = (count: number) => db.insert(SmsCredits, { society_id: home.id, count });

  assert.equal(await remind(), 'Reminder sent to 2 units.', 'nobody has the third');
  const { owner, landlord, tenant } = members;
  for (const { id } of [owner, tenant]) db.update(Memberships, id, { person_id: null, email: '' });
  const some = 'Reminder sent to 1 unit. 1 unit has not registered yet.';
  assert.equal(await remind(), some, 'the landlord still has a login');
  db.update(Memberships, landlord.id, { person_id: null });
  assert.equal(await remind(), 'Reminder reached nobody. 2 units have not registered yet.');
  db.update(Memberships, tenant.id, { email: 'tara@example.com' });
  assert.equal(await remind(), some);
  db.insert(SmsSwitches, { society_id: home.id, module: smsModules.bill.id });
  addCredits(1);
  assert.equal(await remind(), some, 'too few credits for all');
  addCredits(1);
  assert.equal(await remind(), 'Reminder sent to 2 units.');
});

test('a reminder in the app reaches those who have a login, each person once', async () => {
  const { db, request, token, people, announce } = setUpResidents();
  const { id } = await announce();
  const remind = async () => (await request('admin', ANNOUNCEMENT_REMINDER_URL, { id }, { token })).message;
  const { Anil, Lata, Tara, Bela } = people;
  db.update(Memberships, Bela.id, { person_id: Anil.person_id });
  for (const resident of [Lata, Tara]) db.update(Memberships, resident.id, { person_id: null });
  assert.equal(await remind(), 'Reminder sent to 1 member. 2 members have not registered yet.');
});
