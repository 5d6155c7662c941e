import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BALANCE_LIST_URL, BALANCE_SAVE_URL } from '../../protocol/accounting/balances.ts';
import { BANK_LIST_URL, BANK_SAVE_URL } from '../../protocol/accounting/banks.ts';
import { BALANCE_SHEET_LIST_URL, BALANCE_SHEET_SAVE_URL } from '../../protocol/accounting/books.ts';
import {
  LEDGER_ACCOUNT_LIST_URL,
  LEDGER_ACCOUNT_SAVE_URL,
  LEDGER_OPENING_BALANCE_LIST_URL,
  openingKey,
  SAVE_LEDGER_OPENING_BALANCE_LIST_URL,
} from '../../protocol/accounting/ledgers.ts';
import { EXPENSE_LIST_URL } from '../../protocol/accounting/statements.ts';
import { TRANSACTION_DETAILS_URL } from '../../protocol/accounting/transactions.ts';
import { VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { moneyServer } from '../money/money.testing.ts';
import { checkOldForm } from '../testing-forms.ts';
import { attempt } from '../testing.ts';

function setUp() {
  const { request, enter, members, book, account } = moneyServer();
  const token = enter(members.committee);
  const ask = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object = {}) =>
    request('admin', endpoint, body, { token });
  return { ask, account, balancesheet_id: book.id };
}

test('an old form of the books undoes nothing', async () => {
  const { ask, account, balancesheet_id } = setUp();
  await ask(BANK_SAVE_URL, { name: 'City Bank' });
  await checkOldForm(
    async () => (await ask(BANK_LIST_URL)).data[0],
    form => ask(BANK_SAVE_URL, form),
    { name: 'Town', upi_id: 'a@b', account_name: 'Us', account_no: '12', ifsc_code: 'ABCD0123456', address: 'MG Road' },
  );
  await ask(BALANCE_SAVE_URL, { type: 1, amount: '5' });
  await checkOldForm(
    async () => (await ask(BALANCE_LIST_URL)).data[0],
    form => ask(BALANCE_SAVE_URL, form),
    { type: 2, amount: '7', desc: 'Sweets' },
  );
  await checkOldForm(
    async () => (await ask(BALANCE_SHEET_LIST_URL)).data[0],
    form => ask(BALANCE_SHEET_SAVE_URL, form),
    { name: 'General', notes: 'FY 2027' },
  );
  await checkOldForm(
    async () => {
      const { data } = await ask(LEDGER_ACCOUNT_LIST_URL, { balancesheet_id, filter_date: '2027-03-01' });
      return data.flatMap(group => group.accounts).find(({ id }) => id === account.Maintenance)!;
    },
    form => ask(LEDGER_ACCOUNT_SAVE_URL, { ...form, balancesheet_id }),
    { name: 'Upkeep', category_id: 33, amount: '-20.50', transaction_date: '2027-02-01', notes: 'Monthly' },
  );

  await ask(VOUCHER_SAVE_URL, {
    balancesheet_id,
    voucher_type_id: 1,
    from_id: account.Cash,
    to_id: account.Repairs,
    amount: '700',
    transaction_date: '2027-02-28',
  });
  const [{ id }] = (await ask(EXPENSE_LIST_URL, { month: '0', year: '2027', balancesheet_id })).data;
  await checkOldForm(
    async () => (await ask(TRANSACTION_DETAILS_URL, { id, balancesheet_id })).data,
    form => ask(VOUCHER_SAVE_URL, form),
    {
      from_id: account.Bank,
      to_id: account['Audit Fees'],
      amount: '800',
      transaction_date: '2027-02-27',
      notes: 'Audit',
      payment_notes: 'By cheque',
      payment_method: '3',
    },
  );
  await checkOldForm(
    async () => (await ask(EXPENSE_LIST_URL, { month: '0', year: '2027', balancesheet_id })).data[0],
    ({ id, from_id, to_id, amount, transaction_date, desc, notes, version }) =>
      ask(VOUCHER_SAVE_URL, { id, from_id, to_id, amount, transaction_date, desc, notes, version }),
    {
      from_id: account.Cash,
      to_id: account.Repairs,
      amount: '900',
      transaction_date: '2027-02-26',
      desc: 'Tap',
      notes: 'Paid',
    },
  );
});

test('two people enter opening balances at once; the same account is replaced only knowingly', async () => {
  const { ask, account, balancesheet_id } = setUp();
  const list = () => ask(LEDGER_OPENING_BALANCE_LIST_URL, { balancesheet_id });
  const opening = async (name: string) => (await list()).data.find(({ id }) => id === account[name])!.amount;
  const { version } = await list();
  const enter = (amounts: Record<string, string>, typedOver = version) => {
    const typed = Object.entries(amounts).map(([name, amount]) => [openingKey({ id: account[name] }), amount]);
    const form = { balancesheet_id, open_arr: Object.fromEntries(typed), version: typedOver };
    return attempt<ApiResponse & { version?: string }>(ask(SAVE_LEDGER_OPENING_BALANCE_LIST_URL, form));
  };
  await enter({ Cash: '1500' });
  await enter({ Bank: '9000' });
  assert.deepEqual([await opening('Cash'), await opening('Bank')], ['1500.00', '9000.00']);

  const refused = await enter({ Cash: '1700', Bank: '9000' });
  assert.match(refused.message!, /^Cash has been changed/);
  assert.equal(await opening('Cash'), '1500.00');
  await enter({ Cash: '1700' }, refused.version);
  assert.equal(await opening('Cash'), '1700.00');
});
