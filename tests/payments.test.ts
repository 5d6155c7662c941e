import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { priceType } from '../protocol/money/kinds.ts';
import { sql } from '../server/core/database/sql.ts';
import { unitLabel } from '../server/core/society/layout.ts';
import type { Membership } from '../server/core/society/records.ts';
import { issueBill } from '../server/money/bills.ts';
import { createBook } from '../server/money/books.ts';
import { accountIdsOf } from '../server/money/money.testing.ts';
import { notifyOfInvoices } from '../server/money/notices.ts';
import { standings } from '../server/money/standing.ts';
import { Vouchers } from '../server/money/tables.ts';
import { openPracticeGateway } from '../server/scenarios/practice-gateway.ts';
import { attach, enterSociety, fill, fromMenu, holdBack, openJourney, picture, sees, tap, tapOn } from './browser.ts';

const { db, phoneOf, close, transaction, settings, ...make } = await openJourney();
after(close);

const card = /^Card, UPI/;
const atGateway = (page: Page, name: string) => page.frameLocator('iframe').getByRole('button', { name }).click();

async function notificationsOf(member: Membership) {
  const page = await phoneOf(member);
  await enterSociety(page, /^Green Meadows/);
  await tap(page, /^Notifications/);
  return page;
}

/** The owner of A 101, and of further homes there, is notified of a bill of 1,250.50 for each. */
function billed(homes = 1) {
  const society = make.society();
  const units = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: homes }));
  const person = make.person();
  const [resident] = units.map(({ id }) => make.member(society, 'user', { unit_id: id, unit_status_id: 1, person }));
  transaction(work => {
    const book = createBook(work, society.id, { name: 'Main', notes: '', created_by: '', hasDefaultAccounts: true });
    const prices = { owner_price: 1250_50, rented_price: 0, closed_price: 0 };
    const lines = [
      { name: 'Upkeep', type: priceType.fixed, account_id: accountIdsOf(db, book).Maintenance, ...prices },
    ];
    const head = { society_id: society.id, book_id: book.id, invoice_date: work.today, due_date: work.today };
    const { bill } = issueBill(
      work,
      { ...head, name: 'April', lines },
      units.map(({ id }) => id),
    );
    notifyOfInvoices({ ...work, society }, bill, standings(work, sql`bill_id = ${bill.id}`), 'issued');
  });
  return { society, resident, chair: make.admin(society) };
}

async function openBills(resident: Membership) {
  const page = await notificationsOf(resident);
  await tap(page, /^New bill/);
  await sees(page, 'Download Bill');
  await tap(page, 'Back', 'Back', /^My Bills/);
  return page;
}

test('a resident uploads a proof with a wrong amount, the committee corrects and accepts it, and the bill is paid', async () => {
  const { resident, chair } = billed();
  const page = await openBills(resident);
  await tap(page, 'Pay Now');
  await fill(page, 'Amount', '12505');
  await tap(page, 'Make Payment', 'Cheque', 'Save');
  await sees(page, 'Please choose image');
  await tap(page, 'OK');
  await fill(page, 'Cheque No.', '400123');
  await attach(page, picture, 'Choose Image');
  await page.getByRole('button', { name: 'The chosen picture' }).waitFor();
  await tap(page, 'Save', 'OK');
  await sees(page, /Uncleared Balance\s*Rs 12505.00/);

  const office = await notificationsOf(chair);
  await tap(office, /^Payment to approve/);
  await fromMenu(office, 'Wallet');
  await tap(office, /^Payment by Cheque/);
  await fromMenu(office, 'Edit');
  await fill(office, 'Amount', '1250.50');
  await tap(office, 'Save', 'OK', 'Back', /^Payment by Cheque/);
  await sees(office, '400123', '1250.50');
  // Here the dialog's button lies under the second half of a double tap.
  await office.setViewportSize({ width: 360, height: 840 });
  await office.getByRole('button', { name: 'Accept', exact: true }).dblclick();
  await tapOn(office.getByRole('dialog').getByRole('button', { name: 'Accept', exact: true }));
  await tap(office, 'OK');

  await tap(page, 'Reload');
  await sees(page, 'Nothing to pay.');
  assert.deepEqual([...page.faults, ...office.faults], []);
});

test('the second of two equal transfers counts, too, while the first is still on its way', async () => {
  const { resident } = billed();
  const page = await openBills(resident);
  async function upload(file: string) {
    await tap(page, 'Pay Now');
    await fill(page, 'Amount', '500');
    await tap(page, 'Make Payment', /^Bank Transfer/);
    await attach(page, file, 'Choose Image');
    await page.getByRole('button', { name: 'The chosen picture' }).waitFor();
    await tap(page, 'Save');
  }
  const release = await holdBack(page, '**/bill/receipt/upload');
  await upload(picture);
  await tap(page, 'Back', 'Back', 'Back');
  await upload(picture.replace('icon', 'policeman'));
  await tap(page, 'OK');
  await release();
  await tap(page, 'OK');
  await sees(page, /Uncleared Balance\s*Rs 1000.00/);
});

