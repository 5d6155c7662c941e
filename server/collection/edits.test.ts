import { test } from 'node:test';
import { PG_SETTING_SAVE_URL, PG_SETTING_URL } from '../../protocol/collection/payments.ts';
import { withoutHidden } from '../../protocol/collection/received-money.ts';
import {
  WALLET_ADD_MONEY,
  WALLET_EDIT_VIEW_URL,
  WALLET_UPDATE_MONEY,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { moneyServer } from '../money/money.testing.ts';
import { checkOldForm } from '../testing-forms.ts';

function setUp() {
  const { request, enter, members, account, a } = moneyServer();
  const token = enter(members.committee);
  const ask = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object = {}) =>
    request('admin', endpoint, body, { token });
  return { ask, account, unit_id: a.id };
}

test('an old form of a receipt undoes nothing, whether cash or a cheque was corrected', async () => {
  const { ask, account, unit_id } = setUp();
  const cash = { payment_method: account.Cash, payment_mode_id: undefined, bank_name: '', cheque_number: '' };
  const cheque = { payment_method: account.Bank, payment_mode_id: 3, bank_name: 'Town', cheque_number: '12' };
  await ask(WALLET_ADD_MONEY, { ...cash, unit_id, total_amount_paid: '5000', payment_date: '2027-02-28' });
  const [{ id }] = (await ask(WALLET_URL, { unit_id })).transactions!;
  /** The form as the app holds it. */
  const open = async () => {
    const { data, ledger_accounts } = await ask(WALLET_EDIT_VIEW_URL, { id });
    const { amount, ledger_account_id, payment_method, ...receipt } = data;
    const form = {
      ...receipt,
      total_amount_paid: amount,
      payment_method: ledger_account_id,
      payment_mode_id: payment_method,
    };
    return withoutHidden(form, ledger_accounts!);
  };
  const corrections = [
    { ...cheque, total_amount_paid: '500.00', payment_date: '2027-02-27', receipt_notes: 'Typo', custom_receipt: 'B7' },
    { ...cash, total_amount_paid: '50.00' },
  ];
  for (const correction of corrections) await checkOldForm(open, form => ask(WALLET_UPDATE_MONEY, form), correction);
});

test('an old page of the payment methods switches nothing back', async () => {
  const { ask } = setUp();
  await checkOldForm(
    async () => {
      const { pg_settings, version } = await ask(PG_SETTING_URL);
      return { pg_settings: { md1: 1, md2: 1, md3: 1, ...pg_settings }, version };
    },
    form => ask(PG_SETTING_SAVE_URL, form),
    { pg_settings: { md1: 0, md2: 1, md3: 0 } },
  );
});
