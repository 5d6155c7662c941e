import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  BILL_PAYMENT_RECEIPT,
  PAYMENT_RECEIPT,
  PAYMENT_RECEIPT_UNIT_URL,
  RECEIPT_DOWNLOAD_EXCEL_URL,
  RECEIPT_DOWNLOAD_PRINT_PDF_URL,
  RECEIPT_UNIT_PDF_URL,
  RECEIPT_VIEW_SUMMERY_URL,
  WALLET_BILL_RECEIPT_URL,
  type ReceiptShares,
} from '../../protocol/collection/receipts.ts';
import {
  MEMBER_WALLET_STATEMENT_DOWNLOAD_URL,
  MEMBER_WALLET_STATEMENT_LIST_URL,
  WALLET_ADD_MONEY,
  WALLET_DELETE_MONEY,
  WALLET_EDIT_VIEW_URL,
  WALLET_MEMBER_ADVANCED_URL,
  WALLET_REFUND_MONEY_SAVE,
  WALLET_UPDATE_MONEY,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import type { Download, Role } from '../../protocol/endpoint.ts';
import { palette } from '../../protocol/palette.ts';
import { paise, sum } from '../../protocol/values.ts';
import { issueBill } from '../money/bills.ts';
import { accountIdsOf, checkInvariants, moneyServer } from '../money/money.testing.ts';
import { makePaid, receive } from '../money/payments.ts';
import { Accounts, Invoices, Vouchers } from '../money/tables.ts';
import { accountTransactions, bookTransactions } from '../money/transactions.ts';
import { saveVoucher } from '../money/vouchers.ts';
import { httpRequest, readDocument } from '../testing.ts';

const april = { start_date: '2027-04-01', end_date: '2027-04-30' };

/**
 * In March A advances 1,500 (RC-1) and B deposits 2,000 (RC-2). April bills A 1,150, B 1,412.63 and C 500. B pays 1,000
 * in cash (RC-3), then 600 by cheque (RC-4), and is refunded 100 (RF-1). C's payment waits, and C owes 100 in penalty.
 */
async function setUp() {
  const server = moneyServer();
  const { db, a, b, c, account, members, request, transaction, on } = server;
  const [admin, tenant] = [members.committee, members.tenant].map(member => ({ token: server.enter(member) }));
  const form = (unit_id: number, total_amount_paid: string, payment_date: string) => {
    on(payment_date);
    return { unit_id, total_amount_paid, payment_date, payment_method: account.Bank };
  };
  await request('admin', WALLET_ADD_MONEY, form(a.id, '1500', '2027-03-25'), admin);
  await request('admin', WALLET_ADD_MONEY, { ...form(b.id, '2000', '2027-03-26'), is_deposit: 1 }, admin);
  on('2027-04-01');
  const { bill } = transaction(work => issueBill(work, server.bills.april, [a.id, b.id, c.id]));
  const invoice = db.find(Invoices, { unit_id: b.id })!.id;
  const pay = (date: string, amount: number, into: string, details = {}) => {
    on(date);
    const receipt = { amount, accountId: account[into], details };
    return transaction(work => makePaid(work, b, [invoice], { date, receipt })).receipt_id!;
  };
  pay('2027-04-08', 1000_00, 'Cash');
  const details = {
    mode: 3,
    bank_name: 'City Bank',
    cheque_number: '400123',
    created_by: 'Mira',
    payment_notes: 'Seen',
  };
  const cheque = pay('2027-04-09', 600_00, 'Bank', details);
  await request('admin', WALLET_REFUND_MONEY_SAVE, form(b.id, '100', '2027-04-30'), admin);
  const waiting = transaction(work => receive(work, c, { amount: 50_00, date: work.today, isWaiting: true }));

  async function download(role: Role, address: Download, query: object) {
    const { token } = role === 'admin' ? admin : tenant;
    const response = await server.fetch(httpRequest(role, address, { ...query, token }));
    return readDocument(new Uint8Array(await response.arrayBuffer())).join('|');
  }
  const wallet = async () => {
    const { transactions, total_user_balance } = await request('user', WALLET_URL, {}, tenant);
    return { balance: total_user_balance, entries: transactions! };
  };
  return { server, ...server, admin, tenant, bill, invoice, cheque, waiting, form, download, wallet };
}

test("a unit's wallet, receipts and statement tell the same story", async () => {
  const { request, admin, tenant, a, b, c, invoice, cheque, wallet } = await setUp();
  const { balance, entries } = await wallet();
  assert.equal(balance, '87.37');
  assert.deepEqual(
    entries.map(({ name, amount, type }) => `${name} ${type === 2 ? '-' : '+'}${amount}`),
    [
      'Refund RF-1 -100.00',
      'Paid for April -412.63',
      'Payment RC-4 +600.00',
      'Paid for April -1000.00',
      'Payment RC-3 +1000.00',
      'Deposit RC-2 +2000.00',
    ],
  );
  const { transactions } = await request('user', WALLET_BILL_RECEIPT_URL, { id: invoice }, tenant);
  assert.deepEqual(
    transactions!.map(({ receipt_number }) => receipt_number),
    ['RC-4', 'RC-3'],
  );
  const one = await request('admin', RECEIPT_VIEW_SUMMERY_URL, { id: cheque }, admin);
  assert.deepEqual(
    [one.credit_transaction!.avaliable_amount, one.data!.map(({ amount }) => amount)],
    ['87.37', ['412.63']],
  );
  const { receipt_st } = await request('admin', PAYMENT_RECEIPT_UNIT_URL, { unit_id: b.id }, admin);
  assert.deepEqual(
    receipt_st!.map(({ name, total_amount }) => `${name} ${total_amount}`),
    ['Cash 1000.00', 'Bank 2600.00', 'Refunded 100.00'],
  );
  // Green means cash, also where nobody has paid any.
  const [bank] = (await request('admin', PAYMENT_RECEIPT_UNIT_URL, { unit_id: a.id }, admin)).receipt_st!;
  assert.deepEqual([bank.name, bank.bg_color], ['Bank', palette.indigo]);

  for (const [filter, figures] of [
    [{ unit_id: b.id }, [5, '1600.00', '1512.63', '0.00']],
    [{ unit_id: b.id, start_date: '2027-04-08', end_date: '2027-04-09' }, [2, '1600.00', '0.00', '0.00']],
    [{ unit_id: c.id }, [1, '0.00', '600.00', '600.00']],
  ] as const) {
    const statement = await request('admin', MEMBER_WALLET_STATEMENT_LIST_URL, filter, admin);
    assert.deepEqual([statement.total, statement.total_credit, statement.total_debit, statement.total_due], figures);
  }
});

test('the receipt summary is filtered, summed and paged', async () => {
  const { request, admin, a, account, book, addBook, transaction } = await setUp();
  const numbers = async (filter: object) =>
    (await request('admin', PAYMENT_RECEIPT, filter, admin)).data.map(({ receipt_number }) => receipt_number);
  for (const [filter, expected] of [
    [{ balancesheet_id: book.id }, 'RC-4,RC-3,RC-2,RC-1'],
    [{ start_date: '2027-03-26', end_date: '2027-04-08' }, 'RC-3,RC-2'],
    [{ ledger_account_id: account.Cash }, 'RC-3'],
    [{ ledger_account_id: account['Member Deposits'] }, 'RC-2'],
    [{ ...april, ledger_account_id: account['Sinking Fund'] }, 'RC-4,RC-1'],
    [{ payment_method_id: 3 }, 'RC-4'],
    [{ unitArr: [a.id] }, 'RC-1'],
    [{ balancesheet_id: addBook('Festival').id }, ''],
  ] as const)
    assert.equal((await numbers(filter)).join(), expected, JSON.stringify(filter));

  for (let count = 0; count < 40; count++)
    transaction(work => receive(work, a, { amount: 1_00, date: work.today, accountId: account.Cash }));
  const pages = await Promise.all([0, 1, 2].map(page_index => numbers({ ...april, page_index })));
  assert.deepEqual([pages.flat().length, new Set(pages.flat()).size, pages[2]], [42, 42, []]);
  const { receipt_st, units } = await request('admin', PAYMENT_RECEIPT, april, admin);
  assert.deepEqual(
    receipt_st!.map(({ total_amount }) => total_amount),
    ['1040.00', '600.00'],
  );
  assert.deepEqual(
    units!.map(({ name }) => name),
    ['A 101 - Anil Rao', 'A 102 - Tara Rao', 'A 103'],
  );
});

test("the receipts behind a book's summed rows", async () => {
  const { request, admin, tenant, bill, book, account } = await setUp();
  const shown = ({ data, total_paid_amount }: ReceiptShares) =>
    `${data.map(({ name, total_amount }) => `${name} ${total_amount}`).join(', ')} = ${total_paid_amount}`;
  const filter = { ...april, balancesheet_id: book.id, transaction_id: -bill.id };
  for (const [endpoint, more, expected] of [
    [BILL_PAYMENT_RECEIPT, {}, 'A 102 412.63, A 102 1000.00, A 101 1150.00 = 2562.63'],
    [
      BILL_PAYMENT_RECEIPT,
      { income_ledger_account_id: account['Sinking Fund'] },
      'A 102 212.63, A 101 150.00 = 362.63',
    ],
    [BILL_PAYMENT_RECEIPT, { ledger_account_id: account.Cash }, 'A 102 1000.00 = 1000.00'],
    [WALLET_MEMBER_ADVANCED_URL, {}, 'A 102 187.37 = 187.37'],
    [WALLET_MEMBER_ADVANCED_URL, { start_date: '' }, 'A 102 187.37, A 102 (deposit) 2000.00, A 101 350.00 = 2537.37'],
  ] as const)
    assert.equal(
      shown(await request('admin', endpoint as typeof BILL_PAYMENT_RECEIPT, { ...filter, ...more }, admin)),
      expected,
    );
  // What April's bill took from A's advance does not change March. "0" is the choice "All".
  const inMarch = 'A 102 (deposit) 2000.00, A 101 1500.00 = 3500.00';
  const ever = 'A 102 187.37, A 102 (deposit) 2000.00, A 101 350.00 = 2537.37';
  for (const [payment_year, payment_month, expected] of [
    ['2027', '03', inMarch],
    ['0', '03', inMarch],
    ['2027', '0', ever],
    ['0', '0', ever],
  ]) {
    const chosen = { balancesheet_id: book.id, payment_year, payment_month };
    assert.equal(shown(await request('user', WALLET_MEMBER_ADVANCED_URL, chosen, tenant)), expected);
  }
});

test('a receipt is edited and deleted, but neither while a refund draws on it, nor a voucher of the books', async () => {
  const { server, db, request, admin, account, book, b, cheque, form, wallet } = await setUp();
  const otherBank = accountIdsOf(db, server.addBook('Festival')).Bank;
  const expense = { kind: 1, from_id: account.Cash, to_id: account.Repairs, amount: 7_00, date: '2027-04-30' };
  const voucher = server.transaction(work => saveVoucher(work, book, expense));
  const { data, ledger_accounts } = await request('admin', WALLET_EDIT_VIEW_URL, { id: cheque }, admin);
  assert.deepEqual(
    ledger_accounts!.map(({ id }) => id),
    [account.Cash, account.Bank],
  );
  const edit = {
    ...data,
    total_amount_paid: '450',
    payment_method: account.Cash,
    payment_mode_id: 3,
    payment_notes: '',
  };

  for (const [endpoint, body, message] of [
    [WALLET_UPDATE_MONEY, edit, /Delete the refund first/],
    [WALLET_DELETE_MONEY, { id: cheque }, /Delete the refund first/],
    [WALLET_UPDATE_MONEY, { ...edit, payment_method: otherBank }, /stays in its balance sheet/],
    [WALLET_DELETE_MONEY, { id: voucher }, /no longer exists/],
    [WALLET_REFUND_MONEY_SAVE, form(b.id, '87.38', '2027-04-30'), /At most Rs 87.37/],
  ] as const)
    await assert.rejects(request('admin', endpoint as typeof WALLET_DELETE_MONEY, body as object, admin), message);

  await request('admin', WALLET_DELETE_MONEY, (await wallet()).entries[0], admin);
  await request('admin', WALLET_UPDATE_MONEY, edit, admin);
  const { mode, cheque_number, created_by, payment_notes } = db.get(Vouchers, cheque);
  const authors = 'Mira, changed by Asha Rao on 30 Apr 2027';
  assert.deepEqual([mode, cheque_number, created_by, payment_notes], [1, '', authors, 'Seen']);
  assert.equal((await wallet()).balance, '37.37');
  checkInvariants(server);
});

test('a deposit is given back while the wallet, and the bank book of closed months, stay as they were', async () => {
  const { server, db, request, admin, account, b, form, wallet } = await setUp();
  const inMarch = () =>
    db.value<number>`select sum(amount) from vouchers where to_id = ${account.Bank} and date < '2027-04-01'`;
  const before = [inMarch(), (await wallet()).balance];
  const back = { ...form(b.id, '2000', '2027-04-30'), is_deposit: 1 };
  const { message } = await request('admin', WALLET_REFUND_MONEY_SAVE, back, admin);
  assert.equal(message, 'The refund of Rs 2000.00 from the deposit is recorded.');
  assert.deepEqual([inMarch(), (await wallet()).balance], before);
  await assert.rejects(request('admin', WALLET_REFUND_MONEY_SAVE, back, admin), /At most Rs 0.00/);
  checkInvariants(server);
});

test('the downloads hold what their screens show', async () => {
  const { download, b, c, db, invoice, cheque, waiting } = await setUp();
  assert.match(
    await download('admin', RECEIPT_UNIT_PDF_URL, { user_transaction_id: cheque }),
    /Receipt RC-4.*Tara.*400123.*April.*Rs 412\.63\|Advance\|Rs 187\.37.*Rupees Six Hundred Only/,
  );
  assert.match(await download('admin', RECEIPT_UNIT_PDF_URL, { user_transaction_id: waiting }), /not been accepted/);
  assert.match(
    await download('user', MEMBER_WALLET_STATEMENT_DOWNLOAD_URL, { start_date: '2027-04-09' }),
    /Opening balance\|Rs 412\.63.*RC-4.*Rs -187\.37.*RF-1.*Total\|Rs 100\.00\|Rs 600\.00\|Rs -87\.37/,
  );
  const all = { ledger_account_id: 0, unit_arr: [] };
  for (const [role, address, query, expected] of [
    ['admin', RECEIPT_DOWNLOAD_EXCEL_URL, { ...april, ...all }, 'RC-3,RC-4'],
    ['admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, all, 'RC-1,RC-2,RC-3,RC-4'],
    ['admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, { ...april, unit_arr: [b.id] }, 'RC-3,RC-4,RF-1'],
    ['user', RECEIPT_DOWNLOAD_PRINT_PDF_URL, { bill_id: invoice }, 'RC-3,RC-4'],
    ['user', RECEIPT_DOWNLOAD_PRINT_PDF_URL, all, ''],
  ] as const)
    assert.equal([...new Set((await download(role, address, query)).match(/R[CF]-\d+/g))].join(), expected);
  const unpaid = { bill_id: db.find(Invoices, { unit_id: c.id })!.id };
  assert.match(await download('admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, unpaid), /Nothing has been paid/);
});

test("each summed row of the transactions equals its receipts, also where one book's money pays another's bill", async () => {
  const { db, request, transaction, on, admin, tenant, book, addBook, bills, account, a, b } = await setUp();
  const festival = addBook('Festival');
  const { Bank } = accountIdsOf(db, festival);
  transaction(work => receive(work, a, { amount: 900_00, date: work.today, accountId: Bank }));
  on('2027-05-01');
  transaction(work => issueBill(work, { ...bills.may, lines: bills.april.lines }, [a.id, b.id]));

  const endpoints = { 6: BILL_PAYMENT_RECEIPT, 9: PAYMENT_RECEIPT, 12: WALLET_MEMBER_ADVANCED_URL };
  const compared = new Set<string>();
  const periods = [april, { start_date: '2027-04-09', end_date: '2027-05-31' }, { start_date: '', end_date: '' }];
  for (const dates of periods)
    for (const [listed, account_id] of [
      [book, 0],
      [festival, 0],
      [book, account.Bank],
      [book, account.Maintenance],
      [book, account['Member Advances']],
    ] as const) {
      const period = { from: dates.start_date, to: dates.end_date };
      const { rows } = account_id
        ? accountTransactions(db, listed, period, db.get(Accounts, account_id))
        : bookTransactions(db, listed, period);
      for (const { id, kind, amount } of rows.filter(row => row.kind in endpoints)) {
        const shown = { [kind === 6 ? 'income_ledger_account_id' : 'ledger_account_id']: account_id };
        const body = { ...dates, ...shown, balancesheet_id: listed.id, transaction_id: id };
        const { data } = await request('admin', endpoints[kind as 6], body, admin);
        const amounts = data.map(row => ('amount' in row ? row.amount : row.total_amount));
        assert.equal(paise(sum(amounts)), amount, JSON.stringify({ kind, ...body }));
        if (kind === 6) {
          const filter = { ...dates, balancesheet_id: listed.id, ledger_account_id: account_id, transaction_id: id };
          const seen = await request('user', PAYMENT_RECEIPT, filter, tenant);
          const totals = [seen.data.map(row => row.amount), seen.receipt_st!.map(box => box.total_amount)];
          assert.deepEqual(totals.map(sum).map(paise), [amount, amount], JSON.stringify(filter));
        }
        compared.add(`${listed.name} ${kind}`);
      }
    }
  assert.deepEqual([...compared].toSorted(), ['Festival 12', 'Festival 6', 'Main 12', 'Main 6', 'Main 9']);
});
