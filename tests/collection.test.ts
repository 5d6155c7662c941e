import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { TRANSACTION_ASSETS_REPORTS_URL } from '../protocol/accounting/reports.ts';
import { MEMBER_WALLET_STATEMENT_LIST_URL, WALLET_URL } from '../protocol/collection/wallet.ts';
import { addDays } from '../protocol/dates.ts';
import { ledgerGroup, penaltyType, priceType } from '../protocol/money/kinds.ts';
import { twoDecimals } from '../protocol/values.ts';
import { dayOf } from '../server/core/clock.ts';
import { Notifications } from '../server/core/messages/notify.ts';
import { issueBill } from '../server/money/bills.ts';
import { createBook } from '../server/money/books.ts';
import { accountIdsOf } from '../server/money/money.testing.ts';
import { receive } from '../server/money/payments.ts';
import { growPenalties } from '../server/money/settling.ts';
import { Bills, Vouchers } from '../server/money/tables.ts';
import {
  choose,
  countOf,
  enterSociety,
  fill,
  fromMenu,
  holdBack,
  namesOf,
  openJourney,
  sees,
  settle,
  tap,
  tapOn,
  unitsOn,
} from './browser.ts';

const { db, phoneOf, close, transaction, request, ...make } = await openJourney();
after(close);

const back = /^Back$/;
const today = dayOf(make.now());

/** Two flats with their owners. `generate` bills each of them 1,000, with a penalty of 50. */
function setUp() {
  const home = make.society();
  const wing = make.wing(home, { name: 'A', floors: 1, units: 2 });
  const [unit] = make.unitsOf(wing);
  for (const { id: unit_id } of make.unitsOf(wing))
    make.member(home, 'user', { unit_id, unit_status_id: 1, first_name: 'Ravi', contact: '9811111111' });
  const book = transaction(work =>
    createBook(work, home.id, { name: 'Main', notes: '', created_by: '', hasDefaultAccounts: true }),
  );
  const account = accountIdsOf(db, book);
  const chair = make.admin(home);
  const session = { token: make.enter(chair) };
  /** Issues a bill as it was done on that day. */
  function generate(name: string, daysAgo = 0) {
    const [invoice_date, due_date] = [addDays(today, -daysAgo), addDays(today, 10 - daysAgo)];
    const prices = { owner_price: 1000_00, rented_price: 1000_00, closed_price: 0 };
    const fields = {
      society_id: home.id,
      book_id: book.id,
      is_regular: 1,
      selection: String(wing.id),
      lines: [{ name: 'Maintenance', type: priceType.fixed, account_id: account.Maintenance, ...prices }],
      penalty_type: penaltyType.fixed,
      penalty_value: 50_00,
      penalty_account_id: account['Late Fees'],
    };
    const unitIds = make.unitsOf(wing).map(({ id }) => id);
    const dates = { start_date: invoice_date, end_date: due_date, invoice_date, due_date };
    transaction(work => {
      issueBill({ ...work, today: invoice_date }, { ...fields, ...dates, name }, unitIds);
      growPenalties(work, home.id);
    });
  }
  async function enter() {
    const page = await phoneOf(chair);
    await enterSociety(page, /^Green Meadows/);
    return page;
  }
  return { unit, book, account, chair, session, generate, enter };
}

