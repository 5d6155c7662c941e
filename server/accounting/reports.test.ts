import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BALANCE_DELETE_URL, BALANCE_LIST_URL, BALANCE_SAVE_URL } from '../../protocol/accounting/balances.ts';
import { BALANCE_SHEET_SAVE_URL } from '../../protocol/accounting/books.ts';
import * as reports from '../../protocol/accounting/reports.ts';
import {
  BALANCE_SHEET_STATEMENT_LIST_URL,
  EXPENSE_DELETE_URL,
  EXPENSE_LIST_URL,
} from '../../protocol/accounting/statements.ts';
import { TRANSACTION_PDF_DOWNLOAD_URL } from '../../protocol/accounting/transactions.ts';
import { VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import type { Download, Endpoint } from '../../protocol/endpoint.ts';
import { ledgerGroup, paymentMode, voucherKind } from '../../protocol/money/kinds.ts';
import { issueBill } from '../money/bills.ts';
import { saveAccount } from '../money/books.ts';
import { moneyServer } from '../money/money.testing.ts';
import { receive } from '../money/payments.ts';
import { Books, Vouchers } from '../money/tables.ts';
import { saveVoucher } from '../money/vouchers.ts';
import { attempt, httpRequest, readDocument } from '../testing.ts';

/** March has an expense. In April a cheque of 1,500 pays a bill of 1,150, and the committee records three vouchers. */
function setUp() {
  const server = moneyServer();
  const { a, book, account, members, bills } = server;
  server.on('2027-04-20');
  const receipt = server.transaction(work => {
    const savings = {
      name: 'Savings 1/2',
      group_id: ledgerGroup.bank,
      notes: '',
      opening: 0,
      opening_date: work.today,
    };
    account.Savings = saveAccount(work, book, savings);
    const vouchers = [
      ['03-31', voucherKind.expense, 'Cash', 'Repairs', 100_00],
      ['04-05', voucherKind.expense, 'Bank', 'Repairs', 1700_50],
      ['04-06', voucherKind.bankTransfer, 'Bank', 'Savings', 4000_00],
      ['04-07', voucherKind.journal, 'Repairs', 'Security', 200_00],
    ] as const;
    for (const [day, kind, from, to, amount] of vouchers)
      saveVoucher(work, book, { kind, from_id: account[from], to_id: account[to], amount, date: `2027-${day}` });
    const details = { mode: paymentMode.cheque, cheque_number: '400123', bank_name: 'City Bank' };
    const id = receive(work, a, { amount: 1500_00, date: '2027-04-01', accountId: account.Bank, details });
    issueBill(work, bills.april, [a.id]);
    return id;
  });
  const tokens = { admin: server.enter(members.committee), user: server.enter(members.tenant) };
  const april = { balancesheet_id: book.id, start_date: '2027-04-01', end_date: '2027-04-30' };
  const ask = <Body, Result extends object>(role: 'admin' | 'user', endpoint: Endpoint<Body, Result>, fields = {}) =>
    server.request(role, endpoint, { ...april, ...fields } as never, { token: tokens[role] });
  const read = async (download: Download, fields = {}) => {
    const response = await server.fetch(httpRequest('admin', download, { ...april, ...fields, token: tokens.admin }));
    return readDocument(await response.bytes()).join(' ');
  };
  return { ...server, receipt, ask, read };
}

const shown = (groups: reports.ReportGroup[], totals: reports.ReportTotal[]) => [
  ...groups.flatMap(({ accounts }) => accounts.map(({ name, current_amount }) => `${name} ${current_amount}`)),
  ...totals.map(({ name, amount }) => `${name} ${amount}`),
];

test('the balance sheet balances, and the income report closes with the deficit of its period', async () => {
  const { ask } = setUp();
  const sheet = await ask('user', reports.REPORTS_BALANCESHEET_URL);
  assert.deepEqual(shown(sheet.liablities, sheet.extra_lib), [
    'Sinking Fund 10150.00',
    'Member Advances 350.00',
    'Accumulated Surplus / Deficit -800.50',
    'Difference in Opening Balances 1000.00',
    'Total Liabilities 10699.50',
  ]);
  assert.deepEqual(shown(sheet.assets, sheet.extra_assets), [
    'Cash 900.00',
    'Bank 5799.50',
    'Savings 1/2 4000.00',
    'Total Assets 10699.50',
  ]);

  const income = await ask('admin', reports.REPORTS_PL_URL);
  assert.deepEqual(shown(income.liablities, income.extra_lib), [
    'Maintenance 1000.00',
    'Total Income 1000.00',
    'Deficit (Expenditure over Income) 700.50',
  ]);
  assert.deepEqual(shown(income.assets, income.extra_assets), [
    'Security 200.00',
    'Repairs 1500.50',
    'Total Expenditure 1700.50',
  ]);

  for (const [fields, message] of [
    [{ end_date: '2027-03-31' }, /end date must not be before/],
    [{ start_date: '' }, /start date is required/],
    [{ end_date: '2027-04-31' }, /end date is not a date/],
  ] as const)
    await assert.rejects(ask('admin', reports.REPORTS_PL_URL, fields), message);
});

test("the bank book counts a transfer only for a single account, and keeps a neighbour's cheque to the committee", async () => {
  const { ask, account } = setUp();
  const bankBook = (role: 'admin' | 'user', ledger_account_id = 0) =>
    ask(role, reports.TRANSACTION_ASSETS_REPORTS_URL, { category_id: ledgerGroup.bank, ledger_account_id });
  const [all, one] = [await bankBook('admin'), await bankBook('admin', account.Bank)];
  assert.deepEqual([all.total_income, all.total_expenses, all.balance_arr.length], [1500, '1700.50', 2]);
  assert.deepEqual([one.total_income, one.total_expenses, one.balance_arr.length], [1500, '5700.50', 1]);
  assert.partialDeepStrictEqual(all.data.at(-1), {
    voucher_type_id: 6,
    receipt_number: 'RC-1',
    show_number: 'A 101',
    amount: '1500.00',
    payment_mode: 'Bank',
    payment_method: 3,
    payment_method_name: 'Cheque',
    cheque_number: '400123',
  });
  assert.deepEqual([all.total, ...all.data.map(row => row.voucher_type_id)], [3, 13, 1, 6]);
  assert.doesNotMatch(JSON.stringify(await bankBook('user')), /400123|City Bank|Anil/);
  await assert.rejects(bankBook('admin', account.Cash), /Select Ledger/);
});

test('the documents carry the same figures, with running balances and those before the period', async () => {
  const { read, account } = setUp();
  const cases: [Download, RegExp[], object?][] = [
    [
      TRANSACTION_PDF_DOWNLOAD_URL,
      [/Debit Credit/, /Total Rs 1,500.00 Rs 5,700.50/],
      { ledger_account_id: account.Bank },
    ],
    [TRANSACTION_PDF_DOWNLOAD_URL, [/Total Rs 1,700.50 Rs 200.00/], { ledger_account_id: account.Repairs }],
    [
      reports.DOWNLOAD_BALANCESHEET_URL,
      [/Member Advances Rs 0.00 Rs 350.00/, /Total Liabilities Rs 10,900.00 Rs 10,699.50/],
    ],
    [reports.DOWNLOAD_PL_URL, [/Deficit \(Expenditure over Income\) Rs 700.50/, /Bank Rs 10,000.00 Rs 5,799.50/]],
    [
      reports.TRANSACTION_BANK_PDF_DOWNLOAD_URL,
      [
        /Total Rs 10,000.00 Rs 1,500.00 Rs 1,700.50 Rs 0.00 Rs 9,799.50/,
        /Cheque 400123 Rs 1,500.00 Rs 11,500.00/,
        /closing balance Rs 1,500.00 Rs 5,700.50 Rs 5,799.50/,
      ],
    ],
    [reports.TRANSACTION_BANK_EXCEL_DOWNLOAD_URL, [/01 Apr 2027 to 30 Apr 2027/, /5799\.5\b/]],
  ];
  for (const [download, patterns, fields] of cases) {
    const text = await read(download, fields);
    for (const pattern of patterns) assert.match(text, pattern);
  }
});

test('a book that is saved from its statement keeps its note', async () => {
  const { ask, db, book } = setUp();
  db.update(Books, book.id, { notes: 'Audited until March' });
  const { balancesheet } = await ask('admin', BALANCE_SHEET_STATEMENT_LIST_URL, { month: '0', year: '0' });
  await ask('admin', BALANCE_SHEET_SAVE_URL, { ...balancesheet[0], name: 'General Fund' });
  assert.partialDeepStrictEqual(db.get(Books, book.id), { name: 'General Fund', notes: 'Audited until March' });
});

test("a month's statement adds up to its income report, and the register can't delete a member's receipt", async () => {
  const { ask, db, receipt } = setUp();
  const april = { month: '04', year: '2027' };
  const { data, total_income, total_expense } = await ask('admin', BALANCE_SHEET_STATEMENT_LIST_URL, april);
  assert.deepEqual(
    data.map(({ name, type, amount, payment_method }) => [name, type, amount, payment_method].join()),
    ['Repairs,2,-200.00,0', 'Security,2,200.00,0', 'Repairs,2,1700.50,3', 'Maintenance (April),1,1000.00,0'],
  );
  assert.deepEqual([total_income, total_expense], ['1000.00', '1700.50']);
  const everyYear = await ask('user', EXPENSE_LIST_URL, { month: '0', year: '0', balancesheet_id: undefined });
  assert.deepEqual([everyYear.total, everyYear.total_expense], [4, '1800.50']);

  assert.ok((await attempt(ask('admin', EXPENSE_DELETE_URL, { id: receipt }))).error);
  assert.ok(db.find(Vouchers, { id: receipt }));
  await ask('admin', EXPENSE_DELETE_URL, { id: data[2].id });
  assert.equal((await ask('admin', EXPENSE_LIST_URL, april)).total_expense, '0.00');
});

test("the register's form makes a voucher of the kind that suits its accounts", async () => {
  const { ask, db, account } = setUp();
  const save = (from: string, to: string) =>
    ask('admin', VOUCHER_SAVE_URL, {
      balancesheet_id: undefined,
      from_id: account[from],
      to_id: account[to],
      amount: '75',
      transaction_date: '2027-04-20',
      desc: 'Birthday',
      notes: 'At the office',
    });
  await assert.rejects(save('Cash', 'Bank'), /To Account/);
  await save('Hall Rent', 'Cash');
  assert.partialDeepStrictEqual(db.find(Vouchers, { amount: 75_00 }), {
    kind: voucherKind.income,
    notes: 'Birthday',
    payment_notes: 'At the office',
  });
});

test("the balance manager's balance follows its entries", async () => {
  const { ask } = setUp();
  const list = () => ask('admin', BALANCE_LIST_URL);
  await assert.rejects(ask('admin', BALANCE_SAVE_URL, { amount: '5' }), /Credit or Debit/);
  await assert.rejects(ask('admin', BALANCE_SAVE_URL, { type: 1, amount: '0' }), /Amount/);
  await ask('admin', BALANCE_SAVE_URL, { type: 1, amount: '150.50' });
  await ask('admin', BALANCE_SAVE_URL, { type: 1, amount: '50.25' });
  const [newest, oldest] = (await list()).data;
  await ask('admin', BALANCE_SAVE_URL, { ...newest, type: 2 });
  assert.equal((await list()).current_balance, '100.25');
  await ask('admin', BALANCE_DELETE_URL, oldest);
  assert.equal((await list()).current_balance, '-50.25');
});
