import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BALANCE_SHEET_DELETE_URL } from '../../protocol/accounting/books.ts';
import { LEDGER_ACCOUNT_DD_URL, SAVE_LEDGER_OPENING_BALANCE_LIST_URL } from '../../protocol/accounting/ledgers.ts';
import { REPORTS_PL_URL } from '../../protocol/accounting/reports.ts';
import { EXPENSE_LIST_URL } from '../../protocol/accounting/statements.ts';
import { TRANSACTION_DETAILS_URL, TRANSACTION_LIST_URL } from '../../protocol/accounting/transactions.ts';
import { VOUCHER_DELETE_URL, VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import { ledgerGroup } from '../../protocol/money/kinds.ts';
import { Files } from '../core/documents/files.ts';
import { Memberships } from '../core/society/records.ts';
import { accountIdsOf, moneyServer } from '../money/money.testing.ts';
import { receive, refund } from '../money/payments.ts';
import { Accounts, Books, Vouchers } from '../money/tables.ts';
import { attempt } from '../testing.ts';

function setUp() {
  const server = moneyServer();
  const { request, account, book } = server;
  const as = { token: server.enter(server.members.committee) };
  const balancesheet_id = book.id;
  const expense = {
    voucher_type_id: 1,
    from_id: account.Cash,
    to_id: account.Repairs,
    amount: '700',
    transaction_date: '2027-03-01',
  };
  const save = (changes: object) => request('admin', VOUCHER_SAVE_URL, { ...expense, balancesheet_id, ...changes }, as);
  const filter = { start_date: '2027-03-01', end_date: '2027-03-31', ledger_account_id: '0', category_id: 0 };
  const list = (changes = {}) => request('admin', TRANSACTION_LIST_URL, { ...filter, balancesheet_id, ...changes }, as);
  const details = (id: number) => request('admin', TRANSACTION_DETAILS_URL, { id, balancesheet_id }, as);
  return { ...server, as, save, list, details };
}

const bill = new File(['%PDF-1.4'], 'bill.pdf');

test('a bad amount, date or account is refused by its name, and nothing is stored', async () => {
  const { db, account, addBook, save } = setUp();
  const other = accountIdsOf(db, addBook('Festivals'));
  const cases: [field: string, values: unknown[], message: RegExp][] = [
    ['amount', ['', '0', '-5', '1,200', '1e9', '10.005'], /^Amount /],
    ['transaction_date', ['', '2027-02-30', 'today', '2072-03-01'], /^Transaction Date /],
    ['from_id', ['', other.Cash, account.Maintenance], /^Paid From/],
    ['to_id', ['', other.Repairs, account.Bank, account['Member Deposits']], /^Paid To/],
    ['voucher_type_id', ['', 6, 9, 14], /by hand/],
    ['image', [new File(['<script>'], 'bill.html')], /not accepted/],
  ];
  for (const [field, values, expected] of cases)
    for (const value of values) {
      const { error, message } = await attempt(save({ image: bill, [field]: value }));
      assert.ok(error, `${field} ${value}`);
      assert.match(message!, expected);
    }
  assert.deepEqual([db.findAll(Vouchers, {}), db.findAll(Files, {})], [[], []]);
});

test('each manual kind is booked, listed and leads to its form; amount bounds select rows, not totals', async () => {
  const { db, account, book, save, list, details } = setUp();
  const second = (group_id: number, name: string) =>
    (account[name] = db.insert(Accounts, { society_id: book.society_id, book_id: book.id, group_id, name }));
  second(43, 'Petty Cash');
  second(47, 'Savings');
  const kinds = [
    [1, 'Cash', 'Repairs', 'VoucherPayment'],
    [2, 'Hall Rent', 'Bank', 'VoucherIncome'],
    [3, 'Bank', 'Cash', 'VoucherContra'],
    [4, 'Cash', 'Bank', 'VoucherContra'],
    [5, 'Bank', 'Plant and Machinery', 'VoucherPurchase'],
    [7, 'Sundry Creditors', 'Audit Fees', 'VoucherJournal'],
    [10, 'Cash', 'Petty Cash', 'VoucherContra'],
    [11, 'Share Capital', 'Bank', 'VoucherReceipt'],
    [13, 'Bank', 'Savings', 'VoucherContra'],
  ] as const;
  for (const [kind, from, to, route] of kinds) {
    await save({ voucher_type_id: kind, from_id: account[from], to_id: account[to], amount: kind });
    const { data } = await details((await list()).data[0].id);
    assert.deepEqual(
      [data.voucher_type_id, data.debit_name, data.credit_name, data.route_name],
      [kind, from, to, route],
    );
  }
  const bounded = await list({ amount_from: '4', amount_to: '7' });
  assert.deepEqual(
    bounded.data.map(row => row.amount),
    ['7.00', '5.00', '4.00'],
  );
  assert.deepEqual([bounded.total_income, bounded.total_expenses], [2, '8.00']);
  const cash = await list({ ledger_account_id: account.Cash, amount_from: 0, amount_to: '' });
  const [{ opening_balance, closing_balance }] = cash.balance_arr;
  assert.deepEqual([cash.total, opening_balance, closing_balance], [4, '1000.00', '988.00']);
});

test('money comes back from an asset, income is paid back, and a voucher outlives the group of its accounts', async () => {
  const { db, account, request, as, save, list, details } = setUp();
  await save({ voucher_type_id: 11, from_id: account['Fixed Deposits'], to_id: account.Bank });
  await save({ to_id: account['Hall Rent'] });
  const { data, total_income, total_expenses } = await list();
  assert.deepEqual([data.length, total_income, total_expenses], [2, -700, '0.00']);

  db.update(Accounts, account['Hall Rent'], { group_id: ledgerGroup.fixedAssets });
  const { data: stored } = await details(data[0].id);
  const choices = (await request('admin', LEDGER_ACCOUNT_DD_URL, stored, as)).data;
  assert.ok(choices.to_arr.some(({ name }) => name === 'Hall Rent'));
  await save({ ...stored, amount: '800' });
  // The expense register's form names neither kind nor book.
  await save({ ...stored, version: undefined, amount: '900', voucher_type_id: '', balancesheet_id: '' });
  assert.equal((await details(stored.id)).data.amount, '900.00');
});

test('a journal takes from a fund, or between two accounts that grow by credits, also after an edit in either form', async () => {
  const { account, book, request, as, save, list, details } = setUp();
  const balances = async () => {
    const period = { start_date: '2027-03-01', end_date: '2027-03-31', balancesheet_id: book.id };
    const { liablities, assets } = await request('admin', REPORTS_PL_URL, period, as);
    return [...liablities, ...assets]
      .flatMap(({ accounts }) => accounts)
      .map(({ name, current_amount }) => `${name} ${current_amount}`);
  };
  await save({ voucher_type_id: 7, from_id: account['Hall Rent'], to_id: account.Water, amount: '200' });
  const [row] = (await list()).data;
  const { data } = await details(row.id);
  for (const shown of [row, data]) assert.deepEqual([shown.debit_name, shown.credit_name], ['Hall Rent', 'Water']);
  await save({ ...data, amount: '250' });
  assert.deepEqual(await balances(), ['Water 250.00', 'Hall Rent -250.00']);
  const [entry] = (await request('admin', EXPENSE_LIST_URL, { month: '0', year: '0' }, as)).data;
  const swapped = { from_id: entry.to_id, to_id: entry.from_id };
  await save({ ...entry, ...swapped, voucher_type_id: '', balancesheet_id: '', amount: '300' });
  assert.deepEqual(await balances(), ['Water -300.00', 'Hall Rent 300.00']);

  // Two people who have it open each change another side.
  const opened = (await details(data.id)).data;
  await save({ ...opened, to_id: account.Repairs });
  await save({ ...opened, from_id: account.Parking });
  const { debit_name, credit_name } = (await details(data.id)).data;
  assert.deepEqual([debit_name, credit_name], ['Parking', 'Repairs']);
  assert.deepEqual(await balances(), ['Parking 300.00', 'Repairs 300.00']);
  // A fund takes over what the repairs have cost.
  await save({ ...(await details(data.id)).data, from_id: account['Sinking Fund'] });
  assert.deepEqual(await balances(), ['Repairs -300.00']);
});

test("an edit keeps a voucher's attachments; they go with its book, which needs the password", async () => {
  const { db, book, request, as, save, list, details } = setUp();
  await save({ image: bill });
  const [{ id }] = (await list()).data;
  await save({ id, image: new File(['item,amount'], 'parts.csv') });
  await save({ id, amount: '750' });
  const { data } = await details(id);
  assert.deepEqual(
    [data.show_invoice_id, data.amount, data.images.map(({ file }) => file.slice(-3))],
    ['EX-1', '750.00', ['pdf', 'csv']],
  );

  const remove = (typed: string) => request('admin', BALANCE_SHEET_DELETE_URL, { id: book.id, password: typed }, as);
  await assert.rejects(remove('a guess'), /not right/);
  assert.equal(db.findAll(Files, {}).length, 2);
  await remove('secret');
  assert.deepEqual([db.findAll(Books, {}), db.findAll(Files, {})], [[], []]);
});

test("members' receipts and refunds can't be changed as vouchers, and a refund's notes stay private", async () => {
  const { db, a, account, transaction, request, as, save, details } = setUp();
  const payment = {
    amount: 100_00,
    date: '2027-03-01',
    accountId: account.Cash,
    details: { notes: 'Private', payment_notes: 'Private' },
  };
  const ids = transaction(work => [receive(work, a, payment), refund(work, a, payment)]);
  const before = db.findAll(Vouchers, {});
  for (const id of ids) {
    assert.ok((await attempt(save({ id }))).error);
    assert.ok((await attempt(request('admin', VOUCHER_DELETE_URL, { id }, as))).error);
  }
  assert.deepEqual(db.findAll(Vouchers, {}), before);
  assert.ok((await attempt(details(ids[0]))).error);
  const { data } = await details(ids[1]);
  assert.deepEqual([data.route_name, data.notes, data.payment_notes], ['', 'Refunded to A 101', '']);
});

test('opening balances are saved all or none, and only those that were sent', async () => {
  const { db, book, account, members, wingA, request, as } = setUp();
  const save = (cash: string, fund: string) => {
    const open_arr = { [`md_${account.Cash}`]: cash, [`md_${account['Sinking Fund']}`]: fund };
    return request('admin', SAVE_LEDGER_OPENING_BALANCE_LIST_URL, { open_arr, balancesheet_id: book.id }, as);
  };
  const openings = () => ['Cash', 'Bank', 'Sinking Fund'].map(name => db.get(Accounts, account[name]).opening / 100);
  await assert.rejects(save('5', '1,200'), { message: /^Sinking Fund must be a plain number/ });
  assert.deepEqual(openings(), [1000, 10_000, 10_000]);
  assert.match((await save('', '9000.50')).message!, /differ by Rs 999.50/);
  assert.deepEqual(openings(), [0, 10_000, 9000.5]);
  db.update(Memberships, members.committee.id, { permission_wing_id: wingA.id });
  await assert.rejects(save('1', '1'), /all wings/);
});