test('a bill is paid by a cheque that clears and by a transfer, then the cheque is deleted; all figures agree', async () => {
  const { unit, book, session, generate, enter } = setUp();
  generate('April');
  const page = await enter();
  await tap(page, /^Bills/, /^Generate Maintenance Bills/, /^April/);

  /** From the grid to the invoice, where it stays. */
  async function agree(cell: string, figures: { due: string; uncleared: string; received: string }) {
    await page.getByRole('button', { name: cell, exact: true }).waitFor();
    await tap(page, /^101 /);
    await sees(page, `Total DueRs ${figures.due}`);
    const canRemind = await page.getByRole('button', { name: 'Remind by SMS' }).isVisible();
    assert.equal(canRemind, figures.due !== '0.00');
    const [unit_id, period] = [unit.id, { start_date: today, end_date: today }];
    const wallet = await request('admin', WALLET_URL, { unit_id }, session);
    const statement = await request('admin', MEMBER_WALLET_STATEMENT_LIST_URL, { unit_id }, session);
    const bank = await request(
      'admin',
      TRANSACTION_ASSETS_REPORTS_URL,
      { ...period, balancesheet_id: book.id, category_id: ledgerGroup.bank },
      session,
    );
    assert.deepEqual(
      [
        wallet.total_user_balance,
        wallet.total_amount_pending_approval,
        statement.total_due,
        statement.total_credit,
        twoDecimals(bank.total_income),
      ],
      ['0.00', figures.uncleared, figures.due, figures.received, figures.received],
    );
  }
  await agree('101 Due, ₹ 1000.00', { due: '1000.00', uncleared: '0.00', received: '0.00' });

  await tap(page, 'Make Paid');
  await fill(page, 'Receipt Amount', '400');
  await choose(page, 'Ledger Account', 'Bank');
  await choose(page, 'Payment mode', 'Cheque');
  await tapOn(page.getByRole('switch', { name: 'Is cheque cleared?' }));
  await tap(page, /^Paid$/);
  await sees(page, /^This payment will stay uncleared/);
  await tap(page, 'YES', 'OK');
  await agree('101 To approve', { due: '1000.00', uncleared: '400.00', received: '0.00' });

  await tap(page, 'Make Paid');
  await sees(page, /^Kindly accept or reject/);
  await tap(page, 'OK', /^Payment by Cheque/, 'Accept');
  await tapOn(page.getByRole('dialog').getByRole('button', { name: 'Accept', exact: true }));
  await tap(page, 'OK');
  await sees(page, 'Total DueRs 600.00');
  await tap(page, back);
  await agree('101 Due, ₹ 600.00', { due: '600.00', uncleared: '0.00', received: '400.00' });

  let tries = 0;
  await page.route('**/bills/make/paid', async route => {
    const response = await route.fetch();
    await (++tries < 3 ? route.abort() : route.fulfill({ response }));
  });
  await tap(page, 'Make Paid');
  await choose(page, 'Ledger Account', 'Bank');
  await tap(page, /^Paid$/, 'YES');
  await sees(page, 'Receipt RC-2 is recorded. The bill is paid.');
  await tap(page, 'OK');
  assert.equal(tries, 3);
  await agree('101 Paid, Bank Transfer', { due: '0.00', uncleared: '0.00', received: '1000.00' });

  await tap(page, /^Received on/, /^Payment RC-1/);
  await fromMenu(page, 'Delete');
  await tap(page, 'YES', 'OK', back, back);
  await agree('101 Due, ₹ 400.00', { due: '400.00', uncleared: '0.00', received: '600.00' });
  assert.deepEqual(page.faults, []);
});

test('money whose response is lost is stored once, also if it is entered again from another screen', async () => {
  const { unit, generate, enter } = setUp();
  generate('April');
  const page = await enter();
  await tap(page, /^Bills/, /^Generate Maintenance Bills/, /^April/);
  async function pay() {
    await tap(page, /^101 /, 'Make Paid');
    await fill(page, 'Receipt Amount', '400');
    await choose(page, 'Ledger Account', 'Cash');
    await tap(page, /^Paid$/, 'YES');
  }
  async function advance() {
    await fromMenu(page, 'Advanced Payment');
    await fill(page, 'Amount', '300');
    await choose(page, 'Ledger Account', 'Cash');
    await tap(page, 'Save');
  }
  const lose = (address: string) => page.route(address, route => route.fetch().then(() => route.abort()), { times: 4 });
  await lose('**/bills/make/paid');
  await pay();
  await tap(page, 'OK', 'Cancel', back);
  await pay();
  await sees(page, /has arrived after all/);
  await tap(page, 'OK', 'Cancel');

  await lose('**/wallet/add/money');
  await advance();
  await tap(page, 'OK', back, back, back, back, /^Bill Collection Status/, /^101 /);
  await advance();
  await sees(page, /has arrived after all/);
  assert.equal(db.findAll(Vouchers, { unit_id: unit.id }).length, 2);
});