test('a card payment fails once and then succeeds; its receipt is in the wallet and the bank book', async () => {
  settings.practiceGateway = openPracticeGateway();
  const { resident, chair } = billed();
  const page = await openBills(resident);
  await tap(page, 'Pay Now', 'Make Payment', card);
  await atGateway(page, 'Fail');
  await sees(page, 'The practice bank has declined this payment.');
  await tap(page, /^My Bills$/, 'Pay Now', 'Make Payment', card);
  await atGateway(page, 'Pay');
  await sees(page, 'Payment Success');
  await tap(page, /^My Bills$/);
  await sees(page, 'Nothing to pay.');
  await tap(page, 'Wallet');
  await sees(page, 'Payment RC-1');

  const office = await notificationsOf(chair);
  await tap(office, 'Back', /^Accounting/, /^Main/, /^View Financial Reports/, /^Bank Book/);
  await sees(office, /Closing Bal.\s*₹ 1250.50/);
  assert.deepEqual([...page.faults, ...office.faults], []);
});

test('an owner of two homes sees which one they are about to pay for, and pays that one', async () => {
  settings.practiceGateway = openPracticeGateway();
  const page = await phoneOf(billed(2).resident);
  await enterSociety(page, /A 102/);
  await tap(page, 'A 102, Green Meadows, my properties');
  await enterSociety(page, /A 102/);
  await tap(page, /^My Bills/, 'Pay Now');
  await sees(page, 'For A 102');
  await tap(page, 'Make Payment');
  await sees(page, 'Amount Payable for A 102');
  await tap(page, card);
  await atGateway(page, 'Pay');
  await sees(page, 'Payment Success');
  const { unit_id } = db.findAll(Vouchers, {}).at(-1)!;
  assert.deepEqual([unitLabel(db, unit_id), page.faults], ['A 102', []]);
});

test('a payment counts for the home where it began, whichever is open when the gateway ends it', async () => {
  const gateway = openPracticeGateway();
  settings.practiceGateway = { ...gateway, checkoutPath: undefined };
  const page = await phoneOf(billed(2).resident);
  await page.evaluate(`window.Razorpay = function (checkout) {
    return { on() {}, open() { window.checkout = checkout; } };
  }`);
  await enterSociety(page, /A 102/);
  await tap(page, /^My Bills/, 'Pay Now', 'Make Payment', card);
  const id = gateway.pay(String(await (await page.waitForFunction('window.checkout?.order_id')).jsonValue()));
  await tap(page, 'Back', 'YES', 'Back', 'A 102, Green Meadows, my properties');
  await enterSociety(page, /A 101/);
  await page.evaluate(`checkout.handler({ razorpay_payment_id: '${id}' })`);
  await tap(page, /^My Bills/);
  await sees(page, /Total Due\s*Rs 1250.50/);
  assert.equal(unitLabel(db, db.findAll(Vouchers, {}).at(-1)!.unit_id), 'A 102');
});

test("a gateway's page and a payment whose report is lost are both credited", async () => {
  settings.practiceGateway = openPracticeGateway();
  const page = await openBills(billed().resident);
  await tap(page, 'Pay Now');
  await fill(page, 'Amount', '250.50');
  await tap(page, 'Make Payment', 'Paytm', 'Back', /^NO$/);
  await atGateway(page, 'Pay');
  await sees(page, /Total Due\s*Rs 1000.00/);

  await page.route('**/paymentr/success', route => route.abort());
  await tap(page, 'Pay Now', 'Make Payment', card);
  await atGateway(page, 'Pay');
  await sees(page, 'Please do not pay again.');
  await tap(page, 'Back', 'YES');
  await sees(page, 'Nothing to pay.');
  assert.deepEqual(page.faults, []);
});

test("with a gateway account, the browser opens the gateway's script with the order and the society's key", async t => {
  const { society, resident } = billed();
  const gateway = openPracticeGateway();
  Object.assign(settings, { practiceGateway: undefined, gatewayAccounts: { [society.code]: gateway.account } });
  t.mock.method(globalThis, 'fetch', (request: unknown) => gateway.fetch(request as Request));
  const page = await openBills(resident);
  await page.exposeFunction('pay', (key: string, amount: number, order_id: string) =>
    key === gateway.account.key_id ? gateway.pay(order_id, { amount }) : '',
  );
  const body = `window.Razorpay = function ({ key, amount, order_id, handler }) {
    return { on() {}, open: async () => handler({ razorpay_payment_id: await pay(key, amount, order_id) }) };
  }`;
  await page.route('https://checkout.razorpay.com/**', route =>
    route.fulfill({ contentType: 'text/javascript', body }),
  );
  await tap(page, 'Pay Now', 'Make Payment', card);
  await sees(page, 'Payment Success');
  assert.deepEqual(page.faults, []);
});
