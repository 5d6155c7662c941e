import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { createBook } from '../server/money/books.ts';
import { enterSociety, fill, openJourney, tap } from './browser.ts';

const { phone, close, ...make } = await openJourney();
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

  const page = await phone({ primary_token: make.signIn(asha) });
  const choose = async (label: string, name: string) => {
    await tap(page, new RegExp(`^${label}: `));
    await page.getByRole('radio', { name, exact: true }).click();
  };
  const fromMenu = async (name: string) => {
    await tap(page, 'Menu');
    await page.getByRole('menuitem', { name }).click();
  };
  const save = async () => {
    await tap(page, 'Save');
    await tap(page, 'OK');
  };
  for (const name of [/^Green Meadows/, /^Bills/, /^Bill Collection Status/, /^101 /]) await tap(page, name);

  await fromMenu('Advanced Payment');
  await fill(page, 'Amount', '5000');
  await choose('Ledger Account', 'Bank');
  await choose('Payment mode', 'Cheque');
  await fill(page, 'Cheque No. (optional)', '400123');
  await save();

  // The form has the account where the stored receipt has its mode, so an edit could swap or lose them.
  await fromMenu('Receipts');
  await tap(page, /^RC-1.*5000\.00/);
  await fromMenu('Edit');
  await fill(page, 'Amount', '500');
  await save();
  await page.getByRole('button', { name: /^RC-1.*Ledger Name: Bank.*Cheque No: 400123.* 500\.00/ }).waitFor();
  await tap(page, 'Back');

  await fromMenu('Refund Payment');
  await fill(page, 'Amount', '120.50');
  await choose('Select Account', 'Cash');
  await save();

  const resident = await phone({ primary_token: make.signIn(ravi) });
  await enterSociety(resident, /^Green Meadows/);
  for (const name of [/^Notifications/, /^Refund paid/]) await tap(resident, name);
  await resident.getByText('Rs 379.50').waitFor();

  await fromMenu('Wallet');
  await tap(page, /^Refund RF-1/);
  await fromMenu('Delete');
  await tap(page, 'YES');
  await tap(page, 'OK');
  await page.getByRole('button', { name: /^Refund RF-1/ }).waitFor({ state: 'detached' });
  await tap(resident, 'Reload');
  await resident.getByText('Rs 500.00').waitFor();
  assert.deepEqual([...page.faults, ...resident.faults], []);
});
