import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  GENERATE_BILL_EDIT_DETAILS,
  GENERATE_BILL_UPDATE_URL,
  GENERATE_BILL_URL,
} from '../../protocol/billing/bill-forms.ts';
import { GENERATE_BILL_NOTIFY_UPDATE_URL, GENERATED_BILLS_DELETE_URL } from '../../protocol/billing/generated-bills.ts';
import { GENERATE_VARIABLE_BILL_URL } from '../../protocol/billing/meters.ts';
import { BILL_MAKE_PAID_ALL_URL } from '../../protocol/collection/collection.ts';
import { BILL_USER_DELETE_URL } from '../../protocol/collection/invoices.ts';
import { WALLET_ADD_MONEY, WALLET_DELETE_MONEY, WALLET_UPDATE_MONEY } from '../../protocol/collection/wallet.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { Notifications } from '../core/messages/notify.ts';
import { moneyServer } from '../money/money.testing.ts';
import { Bills, InvoiceLines, Invoices, Vouchers } from '../money/tables.ts';

test('each change to what a unit owes brings its members one message', async () => {
  const { db, request, enter, members, account, book, wingA, a, on } = moneyServer();
  const token = enter(members.committee);
  const ask = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object) =>
    request('admin', endpoint, body, { token });
  const issue = (name: string, type: number, notify_member: number) =>
    ask(GENERATE_BILL_URL, {
      name,
      notify_member,
      balancesheet_id: book.id,
      invoice_date: '2027-04-01',
      due_date: '2027-04-20',
      selectedItems: [wingA.id],
      is_advanced_settlement: 1,
      bill_item: [{ name, type, amount: '10', rent_amount: '10', ledger_account_id: account.Maintenance }],
    });
  const billOf = (name: string) => db.find(Bills, { name })!.id;
  const edit = async (name: string, changes: object, price?: string) => {
    const form = await ask(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: billOf(name), is_regular: 1 });
    const bill_item = form.bill_item!.map(line => (price ? { ...line, amount: price, is_dirty: 2 } : line));
    return ask(GENERATE_BILL_UPDATE_URL, { ...form.data, bill_item, ...changes });
  };
  const invoiceOf = (name: string) => db.find(Invoices, { bill_id: billOf(name), unit_id: a.id })!.id;
  const money = { payment_method: account.Bank, payment_mode_id: 1, payment_date: '2027-04-02' };
  const receipt = () => db.findAll(Vouchers, {}).at(-1)!.id;
  const read = (unit: string) => {
    const { id } = db.find(InvoiceLines, { invoice_id: invoiceOf('Water') })!;
    return ask(GENERATE_VARIABLE_BILL_URL, { id, previous_reading: '5', unit });
  };

  on('2027-04-02');
  const changes: [what: () => Promise<unknown>, ...told: string[]][] = [
    [() => issue('Lift', priceType.fixed, 1), 'Lift, A 101: Rs 10.00 is due by 20 Apr 2027.'],
    [() => edit('Lift', {}, '15'), 'A 101: Rs 15.00 is due by 20 Apr 2027.'],
    [() => edit('Lift', { name: 'Lifts' })],
    [() => edit('Lifts', { due_date: '2027-04-30' }), 'A 101: Rs 15.00 is due by 30 Apr 2027.'],
    [
      () =>
        ask(BILL_MAKE_PAID_ALL_URL, {
          ...money,
          unit_id: a.id,
          total_amount_paid: '20',
          billArr: { [`md${invoiceOf('Lifts')}`]: 1 },
        }),
      'Rs 20.00 for A 101 was received. Your receipt is RC-1.',
    ],
    [
      () => ask(WALLET_UPDATE_MONEY, { ...money, id: receipt(), total_amount_paid: '200' }),
      'Receipt RC-1 of Rs 20.00 was corrected by Asha Rao to Rs 200.00. A 101: nothing is due. Rs 185.00 is in your wallet.',
    ],
    [() => ask(WALLET_UPDATE_MONEY, { ...money, id: receipt(), total_amount_paid: '200', receipt_notes: 'Seen' })],
    [
      () => ask(WALLET_DELETE_MONEY, { id: receipt() }),
      'Receipt RC-1 of Rs 200.00 was withdrawn by Asha Rao. A 101: Rs 15.00 is due by 30 Apr 2027.',
    ],
    [() => issue('Hedge', priceType.fixed, 0)],
    [
      () => ask(WALLET_ADD_MONEY, { ...money, unit_id: a.id, total_amount_paid: '10' }),
      'Rs 10.00 for A 101 was received. Your receipt is RC-2.',
    ],
    [
      () => ask(GENERATED_BILLS_DELETE_URL, { id: billOf('Hedge'), password: 'secret' }),
      'A 101: Rs 5.00 is due by 30 Apr 2027.',
    ],
    [
      () => ask(WALLET_DELETE_MONEY, { id: receipt() }),
      'Receipt RC-2 of Rs 10.00 was withdrawn by Asha Rao. A 101: Rs 15.00 is due by 30 Apr 2027.',
    ],
    [
      () => ask(WALLET_ADD_MONEY, { ...money, unit_id: a.id, total_amount_paid: '50', is_deposit: 1 }),
      'Rs 50.00 for A 101 was received. Your receipt is RC-3.',
    ],
    [
      () => ask(WALLET_DELETE_MONEY, { id: receipt() }),
      'Receipt RC-3 of Rs 50.00 was withdrawn by Asha Rao. A 101: Rs 15.00 is due by 30 Apr 2027.',
    ],
    [() => issue('Garden', priceType.fixed, 0)],
    [() => edit('Garden', {}, '20')],
    [
      () => ask(GENERATE_BILL_NOTIFY_UPDATE_URL, { generate_bill_id: billOf('Garden') }),
      'Garden, A 101: Rs 20.00 is due by 20 Apr 2027.',
    ],
    [() => issue('Water', priceType.metered, 1), 'Water, A 101: the meter reading is needed.'],
    [() => read('8'), 'Water, A 101: Rs 30.00 is due by 20 Apr 2027.'],
    [() => read('9'), 'A 101: Rs 75.00 is due, the first part by 20 Apr 2027.'],
    [() => read('9')],
    [
      () => ask(BILL_USER_DELETE_URL, { id: invoiceOf('Water') }),
      'A 101: Rs 35.00 is due, the first part by 20 Apr 2027.',
    ],
    [
      () => ask(GENERATED_BILLS_DELETE_URL, { id: billOf('Garden'), password: 'secret' }),
      'A 101: Rs 15.00 is due by 30 Apr 2027.',
    ],
  ];
  const last = () => db.value<number>`select coalesce(max(id), 0) from notifications`!;
  for (const [change, ...told] of changes) {
    const before = last();
    await change();
    const news = db.findAll(Notifications, { membership_id: members.owner.id }).filter(({ id }) => id > before);
    assert.deepEqual(
      news.map(({ message }) => message),
      told,
      String(change),
    );
  }
});
