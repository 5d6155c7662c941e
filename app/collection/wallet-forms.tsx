import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { withoutHidden, type PaymentAccount, type ReceivedMoney } from '../../protocol/collection/received-money.ts';
import {
  WALLET_ADD_MONEY,
  WALLET_EDIT_VIEW_URL,
  WALLET_REFUND_MONEY_SAVE,
  WALLET_UPDATE_MONEY,
} from '../../protocol/collection/wallet.ts';
import type { NotifiedReceipt, PaymentReceipt } from '../../protocol/money/records.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { assign_empty } from '../../protocol/values.ts';
import type { Choice } from '../common/blocks/choices.tsx';
import { FormPage, useForm, useLoadedForm } from '../common/blocks/form.tsx';
import { Empty, Frame, Waiting } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { PayerBand, type Payer } from '../common/society/payer-band.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { space } from '../common/theme/theme.ts';
import { enteredMoney, ReceivedMoneyFields } from './received-money.tsx';
import type { UnitRecord } from './wallet.tsx';

type FormProps = { title: string; payer: Payer; busy: boolean; onSave: () => void; children: ReactNode };

const WalletMoneyForm = ({ payer, children, ...page }: FormProps) => (
  <FormPage {...page}>
    <View style={{ margin: -space.large, marginBottom: 0 }}>
      <PayerBand payer={payer} />
    </View>
    {children}
  </FormPage>
);

/** `view` is the screen to return to. */
type NewMoney = {
  data: UnitRecord;
  account?: readonly PaymentAccount[];
  payment_mode?: readonly Choice[];
  view: RouteName;
};

/** Nothing that was typed into the opener's own form carries over. */
const useBlankForm = (): ReceivedMoney => ({
  total_amount_paid: '',
  payment_date: useToday(),
  payment_notes: '',
  payment_method: undefined,
  payment_mode_id: undefined,
  bank_name: undefined,
  cheque_number: undefined,
  custom_receipt: undefined,
  receipt_notes: undefined,
});

export function AdminAddMontyWallet({ navigation, route }: ScreenProps<NewMoney>) {
  const { data, account, payment_mode, view } = route.params;
  const title = 'Advanced Payment';
  const accounts = listOf(account);
  const form = useLoadedForm({ ...data, ...useBlankForm(), is_deposit: 0 });
  const save = useAction(WALLET_ADD_MONEY, { title, entered: enteredMoney, done: () => navigation.backTo(view) });
  return (
    <WalletMoneyForm
      title={title}
      payer={data}
      busy={save.busy}
      onSave={() => save.run(withoutHidden(form.values, accounts))}
    >
      <ReceivedMoneyFields form={form} accounts={accounts} modes={listOf(payment_mode)} />
      <SwitchField
        label="Is this deposit?"
        note="Deposit amount will not used for bill settlement."
        {...form.of('is_deposit')}
      />
    </WalletMoneyForm>
  );
}

export function AdminWalletRefundAmount({ navigation, route }: ScreenProps<NewMoney & { refunds_deposits?: boolean }>) {
  const theme = useTheme();
  const { data, account, payment_mode, view, refunds_deposits } = route.params;
  const title = 'Refund';
  const accounts = listOf(account);
  const form = useLoadedForm({ ...data, ...useBlankForm(), is_deposit: refunds_deposits ? 0 : undefined });
  const save = useAction(WALLET_REFUND_MONEY_SAVE, {
    title,
    entered: enteredMoney,
    done: () => navigation.backTo(view),
  });
  return (
    <WalletMoneyForm
      title={title}
      payer={data}
      busy={save.busy}
      onSave={() => save.run(withoutHidden(form.values, accounts))}
    >
      <Text style={theme.description}>Refund option is only available for users who already has advance balance.</Text>
      <ReceivedMoneyFields isRefund form={form} accounts={accounts} modes={listOf(payment_mode)} />
      {refunds_deposits && (
        <SwitchField
          label="Is this deposit?"
          note="The deposit is given back, and the current balance stays."
          {...form.of('is_deposit')}
        />
      )}
    </WalletMoneyForm>
  );
}

export function EditReceipt({ navigation, route }: ScreenProps<{ data: NotifiedReceipt; view?: RouteName }>) {
  const { data, view } = route.params;
  const load = useLoad(WALLET_EDIT_VIEW_URL, { ...data, edit: true });
  const { response } = load;
  if (!response?.data)
    return (
      <Frame title="Receipt" isForm load={load}>
        <PayerBand payer={data} />
        {response ? <Empty text={response.message || 'There is nothing to show.'} /> : <Waiting load={load} />}
      </Frame>
    );
  return (
    <ReceiptForm
      receipt={response.data}
      accounts={listOf(response.ledger_accounts)}
      modes={listOf(response.payment_mode)}
      onSaved={() => (view ? navigation.backTo(view) : navigation.goBack())}
    />
  );
}

type ReceiptFormProps = { receipt: PaymentReceipt; accounts: PaymentAccount[]; modes: Choice[]; onSaved: () => void };

function ReceiptForm({ receipt, accounts, modes, onSaved }: ReceiptFormProps) {
  // A stored receipt has its mode in `payment_method`; a form has the account there.
  const form = useForm<ReceivedMoney & { id: number }>({
    ...receipt,
    total_amount_paid: assign_empty(receipt.amount),
    payment_mode_id: receipt.payment_method,
    payment_method: receipt.ledger_account_id,
  });
  const save = useAction(WALLET_UPDATE_MONEY, { title: 'Receipt', done: onSaved });
  return (
    <WalletMoneyForm
      title="Receipt"
      payer={receipt}
      busy={save.busy}
      onSave={() => save.run(withoutHidden(form.values, accounts))}
    >
      <ReceivedMoneyFields form={form} accounts={accounts} modes={modes} />
    </WalletMoneyForm>
  );
}
