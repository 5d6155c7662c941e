import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  REPORTS_BALANCESHEET_URL,
  REPORTS_PL_URL,
  TRANSACTION_ASSETS_REPORTS_URL,
  type AccountsReport,
} from '../../protocol/accounting/reports.ts';
import { TRANSACTION_LIST_URL } from '../../protocol/accounting/transactions.ts';
import { VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import { GENERATE_BILL_URL } from '../../protocol/billing/bill-forms.ts';
import { GENERATE_VARIABLE_BILL_URL } from '../../protocol/billing/meters.ts';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_MAKE_PAID_ALL_URL,
  BILL_STATUS_UPDATE_URL,
  BILL_TYPE_PAID_LIST_URL,
  BILL_UNIT_LIST,
} from '../../protocol/collection/collection.ts';
import { BILL_DETAILS_URL } from '../../protocol/collection/invoices.ts';
import {
  RAZORPAY_BILL_PAYMENT_REQUEST_URL,
  RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL,
} from '../../protocol/collection/payments.ts';
import {
  MEMBER_WALLET_STATEMENT_LIST_URL,
  WALLET_ADD_MONEY,
  WALLET_DELETE_MONEY,
  WALLET_REFUND_MONEY_SAVE,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import type { UnitInvoiceItem } from '../../protocol/money/records.ts';
import { sum } from '../../protocol/values.ts';
import type { UnitRow } from '../core/society/records.ts';
import { moneyServer } from '../money/money.testing.ts';
import { openPracticeGateway } from '../scenarios/practice-gateway.ts';

test('two months of three units through the endpoints: every screen gets the same figures', async () => {
  const practiceGateway = openPracticeGateway();
  const server = moneyServer({ practiceGateway });
  const { a, b, c, book, account, wingA, members } = server;
  const token = server.enter(members.committee);
  const send = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, fields: object = {}) =>
    server.request('admin', endpoint, fields, { token });
  let payment_date = '';
  const on = (day: string) => server.on((payment_date = `2027-${day}`));
  const money = (unit: UnitRow, total_amount_paid: string, into = 'Bank') => ({
    unit_id: unit.id,
    total_amount_paid,
    payment_date,
    payment_method: account[into],
  });

  /** Each unit's "due/balance; statuses", which its page, the grids, its wallet and its statement must agree on. */
  async function expect(...cells: string[]) {
    const { bills, advancedArr, generated_bills } = (await send(BILL_COLLECTION_LIST_URL)).data;
    const grids = await Promise.all(
      generated_bills!.toReversed().map(({ id }) => send(BILL_TYPE_PAID_LIST_URL, { generate_bill_id: id })),
    );
    for (const [at, { id }] of [a, b, c].entries()) {
      const key = `unit_${id}`;
      const page = await send(BILL_UNIT_LIST, { id });
      const wallet = await send(WALLET_URL, { unit_id: id });
      const statement = await send(MEMBER_WALLET_STATEMENT_LIST_URL, { unit_id: id });
      const entries = grids.map(({ data }) => data.bills[key]);
      const cell = (due: unknown = 0, balance: unknown = 0) =>
        `${Number(due)}/${Number(balance)}; ${entries.map(({ status_id }) => status_id).join()}`;
      const seen = [
        cell(page.total_due, page.total_user_balance),
        cell(bills[key]?.total_amount, advancedArr![key]?.total_amount),
        cell(statement.total_due, wallet.total_user_balance),
        cell(sum(entries.map(({ total_amount }) => total_amount)), wallet.total_user_balance),
      ];
      assert.deepEqual(
        seen,
        seen.map(() => cells[at]),
        `unit ${at + 1} on ${payment_date}`,
      );
    }
  }
  async function generate(name: string, month: string, second: object, penalty: object) {
    const maintenance = {
      name: 'Maintenance',
      type: 1,
      ledger_account_id: account.Maintenance,
      amount: '1000',
      rent_amount: '1200',
      closed_amount: '500',
    };
    const [start_date, due_date] = [`2027-${month}-01`, `2027-${month}-10`];
    await send(GENERATE_BILL_URL, {
      name,
      balancesheet_id: book.id,
      selectedItems: [wingA.id],
      start_date,
      end_date: `2027-${month}-30`,
      invoice_date: start_date,
      due_date,
      is_advanced_settlement: 1,
      penalty_enabled: 1,
      penalty_ledger_account_id: account['Late Fees'],
      ...penalty,
      bill_item: JSON.stringify([maintenance, second]),
      validate: 'false',
    });
  }
  const line = (name: string, type: number, amount: string) => ({
    name,
    type,
    ledger_account_id: account[name],
    amount,
    rent_amount: amount,
  });
  async function makePaid(unit: UnitRow, fields: object) {
    const { data, total_amount } = await send(BILL_UNIT_LIST, { id: unit.id });
    await send(BILL_MAKE_PAID_ALL_URL, {
      total_amount,
      billArr: Object.fromEntries(data.map(({ id }) => [`md${id}`, 1])),
      ...fields,
    });
  }

  on('03-25');
  await send(WALLET_ADD_MONEY, money(a, '1500'));
  on('03-26');
  await send(WALLET_ADD_MONEY, { ...money(b, '2000'), is_deposit: 1 });
  await expect('0/1500; ', '0/0; ', '0/0; ');
  on('04-01');
  await generate('April', '04', line('Sinking Fund', 3, '0.25'), {
    penalty_type_id: 1,
    penalty: '50',
    penalty_time: 2,
    penalty_days: 15,
  });
  await expect('0/350; 2', '1412.63/0; 1', '500/0; 1');
  on('04-08');
  await makePaid(b, money(b, '1000', 'Cash'));
  await expect('0/350; 2', '412.63/0; 1', '500/0; 1');
  on('04-12');
  await makePaid(c, { ...money(c, '550'), payment_mode_id: 3, is_cleared_cheque: 0 });
  await expect('0/350; 2', '462.63/0; 1', '550/0; 1');
  on('04-28');
  const [cheque] = (await send(BILL_UNIT_LIST, { id: c.id })).uncleared_balance!;
  await send(BILL_STATUS_UPDATE_URL, { ...cheque, status_id: 2, payment_method: account.Bank, is_bill_settlement: 1 });
  await expect('0/350; 2', '512.63/0; 1', '0/0; 2');
  on('05-01');
  await generate('May', '05', line('Water', 2, '2.50'), { penalty_type_id: 2, penalty: '2', penalty_time: 1 });
  await expect('0/350; 2,7', '512.63/0; 1,7', '500/0; 2,1');
  on('05-03');
  const [may] = (await send(BILL_COLLECTION_LIST_URL)).data.generated_bills!;
  for (const [unit_id, unit] of [
    [a.id, 140.5],
    [b.id, 120],
  ]) {
    const { data } = await send(BILL_DETAILS_URL, { generate_bill_id: may.id, unit_id, view: 'individual' });
    await send(GENERATE_VARIABLE_BILL_URL, { ...(data as UnitInvoiceItem[])[1], previous_reading: 100, unit });
  }
  await expect('751.25/0; 2,1', '1762.63/0; 1,1', '500/0; 2,1');
  on('05-15');
  await makePaid(b, { ...money(b, '2000'), exclude_penalty: 1 });
  await expect('766.28/0; 2,1', '0/337.37; 2,2', '510/0; 2,1');
  on('05-16');
  await send(WALLET_REFUND_MONEY_SAVE, money(b, '300'));
  await expect('766.28/0; 2,1', '0/37.37; 2,2', '510/0; 2,1');
  on('05-20');
  const owner = { token: server.enter(members.owner) };
  const { payment } = await server.request('user', RAZORPAY_BILL_PAYMENT_REQUEST_URL, { amount: 800 }, owner);
  const created_at = Date.parse(`${payment_date}T06:00:00Z`) / 1000;
  const report = {
    payment_id: payment!.txn_id,
    razor_payment_id: practiceGateway.pay(payment!.order_id!, { created_at }),
  };
  await server.request('user', RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL, report, owner);
  await server.request('user', RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL, report, owner);
  await expect('0/33.72; 2,2', '0/37.37; 2,2', '510/0; 2,1');
  on('05-21');
  const repairs = { voucher_type_id: 1, from_id: account.Cash, to_id: account.Repairs, amount: '700' };
  await send(VOUCHER_SAVE_URL, { ...repairs, balancesheet_id: book.id, transaction_date: payment_date });
  on('05-31');
  const { transactions } = await send(WALLET_URL, { unit_id: b.id });
  await send(
    WALLET_DELETE_MONEY,
    transactions!.find(({ name, amount }) => name.startsWith('Payment') && amount === '1000.00')!,
  );
  await expect('0/33.72; 2,2', '1012.63/0; 1,2', '510/0; 2,1');

  const inMay = { balancesheet_id: book.id, start_date: '2027-05-01', end_date: '2027-05-31' };
  const amounts = (groups: AccountsReport['assets']) =>
    Object.fromEntries(
      groups
        .flatMap(({ accounts }) => accounts)
        .map(({ name, current_amount }) => [name, Number(current_amount)])
        .filter(([, amount]) => amount),
    );
  const result = await send(REPORTS_PL_URL, inMay);
  assert.deepEqual([result.liablities, result.assets].map(amounts), [
    { Maintenance: 2650, Water: 151.25, 'Late Fees': 15.03 },
    { Repairs: 700 },
  ]);

  const { data: rows } = await send(TRANSACTION_LIST_URL, inMay);
  assert.deepEqual(rows.map(row => `${row.voucher_type_id}: ${row.amount}`).toSorted(), [
    '12: 333.72',
    '14: 300.00',
    '1: 700.00',
    '6: 2366.28',
    '6: 450.00',
  ]);

  for (const [category_id, figures] of [
    [47, [14_050, 2800, 300, 16_550]],
    [43, [1000, 0, 700, 300]],
  ]) {
    const { balance_arr, total_income, total_expenses } = await send(TRANSACTION_ASSETS_REPORTS_URL, {
      ...inMay,
      category_id,
    });
    const [{ opening_balance, closing_balance }] = balance_arr!;
    assert.deepEqual([opening_balance, total_income, total_expenses, closing_balance].map(Number), figures);
  }

  const sheet = await send(REPORTS_BALANCESHEET_URL, inMay);
  assert.deepEqual(amounts(sheet.assets), { Cash: 300, Bank: 16_550 });
  assert.deepEqual(amounts(sheet.liablities), {
    'Sinking Fund': 10_150,
    'Member Advances': 33.72,
    'Member Deposits': 2000,
    'Accumulated Surplus / Deficit': 3666.28,
    'Difference in Opening Balances': 1000,
  });
});
