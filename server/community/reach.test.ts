import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BILL_REMINDER_URL } from '../../protocol/collection/collection.ts';
import { ANNOUNCEMENT_REMINDER_URL } from '../../protocol/community/announcements.ts';
import { browserToken } from '../../protocol/push.ts';
import { sql } from '../core/database/sql.ts';
import { Memberships } from '../core/society/records.ts';
import { issueBill } from '../money/bills.ts';
import { moneyServer } from '../money/money.testing.ts';
import { notifyOfInvoices } from '../money/notices.ts';
import { standings } from '../money/standing.ts';
import { setUpResidents } from './announcements.testing.ts';
import { SmsCredits, smsModules, SmsSwitches } from './sms-records.ts';

test('whoever sends a reminder of dues reads how many units it reached: by login, mail or SMS', async () => {
  const { db, home, a, b, c, members, bills, on, transaction, request, enter, signIn } = moneyServer();
  const { owner, landlord, tenant } = members;
  for (const { person_id } of [owner, landlord, tenant]) signIn({ id: person_id! }, browserToken + person_id);
  transaction(work => issueBill(work, bills.april, [a.id, b.id, c.id]));
  on('2027-05-05');
  const remind = async () =>
    (await request('admin', BILL_REMINDER_URL, { reminder_type: 'bill_all' }, { token: enter(members.committee) }))
      .message;
  const addCredits = (count: number) => db.insert(SmsCredits, { society_id: home.id, count });

  assert.equal(await remind(), 'Reminder sent to 2 units.', 'nobody has the third');
  for (const { id } of [owner, tenant]) db.update(Memberships, id, { person_id: null, email: '' });
  const some = 'Reminder sent to 1 unit. 1 unit has not registered yet or is signed out.';
  assert.equal(await remind(), some, 'the landlord still has a login');
  db.update(Memberships, landlord.id, { person_id: null });
  assert.equal(await remind(), 'Reminder reached nobody. 2 units have not registered yet or are signed out.');
  db.update(Memberships, tenant.id, { email: 'tara@example.com' });
  assert.equal(await remind(), some);
  const mailed =
    "Reminder reached nobody. 1 unit has not registered yet or is signed out. 1 unit has had today's mail already.";
  assert.equal(await remind(), mailed);
  on('2027-05-06');
  db.insert(SmsSwitches, { society_id: home.id, module: smsModules.bill.id });
  addCredits(1);
  assert.equal(await remind(), some, 'too few credits for all');
  addCredits(1);
  assert.equal(await remind(), 'Reminder sent to 2 units.');
  db.update(Memberships, owner.id, { contact: '0000000000' });
  addCredits(1);
  assert.equal(await remind(), some, 'the owner has no phone, so no credit is spent on them');
});

test('an address gets one mail for all of its units, ten a day, and no link in them', () => {
  const { db, home, a, b, members, bills, transaction, on, outbox } = moneyServer();
  for (const { id } of [members.owner, members.tenant]) db.update(Memberships, id, { email: 'rao@example.com' });
  const named = { ...bills.april, name: 'April, see www.dues.example' };
  const bill = transaction(work => issueBill(work, named, [a.id, b.id]).bill);
  const notify = () =>
    transaction(work => {
      const invoices = standings(work, sql`bill_id = ${bill.id}`);
      notifyOfInvoices({ ...work, society: { ...home, name: 'Pay at http://dues.example' } }, bill, invoices, 'issued');
    });
  for (const day of ['2027-04-01', '2027-04-02']) {
    on(day);
    for (let count = 0; count < 11; count++) notify();
  }
  assert.equal(outbox.messages.length, 20);
  const [{ subject, text }] = outbox.messages;
  assert.equal(subject, 'Pay at http: //dues. example: New bill');
  assert.match(text, /^April, see www. dues. example, A 101: Rs [\d.]+ is .*\nApril, .*, A 102: .*$/);
});

test('a reminder in the app reaches those who are signed in, each person once', async () => {
  const { db, request, token, people, announce, signIn } = setUpResidents();
  const { id } = await announce();
  const { Anil, Lata, Bela } = people;
  signIn({ id: Anil.person_id! }, `${browserToken}anil`);
  db.update(Memberships, Bela.id, { person_id: Anil.person_id });
  db.update(Memberships, Lata.id, { person_id: null });
  // Tara is signed out.
  const { message } = await request('admin', ANNOUNCEMENT_REMINDER_URL, { id }, { token });
  assert.equal(message, 'Reminder sent to 1 member. 2 members have not registered yet or are signed out.');
});
