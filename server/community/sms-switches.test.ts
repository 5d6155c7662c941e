import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BILL_REMINDER_URL } from '../../protocol/collection/collection.ts';
import { WALLET_ADD_MONEY } from '../../protocol/collection/wallet.ts';
import { ANNOUNCEMENT_SAVE_URL } from '../../protocol/community/announcements.ts';
import { EVENT_SAVE_URL } from '../../protocol/community/events.ts';
import { MEETING_SAVE_URL } from '../../protocol/community/meetings.ts';
import { POLL_SAVE_URL } from '../../protocol/community/polls.ts';
import { SMS_SETTINGS_GET_URL, SMS_SETTINGS_SAVE_URL } from '../../protocol/community/sms.ts';
import { ticketKinds } from '../../protocol/community/ticket-kinds.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { Memberships } from '../core/society/records.ts';
import { issueBill } from '../money/bills.ts';
import { moneyServer } from '../money/money.testing.ts';
import { SmsCredits } from './sms-records.ts';
import { Tickets } from './ticket-records.ts';

test('each switch of the SMS settings sends the texts of its own module, and no others', async () => {
  const server = moneyServer();
  const { db, outbox, home, wingA, a, members } = server;
  const resident = db.find(Memberships, { unit_id: a.id })!;
  db.insert(SmsCredits, { society_id: home.id, count: 100 });
  server.transaction(work => issueBill(work, server.bills.april, [a.id]));
  server.on('2027-05-05');
  const post = <Body>(endpoint: Endpoint<Body>, fields: object, by = members.committee) =>
    server.request(by.role, endpoint, fields, { token: server.enter(by) });

  const [wing_id, when] = [[wingA.id], '2027-06-01 18:30'];
  const poll = { transaction_date: '2027-06-01', member_type_id: 1, is_result_confidential: 1, is_multiple: 1 };
  const advance = { total_amount_paid: '5', payment_date: '2027-05-05', payment_method: server.account.Bank };
  const complaint = { name: 'Leak', desc: 'It drips.', category_id: 101, wing_id };
  async function causeAll() {
    await post(BILL_REMINDER_URL, { reminder_type: 'bill_all' });
    await post(WALLET_ADD_MONEY, { ...advance, unit_id: a.id });
    await post(ANNOUNCEMENT_SAVE_URL, { name: 'Water', desc: 'No supply.', wing_id, types: [1, 3] });
    await post(MEETING_SAVE_URL, { name: 'Budget', meeting_datetime: when, wing_id, types: [1, 3] });
    await post(EVENT_SAVE_URL, { name: 'Holi', date: when });
    await post(POLL_SAVE_URL, { ...poll, name: 'Colour?', wing_id, option_1: 'Red', option_2: 'Blue' });
    await post(ticketKinds.complain.save, complaint, resident);
    await post(ticketKinds.complain.save, { ...complaint, id: db.findAll(Tickets, {}).at(-1)!.id, status_id: 12 });
  }

  const expected: Record<string, RegExp> = {
    'Bills and reminders': /is due on your bills/,
    Payments: /Rs 5\.00 for .* was received/,
    Announcements: /Water\. No supply/,
    Meetings: /Meeting: Budget\. 01 Jun 2027 6:30 PM/,
    Events: /Holi, 01 Jun 2027/,
    Voting: /vote by 01 Jun 2027\. Colour\?/,
    Complaints: /Status changed.*Leak/,
  };
  const token = server.enter(members.committee);
  for (const { id, name } of (await server.request('admin', SMS_SETTINGS_GET_URL, {}, { token })).data.module) {
    await post(SMS_SETTINGS_SAVE_URL, { permission: { [`md${id}`]: 1 } });
    outbox.messages.length = 0;
    await causeAll();
    const texts = outbox.messages.filter(({ to }) => to === `+91${resident.contact}`).map(({ text }) => text);
    assert.equal(texts.length, 1, name);
    assert.match(texts[0], expected[name]);
  }
});
