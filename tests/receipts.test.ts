import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { createBook } from '../server/money/books.ts';
import { choose, enterSociety, fill, fromMenu, holdBack, openJourney, sees, tap } from './browser.ts';

const { phoneOf, close, ...make } = await openJourney();
after(close);

test('the committee records an advance by cheque, corrects it and refunds a part; the resident sees each step', async () => {
  const society = make.society({ name: 'Green Meadows' });
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 }));
  const [asha, ravi] = ['Asha', 'Ravi'].map(first_name => make.person({ first_name, last_name: '' }));
  make.admin(society, { person: asha });
  make.member(society, 'user', { person: ravi, unit_id: flat.id, unit_status_id: 1 });
  make.transaction(work =>
    createBook(work, society.id, { name: 'Main', notes: '', created_by: 'Asha', hasDefaultAccounts: true }),
  );

  const page = await phoneOf(asha);
  await tap(page, /^Green Meadows/, /^Bills/, 'Payment Receipt Summary', 'Filter');
  await page.getByLabel('From').fill('2026-04-01');
  await tap(page, 'Go');
  const [download] = await Promise.all([page.waitForRequest(/receipt\/excel/), fromMenu(page, 'Download Excel')]);
  assert.equal(new URL(download.url()).searchParams.get('start_date'), '2026-04-01');
  await tap(page, 'Back', /^Bill Collection Status/, /^101 /);

  await fromMenu(page, 'Advanced Payment');
  await fill(page, 'Amount', '5000');
  await choose(page, 'Ledger Account', 'Bank');
  await choose(page, 'Payment mode', 'Cheque');
  await fill(page, 'Cheque No. (optional)', '400123');
  await tap(page, 'Save', 'OK');

  // The form has the account where the stored receipt has its mode, so an edit could swap or lose them.
  await fromMenu(page, 'Receipts');
  await tap(page, /^RC-1.*5000\.00/);
  await fromMenu(page, 'Edit');
  await fill(page, 'Amount', '500');
  const release = await holdBack(page, '**/wallet/update');
  await tap(page, 'Save');
  // What is typed now would no longer be saved.
  const amount = page.getByRole('textbox', { name: 'Amount' });
  await amount.click({ force: true });
  await page.keyboard.type('9');
  assert.equal(await amount.inputValue(), '500');
  await release();
  await tap(page, 'OK');
  await page.getByRole('button', { name: /^RC-1.*Ledger Name: Bank.*Cheque No: 400123.* 500\.00/ }).waitFor();
  await tap(page, 'Back');

  await fromMenu(page, 'Refund Payment');
  await fill(page, 'Amount', '120.50');
  await choose(page, 'Select Account', 'Cash');
  await tap(page, 'Save', 'OK');

  const resident = await phoneOf(ravi);
  await enterSociety(resident, /^Green Meadows/);
  await tap(resident, /^Notifications/, /^Refund paid/);
  await sees(resident, '120.50');
  await tap(resident, 'Back', 'Back', /^My Bills/, 'Wallet');
  await sees(resident, 'Rs 379.50');

  await fromMenu(page, 'Wallet');
  await tap(page, /^Refund RF-1/);
  await fromMenu(page, 'Delete');
  await tap(page, 'YES', 'OK');
  await page.getByRole('button', { name: /^Refund RF-1/ }).waitFor({ state: 'detached' });
  await tap(resident, 'Reload');
  await sees(resident, 'Rs 500.00');

  // The advances of a period that began in another year.
  await tap(resident, 'Back', 'Back', 'Society Funds', /^Main/, /^View Transaction Details/, 'Filter');
  await resident.getByLabel('From').fill('2025-12-01');
  await tap(resident, 'Go', /^Member Advances/);
  await sees(resident, /500\.00/, /^A 101/);
  assert.deepEqual([...page.faults, ...resident.faults], []);
});
