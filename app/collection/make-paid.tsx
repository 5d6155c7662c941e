import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { MakePaidForm } from '../../protocol/collection/collection.ts';
import type { UnitMoney } from '../../protocol/collection/invoices.ts';
import { askedFor, withoutHidden, type PaymentAccount } from '../../protocol/collection/received-money.ts';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { owedOn, type UnitInvoice } from '../../protocol/money/records.ts';
import { amountText, paise, same, toNumber, twoDecimals } from '../../protocol/values.ts';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { Form } from '../common/blocks/form-keys.tsx';
import { useLoadedForm } from '../common/blocks/form.tsx';
import { AmountLine } from '../common/blocks/money.tsx';
import { Button } from '../common/blocks/press.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import { confirm, inform } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { PayerBand, type Payer } from '../common/society/payer-band.tsx';
import { ink } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { Balances } from './balances.tsx';
import { PenaltyNotice } from './invoice-card.tsx';
import { enteredMoney, ReceivedMoneyFields } from './received-money.tsx';

const inRupees = (count: number) => twoDecimals(count / 100);

type Options<Fields> = {
  /** The screen's response. */
  response?: Partial<UnitMoney>;
  payer?: Payer;
  accounts?: PaymentAccount[];
  /** What the payment is meant to cover. */
  bills: readonly UnitInvoice[];
  amountLabel: string;
  /** What the request carries beside the dialog's fields. Another server's record may preset two of these. */
  fields: Fields & Partial<Pick<MakePaidForm, 'payment_method' | 'exclude_penalty'>>;
  done: () => void;
};

/**
 * The Make Paid dialog. What was entered is kept while it is closed. The amount due follows the payment's date, and
 * `excluded` is the penalty that is left out of it.
 */
export function useMakePaid<Fields extends { id?: number; unit_id?: number }>(
  endpoint: Endpoint<MakePaidForm & Fields>,
  options: Options<NoInfer<Fields>>,
) {
  const { response, bills, fields, done } = options;
  const theme = useTheme();
  const accounts = listOf(options.accounts);
  const balance = paise(response?.total_user_balance);
  const untouched = { payment_date: useToday(), payment_notes: '', is_cleared_cheque: 1 };
  const form = useLoadedForm<MakePaidForm>({
    ...untouched,
    payment_method: fields.payment_method,
    exclude_penalty: toNumber(fields.exclude_penalty),
    total_amount_paid: '',
  });
  const { payment_date, exclude_penalty } = form.values;
  const day = balance > 0 ? untouched.payment_date : payment_date;
  const owed = owedOn(day, bills);
  const dueOf = ({ due, penalty }: typeof owed) => due - (exclude_penalty ? penalty : 0);
  const due = dueOf(owed);

  const [isOpen, setOpen] = useState(false);
  // A bill that arrives while the dialog is open must not raise the amount that was read there.
  const [read, setRead] = useState(bills);
  const unpaid = Math.min(due, dueOf(owedOn(day, read))) - balance;
  const proposed = unpaid > 0 ? amountText(unpaid / 100) : '0.00';
  const values = { ...form.values, total_amount_paid: form.typed.total_amount_paid ?? proposed };

  // A part payment that was typed stays while the dialog is open. Afterwards it is dropped for other bills or balances.
  const figures = [balance, ...bills.map(({ partial_amount }) => partial_amount)].join();
  const [typedFor, setTypedFor] = useState(figures);
  if (!isOpen && typedFor !== figures) {
    setTypedFor(figures);
    form.set({ total_amount_paid: undefined });
  }

  const close = () => setOpen(false);
  const finish = () => {
    close();
    done();
  };
  const action = useAction(endpoint, {
    title: 'Bill Payment',
    entered: body => ({ id: body.id, ...enteredMoney(body) }),
    done: finish,
  });
  async function pay() {
    const entered =
      balance > 0 ? { ...untouched, exclude_penalty, total_amount_paid: proposed } : withoutHidden(values, accounts);
    const question =
      askedFor(entered, accounts).cheque && !entered.is_cleared_cheque
        ? 'This payment will stay uncleared. Accept this payment when cheque is cleared.'
        : 'Are you sure you want to make this payment paid?';
    if (await confirm('Make Paid', question)) await action.run({ ...fields, ...entered });
  }
  function open() {
    setRead(bills);
    if (!listOf(response?.uncleared_balance).length) return setOpen(true);
    void inform('Uncleared Balance', 'Kindly accept or reject uncleared balance from payment request.');
  }

  const dialog = isOpen && (
    <Dialog
      modal
      title="Make Paid"
      onClose={close}
      saving={action.busy}
      foot={<Foot busy={action.busy} onPaid={pay} onCancel={close} />}
    >
      <Figures payer={options.payer} {...{ due, balance }} uncleared={response?.total_amount_pending_approval} />
      <Form onSubmit={pay} busy={action.busy}>
        {owed.penalty > 0 && bills.some(({ is_due }) => same(is_due, 1)) && (
          <View>
            <PenaltyNotice text={`Total penalty applied Rs ${inRupees(owed.penalty)}`} />
            <SwitchField
              label="Exclude Penalty"
              value={exclude_penalty}
              onChange={on => form.set({ exclude_penalty: on, total_amount_paid: undefined })}
            />
          </View>
        )}
        {balance <= 0 && (
          <ReceivedMoneyFields
            paysBills
            accounts={accounts}
            form={{ values, set: form.set }}
            modes={listOf(response?.payment_mode)}
            amountLabel={options.amountLabel}
          />
        )}
      </Form>
      <Text style={theme.caption}>* Kindly check details properly. You can't undo this action. *</Text>
    </Dialog>
  );
  return { open, dialog, excluded: owed.due - due, busy: action.busy };
}

/** `due` and `balance` are paise. */
type FiguresProps = { payer?: Payer; due: number; balance: number; uncleared?: string };

function Figures({ payer = {}, due, balance, uncleared }: FiguresProps) {
  const theme = useTheme();
  const isShort = due > balance;
  return (
    <>
      <View style={styles.wide}>
        <View style={[styles.band, { backgroundColor: theme.primary }]}>
          <PayerBand payer={payer} />
        </View>
        <Balances
          sign="Rs"
          of={{
            total_due: inRupees(due),
            total_user_balance: inRupees(balance),
            total_amount_pending_approval: uncleared,
          }}
        />
      </View>
      {(!isShort || balance >= 100) && (
        <View>
          <AmountLine sign="Rs" label="Total Due" value={inRupees(due)} />
          <AmountLine sign="Rs" label="User Balance" value={inRupees(balance)} />
          <AmountLine
            total
            sign="Rs"
            label={isShort ? 'Outstanding Due:' : 'Outstanding User Balance:'}
            value={inRupees(Math.abs(due - balance))}
          />
        </View>
      )}
      {balance > 0 && (
        <Text style={theme.caption}>
          This uses the money in the wallet, without a receipt. Record money that was handed to you with "Advance".
        </Text>
      )}
    </>
  );
}

type FootProps = { busy: boolean; onPaid: () => void; onCancel: () => void };

const Foot = ({ busy, onPaid, onCancel }: FootProps) => (
  <View style={[s.row, s.gapWide]}>
    <Button text="Paid" busy={busy} onPress={onPaid} style={s.fill} />
    <Button text="Cancel" color={ink.muted} onPress={onCancel} style={s.fill} />
  </View>
);

const styles = StyleSheet.create({
  // Out to the dialog's edges.
  wide: { marginHorizontal: -20, marginBottom: -space.medium },
  band: { paddingTop: space.medium },
});