test("a unit's overdue bills are paid from its wallet first, without the penalty, then in cash", async () => {
  const { unit, account, generate, enter } = setUp();
  generate('March', 40);
  generate('April', 20);
  transaction(work => receive(work, unit, { amount: 300_00, date: today, accountId: account.Bank }));
  const page = await enter();
  await tap(page, /^Bills/, /^Bill Collection Status/);
  assert.match(await unitsOn(page), /^101 Overdue, 30 days, ₹ 2100.00, ₹ 300.00, 102 /);

  await tap(page, /^101 /, 'Make Paid All');
  await tapOn(page.getByRole('switch', { name: 'Exclude Penalty' }));
  await sees(page, 'Outstanding Due:Rs 1700.00');
  await tap(page, /^Paid$/, 'YES');
  await sees(page, /^The money in the wallet was used. Rs 1700.00 is still due. .* "Advance"/);
  await tap(page, 'OK', /^101 Overdue, 30 days, ₹ 1700.00$/, 'Make Paid All');
  assert.equal(await page.getByRole('textbox', { name: 'Receipt amount' }).inputValue(), '1700');
  await choose(page, 'Ledger Account', 'Cash');
  await tap(page, /^Paid$/, 'YES', 'OK');
  await page.getByRole('button', { name: '101 No dues', exact: true }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('bills to print are chosen from the new period only, also while its list loads', async () => {
  const { generate, enter } = setUp();
  generate('March', 40);
  generate('April');
  const page = await enter();
  await tap(page, /^Bills/, /^Print Bills/);
  const start = page.getByLabel('Start Date');
  const bills = page.getByRole('checkbox');
  await start.fill(addDays(today, -50));
  await settle(page);
  const release = await holdBack(page, '**/bills/dd/lists');
  await start.fill(today);
  await tap(page, 'Bills: Select Bills');
  assert.equal(await countOf(bills), 0);
  await release();
  assert.deepEqual(await namesOf(bills), ['April']);
});

test('one of four bills is paid as of a day before its penalty, and no more than that is in the books', async () => {
  const { unit, book, chair, session, generate, enter } = setUp();
  for (const [name, daysAgo] of [
    ['March', 90],
    ['April', 60],
    ['May', 30],
    ['June', 15],
  ] as const)
    generate(name, daysAgo);
  const page = await enter();
  await tap(page, /^Bills/, /^Bill Collection Status/, /^101 /);
  for (const name of ['March', 'April', 'May'])
    await tapOn(page.getByRole('checkbox', { name: new RegExp(`^${name}`) }));
  await tap(page, 'Make Paid All');
  const amount = page.getByRole('textbox', { name: 'Receipt amount' });
  const paidOn = addDays(today, -6);
  for (const [name, due, asked, askedThen] of [
    ['July', '2050.00', '1050', '1000'],
    ['August', '3000.00', '400', '400'],
  ]) {
    generate(name);
    make.pushes.add(chair.person_id!, { type: 'notification', id: name, title: 'New bill' })();
    await sees(page, `Total DueRs ${due}`);
    assert.equal(await amount.inputValue(), asked);
    await page.getByLabel('Payment Date').fill(paidOn);
    assert.equal(await amount.inputValue(), askedThen);
    await amount.fill('400');
  }
  await tap(page, 'Cancel');
  for (const name of ['July', 'August']) await tapOn(page.getByRole('checkbox', { name: new RegExp(`^${name}`) }));
  await tap(page, 'Make Paid All');
  assert.equal(await amount.inputValue(), '1000');
  await choose(page, 'Ledger Account', 'Bank');
  const release = await holdBack(page, '**/make/paid/all');
  await tap(page, /^Paid$/, 'YES');
  // What is typed now would no longer be booked.
  await amount.click({ force: true });
  await page.keyboard.type('9');
  assert.equal(await amount.inputValue(), '1000');
  await release();
  await sees(page, 'Receipt RC-1 is recorded. The bill is paid.');
  await tap(page, 'OK');

  const { transactions, total_user_balance } = await request('admin', WALLET_URL, { unit_id: unit.id }, session);
  const filter = { start_date: paidOn, end_date: paidOn, balancesheet_id: book.id, category_id: ledgerGroup.bank };
  const bank = await request('admin', TRANSACTION_ASSETS_REPORTS_URL, filter, session);
  assert.deepEqual(
    [transactions!.map(({ name, amount }) => `${name} ${amount}`), total_user_balance, twoDecimals(bank.total_income)],
    [['Paid for June 1000.00', 'Payment RC-1 1000.00'], '0.00', '1000.00'],
  );
  assert.deepEqual(page.faults, []);
});

test("an invoice that another server marks as waiting leads to the unit's waiting payment, not to itself", async () => {
  const { unit, book, chair, generate, enter } = setUp();
  generate('April');
  transaction(work => receive(work, unit, { amount: 77_00, date: today, isWaiting: true }));
  const params = { floor_info: unit, data: db.find(Bills, { book_id: book.id }) };
  const json = { data: { id: 1, status_id: '4', amount: '1000.00' } };
  const notice = { message: 'Have a look.', navigate: 'InvoiceGateway', data: JSON.stringify(params) };
  db.insert(Notifications, { membership_id: chair.id, ...notice });
  const page = await enter();
  await page.route('**/bills/details', route =>
    route.request().postData()!.includes('view=') ? route.continue() : route.fulfill({ json }),
  );
  await tap(page, /^Notifications/, /Have a look/);
  await sees(page, 'Amount:77.00');
});
