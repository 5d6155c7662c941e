import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { addDays, serverDate } from '../protocol/dates.ts';
import { Units } from '../server/core/records.ts';
import { createBook } from '../server/money/books.ts';
import { fill, openJourney, tap, taps } from './browser.ts';

const { db, phone, close, transaction, ...make } = await openJourney();
after(close);

const ok = /^OK$/;
const sees = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).last().waitFor();
const toTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

async function choose(page: Page, picker: string, name: string) {
  await tap(page, new RegExp(`^${picker}:`));
  await page.getByRole('radio', { name, exact: true }).click();
}

/** Wing A has two flats of 600 square feet with their owners, wing B one. */
function society() {
  const home = make.society();
  const wings = Object.entries({ A: 2, B: 1 }).map(([name, units]) => make.wing(home, { name, floors: 1, units }));
  for (const { id: unit_id } of wings.flatMap(wing => make.unitsOf(wing))) {
    db.update(Units, unit_id, { sq_feet: 600 });
    make.member(home, 'user', { unit_id, unit_status_id: 1 });
  }
  transaction(work => createBook(work, home.id, { name: 'Main', notes: '', created_by: '', hasDefaultAccounts: true }));
  return make.admin(home);
}

test('a bill is built from items of each price type, kept as a draft for one wing, generated, read, changed for one unit and summed up', async () => {
  const chair = society();
  const page = await phone({ primary_token: make.signIn({ id: chair.person_id! }), primary_user: '{}' });
  await taps(page, /^Green Meadows/, /^Bills/, /^Generate Maintenance Bills/, /^Add$/);
  await toTab(page, 'Create Bill');
  await taps(page, /^Add$/, 'Add Bill Item');
  await sees(page, 'Select Balancesheet');
  await tap(page, ok);
  await fill(page, 'Name', 'April');
  await choose(page, 'Balancesheet', 'Main');
  await page.getByLabel('Due Date').fill(addDays(serverDate(), 10));
  await tap(page, 'Remove B');

  const items = [
    ['Maintenance', 'Amount', '1000'],
    ['Sinking Fund', 'SQ Price', '0.25'],
    ['Water', 'Unit Price', '2.50'],
  ];
  for (const [name, type, price] of items) {
    await taps(page, 'Add Bill Item', /^Add$/);
    await fill(page, 'Item Name', name);
    await choose(page, 'Type', type);
    await fill(page, 'For owner (self occupied)', price);
    await fill(page, 'For rent', price);
    await taps(page, /^Save$/, new RegExp(`^${name}`));
    await choose(page, 'Ledger Account', name);
    await tap(page, /^Save$/);
  }
  await taps(page, 'Save as Draft', ok);

  await toTab(page, 'Draft');
  await taps(page, 'Create Bill: April', 'Edit Maintenance');
  await fill(page, 'For owner (self occupied)', '1100');
  await taps(page, /^Save$/, 'Next', 'Generate Bill', 'YES');
  await sees(page, 'Bill generated for 2 units.');
  await tap(page, ok);
  const lines = db.all<{
    name: string;
    amount: number;
  }>`select name, sum(amount) as amount from invoice_lines group by name`;
  assert.deepEqual(
    lines.map(({ name, amount }) => `${name} ${amount / 100}`),
    ['Maintenance 2200', 'Sinking Fund 300', 'Water 0'],
  );

  await taps(page, /^April/, 'Update Reading', 'Add Reading');
  const box = (name: string) => page.getByRole('textbox', { name });
  await box('Previous Reading, A 101').fill('100');
  await box('Current Reading, A 101').fill('140');
  await taps(page, /^Save$/);
  await sees(page, 'Readings saved for 1 unit.');
  await taps(page, ok, 'Back', 'Back', /^102 /, 'Add Reading');
  await fill(page, 'Previous Reading', '50');
  await fill(page, 'Current Reading', '60');
  await taps(page, 'Generate Bill', 'YES');
  await sees(page, 'Rs 1275.00 is due');

  await taps(page, ok, 'Menu');
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await taps(page, 'Delete Sinking Fund', 'YES', 'Edit Water');
  await fill(page, 'Current Reading', '70');
  await tap(page, /^Save$/);
  await sees(page, 'Rs 1150.00');
  await taps(page, /^Update$/, 'YES');
  await sees(page, /^Bill No/);

  await taps(page, 'Back', 'Menu');
  await page.getByRole('menuitem', { name: 'Statistics' }).click();
  await sees(page, '2500.00');
  assert.deepEqual(page.faults, []);
});
