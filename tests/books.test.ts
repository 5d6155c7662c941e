import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { attach, choose, fill, fromMenu, openJourney, sees, tap } from './browser.ts';

const { phoneOf, close, ...make } = await openJourney();
after(close);

const [add, save, back] = [/^Add$/, /^Save$/, /^Back$/];

/** From the menu that lists them. */
async function readsReports(page: Page) {
  const reports = [
    [/^Cash Book/, /Opening Bal. ₹ 1000.00Closing Bal. ₹ 249.50/, /^Total Expenses₹ 750.50$/, /^Expense - EX-1/],
    [/^Balance Sheet/, /^Accumulated Surplus \/ Deficit-750.50$/, /^Total Liabilities249.50$/, /^Total Assets249.50$/],
    [/^Income & Expenditure/, /^Repairs750.50$/, /^Deficit.*750.50$/],
  ];
  for (const [report, ...figures] of reports) {
    await tap(page, report);
    await sees(page, ...figures);
    await tap(page, back);
  }
}

test('a treasurer opens a book, records an expense with its bill and corrects it; a resident reads the same', async () => {
  const home = make.society();
  const [{ id: unit_id }] = make.unitsOf(make.wing(home, { name: 'A', floors: 1, units: 1 }));
  const page = await phoneOf(make.admin(home));
  await tap(page, /^Green Meadows/, /^Accounting/, add);
  await fill(page, 'Name', 'Main');
  await tap(page, save, 'OK', /^Main/, /^Opening Balances/);
  await fill(page, 'Cash', '1000');
  await fill(page, 'Reserve Fund', '1000');
  await tap(page, save, 'OK', /^Create Accounting Vouchers/, /^Expense/);

  await choose(page, 'Paid From', 'Cash');
  await choose(page, 'Paid To', 'Repairs');
  await fill(page, 'Narration', 'Pump room');
  await attach(
    page,
    { name: 'bill.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') },
    'Attachement',
    /^Document$/,
  );
  await sees(page, 'bill.pdf is attached.');
  await tap(page, save);
  await sees(page, 'Amount must be more than 0.');
  await tap(page, 'OK');
  await fill(page, 'Amount', '700');
  await tap(page, save, 'OK', /^Expense - EX-1.*700\.00/);
  await fromMenu(page, 'Edit');
  await fill(page, 'Amount', '750.50');
  await tap(page, save, 'OK');
  await sees(page, '₹ 249.50');
  await tap(page, back, back, /^View Financial Reports/);
  await readsReports(page);

  const resident = await phoneOf(make.member(home, 'user', { unit_id, unit_status_id: 1, person: make.person() }));
  await tap(resident, /Green Meadows/, /^Society Funds/, /^Main/, /^View Transaction Details/);
  await tap(resident, /^Expense - EX-1.*750\.50.*Pump room/);
  await sees(resident, 'Download Attachment');
  await tap(resident, back, back);
  await readsReports(resident);
  assert.deepEqual([...page.faults, ...resident.faults], []);
});
