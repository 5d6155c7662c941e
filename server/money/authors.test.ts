import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BALANCE_LIST_URL, BALANCE_SAVE_URL } from '../../protocol/accounting/balances.ts';
import { EXPENSE_LIST_URL } from '../../protocol/accounting/statements.ts';
import { VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import { WALLET_ADD_MONEY, WALLET_UPDATE_MONEY, WALLET_URL } from '../../protocol/collection/wallet.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { fullName } from '../../protocol/values.ts';
import { moneyServer } from './money.testing.ts';

test('each change of money puts a name behind those who have entered and changed it, and nothing else does', async () => {
  const { request, enter, admin, person, home, account, a, on } = moneyServer();
  const as = (first_name: string) => {
    const token = enter(admin(home, { person: person({ first_name, last_name: 'Rao' }) }));
    return <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object) =>
      request('admin', endpoint, body, { token });
  };
  const [mira, ravi] = [as('Mira'), as('Ravi')];
  const { Cash, Bank, Repairs, Insurance } = account;

  type Form = Record<string, unknown>;
  const kinds = [
    {
      enter: (form: Form) => mira(WALLET_ADD_MONEY, form),
      edit: (form: Form) => ravi(WALLET_UPDATE_MONEY, form),
      form: { unit_id: a.id, payment_method: Cash, total_amount_paid: '12000', payment_date: '2027-03-02' },
      note: { receipt_notes: 'For two months' },
      changes: [{ total_amount_paid: '2000' }, { payment_date: '2027-03-01' }, { payment_method: Bank }],
      async stored() {
        const [{ id, receiver_name }] = (await mira(WALLET_URL, { unit_id: a.id })).transactions!;
        return [id, receiver_name];
      },
    },
    {
      enter: (form: Form) => mira(VOUCHER_SAVE_URL, form),
      edit: (form: Form) => ravi(VOUCHER_SAVE_URL, form),
      form: { from_id: Cash, to_id: Repairs, amount: '700', transaction_date: '2027-03-02' },
      note: { desc: 'Tap' },
      changes: [{ amount: '70' }, { transaction_date: '2027-03-01' }, { to_id: Insurance }, { from_id: Bank }],
      async stored() {
        const [entry] = (await mira(EXPENSE_LIST_URL, { month: '0', year: '2027' })).data;
        return [entry.id, fullName(entry)];
      },
    },
    {
      enter: (form: Form) => mira(BALANCE_SAVE_URL, form),
      edit: (form: Form) => ravi(BALANCE_SAVE_URL, form),
      form: { type: 1, amount: '500' },
      note: { desc: 'Sweets' },
      changes: [{ amount: '50' }, { type: 2 }],
      async stored() {
        const [{ id, name }] = (await mira(BALANCE_LIST_URL, {})).data;
        return [id, name];
      },
    },
  ];
  for (const { enter, edit, form, note, changes, stored } of kinds) {
    on('2027-03-02');
    await enter(form);
    const [id] = await stored();
    let typed: Form = { ...form, ...note, id };
    await edit(typed);
    let authors = 'Mira Rao';
    for (const [at, change] of changes.entries()) {
      on(`2027-03-0${at + 3}`);
      typed = { ...typed, ...change };
      for (const _twice of [1, 2]) await edit(typed);
      authors += `, changed by Ravi Rao on 0${at + 3} Mar 2027`;
      assert.deepEqual(await stored(), [id, authors]);
    }
  }
});
