import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { visitorStatus } from '../protocol/security/visitors.ts';
import type { Membership } from '../server/core/society/records.ts';
import { Visitors } from '../server/gatekeeper/visitor-records.ts';
import { createBook } from '../server/money/books.ts';
import { Vouchers } from '../server/money/tables.ts';
import { Gates } from '../server/security/gate-records.ts';
import { testServer } from '../server/testing.ts';
import { attach, choose, enterSociety, fill, fromMenu, namesOf, openJourney, picture, sees, tap } from './browser.ts';

/** Ten minutes before midnight in India: the afternoon in New York, and the next morning in Sydney. */
let moment = new Date('2027-01-10T18:20:00Z');
const { db, now, phoneOf, close, transaction, ...make } = await openJourney(undefined, undefined, setup =>
  testServer({ ...setup, clock: () => moment }),
);
after(close);

async function entered(member: Membership, timezoneId: string) {
  const page = await phoneOf(member, { timezoneId });
  await page.clock.setSystemTime(moment);
  await enterSociety(page, /^Green Meadows/);
  return page;
}

const visitorsOn = (page: Page) => namesOf(page.getByText(/^(Carpenter|Plumber)$/));

test('in New York and in Sydney it is the day of the society, also once that ends while a screen is open', async () => {
  const home = make.society();
  const [unit] = make.unitsOf(make.wing(home, { name: 'A', floors: 1, units: 1 }));
  const owner = make.member(home, 'user', { unit_id: unit.id, unit_status_id: 1, person: make.person() });
  db.insert(Gates, { society_id: home.id, name: 'Main gate' });
  transaction(work => createBook(work, home.id, { name: 'Main', notes: '', created_by: '', hasDefaultAccounts: true }));
  const letIn = (name: string) => {
    const visit = { unit_id: unit.id, host_id: owner.id, status: visitorStatus.approved, created_at: now() };
    db.insert(Visitors, { society_id: home.id, name, ...visit });
  };
  letIn('Carpenter');
  const [guard, host, guest, office] = await Promise.all([
    entered(make.member(home, 'visitor', { person: make.person() }), 'America/New_York'),
    entered(owner, 'America/New_York'),
    entered(owner, 'Australia/Sydney'),
    entered(make.admin(home), 'Australia/Sydney'),
  ]);

  await tap(guest, /^My Bills/, 'Pay Now');
  await fill(guest, 'Amount', '500');
  await tap(guest, 'Make Payment', 'Cheque');
  await attach(guest, picture, 'Choose Image');
  await tap(guest, 'Save', 'OK');
  await tap(guest, 'Back', /^My Visitors/, /^My Visitors/, 'Filter');
  await guest.getByLabel('To', { exact: true }).fill('2027-01-09');
  await tap(guest, 'Go');

  await choose(guard, 'I am at', 'Main gate');
  await tap(guard, 'Visitor Exit');
  await tap(host, /^My Visitors/, /^My Visitors/);
  assert.deepEqual([await visitorsOn(guard), await visitorsOn(host)], [['Carpenter'], ['Carpenter']]);
  await tap(office, /^Bills/, /^Bill Collection Status/, /^101 /);
  await fromMenu(office, 'Advanced Payment');
  await fill(office, 'Amount', '700');
  await choose(office, 'Ledger Account', 'Cash');

  moment = new Date('2027-01-10T18:35:00Z');
  letIn('Plumber');
  await Promise.all([guard, host, guest, office].map(page => page.clock.fastForward('15:00')));
  const both = ['Plumber', 'Carpenter'];
  await Promise.all([guard, host].map(page => sees(page, 'Plumber')));
  assert.deepEqual([await visitorsOn(guard), await visitorsOn(host)], [both, both]);
  await sees(guest, 'From: 11 Dec 2026 To: 09 Jan 2027');
  await tap(office, 'Save', 'OK');
  const payments = db.findAll(Vouchers, { society_id: home.id }).map(({ amount, date }) => [amount, date]);
  assert.deepEqual(payments, [
    [500_00, '2027-01-10'],
    [700_00, '2027-01-11'],
  ]);
  assert.deepEqual([...guard.faults, ...host.faults, ...guest.faults, ...office.faults], []);
});
