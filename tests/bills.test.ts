import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { after, test } from 'node:test';
import { noticeKinds } from '../protocol/community/notifications.ts';
import { addDays } from '../protocol/dates.ts';
import { uncheckedRoute } from '../protocol/routes.ts';
import { dayOf } from '../server/core/clock.ts';
import { Files } from '../server/core/documents/files.ts';
import { notify } from '../server/core/messages/notify.ts';
import { Units } from '../server/core/society/records.ts';
import { createBook } from '../server/money/books.ts';
import {
  attach,
  choose,
  countOf,
  fill,
  fromMenu,
  holdBack,
  openJourney,
  picture,
  sees,
  tap,
  tick,
  toTab,
} from './browser.ts';

const { db, phoneOf, close, transaction, ...make } = await openJourney();
after(close);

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
  const page = await phoneOf(chair);
  await tap(page, /^Green Meadows/, /^Bills/, /^Generate Maintenance Bills/, /^Add$/);
  await toTab(page, 'Create Bill');
  await tap(page, /^Add$/, 'Add Bill Item');
  await sees(page, 'Select Balancesheet');
  await tap(page, 'OK');
  await fill(page, 'Name', 'April');
  await choose(page, 'Balancesheet', 'Main');
  await page.getByLabel('Due Date').fill(addDays(dayOf(make.now()), 10));
  // The second half of a double tap meets the next wing, which has moved up.
  await page.getByRole('button', { name: 'Remove A' }).dblclick();
  await tick(page, 'Wing', 'A');
  await tap(page, 'Remove B');

  const items = [
    ['Maintenance', 'Amount', '1000'],
    ['Sinking Fund', 'SQ Price', '0.25'],
    ['Water', 'Unit Price', '2.50'],
  ];
  // A new item needs the price types, which come with the list.
  const release = await holdBack(page, '**/bills/item/lists');
  await tap(page, 'Add Bill Item');
  assert.equal(await countOf(page.getByRole('button', { name: /^Add$/ })), 0);
  await release();
  await tap(page, 'Back');
  for (const [name, type, price] of items) {
    await tap(page, 'Add Bill Item', /^Add$/);
    await fill(page, 'Item Name', name);
    await choose(page, 'Type', type);
    await fill(page, 'For owner (self occupied)', price);
    await fill(page, 'For rent', price);
    await tap(page, /^Save$/, new RegExp(`^${name}`));
    await choose(page, 'Ledger Account', name);
    await tap(page, /^Save$/);
  }
  await tap(page, 'Save as Draft', 'OK');

  await toTab(page, 'Draft');
  await tap(page, 'Create Bill: April', 'Edit Maintenance');
  await fill(page, 'For owner (self occupied)', '1100');
  await tap(page, /^Save$/);
  const answer = await holdBack(page, '**/bills/generate/**');
  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  await name.focus();
  // A tap on a phone leaves the focus in the field, and what is typed now would not be on the bill.
  await page.getByRole('button', { name: 'Next' }).evaluate((button: HTMLElement) => button.click());
  await page.keyboard.type('9');
  assert.equal(await name.inputValue(), 'April');
  await answer();
  await tap(page, 'Generate Bill', 'YES');
  await sees(page, 'Bill generated for 2 units.');
  await tap(page, 'OK');
  const lines = db.all<{
    name: string;
    amount: number;
  }>`select name, sum(amount) as amount from invoice_lines group by name`;
  assert.deepEqual(
    lines.map(({ name, amount }) => `${name} ${amount / 100}`),
    ['Maintenance 2200', 'Sinking Fund 300', 'Water 0'],
  );

  await tap(page, /^April/, 'Update Reading', 'Add Reading');
  const box = (name: string) => page.getByRole('textbox', { name });
  await box('Previous Reading, A 101').fill('100');
  await box('Current Reading, A 101').fill('140');
  assert.ok(!(await page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })))));
  await tap(page, 'Back', 'Stay', /^Save$/);
  await sees(page, 'Readings saved for 1 unit.');
  await tap(page, 'OK', 'Back', 'Back', /^102 /, 'Add Reading');
  await fill(page, 'Previous Reading', '50');
  await fill(page, 'Current Reading', '60');
  await tap(page, 'Generate Bill', 'YES');
  await sees(page, 'Rs 1275.00 is due');

  await tap(page, 'OK');
  await fromMenu(page, 'Edit');
  await tap(page, 'Add Bill Item', /^Sinking Fund/);
  await sees(page, 'Rs 0.25 times 600 sq ft.');
  assert.equal(await page.getByLabel('Amount').inputValue(), '150.00');
  await tap(page, 'Back', 'Back', 'Delete Sinking Fund', 'YES', 'Edit Water');
  await fill(page, 'Current Reading', '70');
  await tap(page, /^Save$/);
  await sees(page, 'Rs 1150.00');
  await tap(page, /^Update$/, 'YES');
  await sees(page, /^Bill No/);

  await tap(page, 'Back');
  await fromMenu(page, 'Statistics');
  await sees(page, '2500.00');
  assert.deepEqual(page.faults, []);
});

test('a meter photo that a notification asks for arrives as it was picked', async () => {
  const chair = society();
  const page = await phoneOf(chair);
  const notice = { kind: noticeKinds.bill, subject: 'Meter', message: 'Please send a photo' };
  transaction(work => notify(work, [chair.id], { ...notice, route: uncheckedRoute('BillManage') }));
  await tap(page, /^Green Meadows/, /^Notifications/, /Please send a photo/);
  await attach(page, picture, 'Choose Image', 'Gallery');
  await page.getByRole('img', { name: 'The chosen picture' }).waitFor();
  await tap(page, 'Save', 'OK');
  const [{ content }] = db.findAll(Files, {});
  assert.deepEqual(Buffer.from(content), readFileSync(picture));
});
