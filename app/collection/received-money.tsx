import { askedFor, type PaymentAccount, type ReceivedMoney } from '../../protocol/collection/received-money.ts';
import { Notice } from '../common/blocks/cards.tsx';
import { Picker, withSelect, type Choice } from '../common/blocks/choices.tsx';
import { DateField, TextField } from '../common/blocks/form.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { useToday } from '../common/requests/today.ts';

type Props = {
  /** As `useForm` returns it. Post its values through `withoutHidden`. */
  form: { values: ReceivedMoney; set: (change: Partial<ReceivedMoney>) => void };
  accounts: readonly PaymentAccount[];
  modes: readonly Choice[];
  amountLabel?: string;
  /** A refund has labels of its own for the account and the note. */
  isRefund?: boolean;
  /** Make Paid has the date second, its own note, and the question whether a cheque is cleared. */
  paysBills?: boolean;
};

export const PaymentDateField = (field: { value?: string; onChange: (day: string) => void }) => (
  <DateField label="Payment Date" placeholder="select date" latest={useToday()} {...field} />
);

type Entered = ReceivedMoney & { unit_id?: number; is_deposit?: number };

/**
 * What counts when money is entered again. The rest of what is sent depends on the screen that the form was opened from, and
 * on what is due, which a payment that has arrived after all has changed.
 */
export function enteredMoney(form: Entered) {
  const { unit_id, total_amount_paid, payment_date, payment_method, cheque_number, is_deposit } = form;
  return { unit_id, total_amount_paid, payment_date, payment_method, cheque_number, is_deposit };
}

type AccountProps = {
  label?: string;
  accounts: readonly PaymentAccount[];
  value: Choice['id'] | undefined;
  onChange: (id: Choice['id']) => void;
};

/** The cash or bank account that receives or pays the money. */
export const AccountPicker = ({ label = 'Ledger Account', accounts, ...field }: AccountProps) =>
  accounts.length ? (
    <Picker label={label} options={accounts} {...field} />
  ) : (
    <Notice warning text="There is no cash or bank account yet. Please make a balance sheet first, under Accounting." />
  );

/** The fields of every form that records money. */
export function ReceivedMoneyFields({ form, accounts, modes, amountLabel = 'Amount', paysBills, isRefund }: Props) {
  const of = <Key extends keyof ReceivedMoney>(key: Key) => ({
    value: form.values[key],
    onChange: (value: ReceivedMoney[Key]) => form.set({ [key]: value }),
  });
  const asked = askedFor(form.values, accounts);
  const date = <PaymentDateField {...of('payment_date')} />;
  return (
    <>
      <TextField label={amountLabel} kind="amount" {...of('total_amount_paid')} />
      {paysBills && date}
      <AccountPicker label={isRefund ? 'Select Account' : undefined} accounts={accounts} {...of('payment_method')} />
      {asked.mode && <Picker label="Payment mode" options={withSelect(modes)} {...of('payment_mode_id')} />}
      {asked.cheque && (
        <>
          {paysBills && <SwitchField label="Is cheque cleared?" {...of('is_cleared_cheque')} />}
          <TextField label="Bank Name (optional)" {...of('bank_name')} />
          <TextField label="Cheque No. (optional)" {...of('cheque_number')} />
        </>
      )}
      <TextField label="Custom Voucher No. (optional)" {...of('custom_receipt')} />
      {paysBills ? (
        <TextField label="Note (optional)" kind="lines" {...of('payment_notes')} />
      ) : (
        <>
          <TextField label={isRefund ? 'Payment Note' : 'Payment Notes'} kind="lines" {...of('receipt_notes')} />
          {date}
        </>
      )}
    </>
  );
}
