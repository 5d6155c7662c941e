import { useState } from 'react';
import { View } from 'react-native';
import { BILL_STATUS_UPDATE_URL, paymentDecision } from '../../protocol/collection/collection.ts';
import { RECEIEPT_PICTURE_URL } from '../../protocol/collection/receipts.ts';
import type { PaymentAccount } from '../../protocol/collection/received-money.ts';
import { format_date } from '../../protocol/dates.ts';
import { ledgerGroup, paymentMode } from '../../protocol/money/kinds.ts';
import type { WaitingPayment } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import type { RouteName } from '../../protocol/routes.ts';
import { assign_empty, check_not_empty, same } from '../../protocol/values.ts';
import { StoredAttachment } from '../common/blocks/attachment-field.tsx';
import { Picker, type Choice } from '../common/blocks/choices.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { TextField, useForm } from '../common/blocks/form.tsx';
import { Button } from '../common/blocks/press.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { AccountPicker, PaymentDateField } from './received-money.tsx';
import { get_transaction_id } from './wallet-entry.tsx';

/** The account that a cheque was recorded for; else the first that fits, so that no transfer is booked as cash unnoticed. */
function likeliestAccount(payment: WaitingPayment, accounts: readonly PaymentAccount[]): PaymentAccount | undefined {
  const group = same(payment.payment_mode, paymentMode.cash) ? ledgerGroup.cash : ledgerGroup.bank;
  return (
    accounts.find(({ id }) => same(id, payment.ledger_account_id)) ??
    accounts.find(({ category_id }) => same(category_id, group)) ??
    accounts[0]
  );
}

type Params = { obj: WaitingPayment; accounts: PaymentAccount[]; reject_reason: Choice[]; navigate_name: RouteName };

export function AdminBillPayment({ navigation, route }: ScreenProps<Params>) {
  const { obj: payment, reject_reason, navigate_name } = route.params;
  const accounts = listOf(route.params.accounts);
  const theme = useTheme();
  const { isDenied } = useRights();
  const form = useForm({
    payment_method: likeliestAccount(payment, accounts)?.id as Choice['id'] | undefined,
    payment_date: payment.payment_date,
    payment_notes: payment.payment_notes,
    is_bill_settlement: 1,
    reject_reason_id: '' as Choice['id'],
  });
  const [status_id, setDecision] = useState<number>();
  const close = () => setDecision(undefined);
  const decide = useAction(BILL_STATUS_UPDATE_URL, {
    title: 'Payment Receipt',
    done: () => navigation.backTo(navigate_name),
  });
  const accepts = status_id === paymentDecision.accept;
  const isCheque = same(payment.payment_mode, paymentMode.cheque);
  return (
    <DetailsPage title="Payment Receipt">
      <Facts
        facts={[
          { label: 'Flat Number:', value: payment.show_number },
          { label: 'Transaction Id:', value: get_transaction_id(payment) },
          { label: 'Payment Date:', value: format_date(form.values.payment_date) },
          { label: 'Amount:', value: payment.amount },
          { label: 'Payment Method:', value: assign_empty(payment.payment_method_name) || '-' },
          isCheque && { label: 'Bank Name', value: payment.bank_name },
          isCheque && { label: 'Cheque No:', value: payment.cheque_number },
          { label: 'Custom Voucher no:', value: payment.custom_receipt },
          { label: 'Receipt Notes:', value: assign_empty(payment.receipt_notes) || '-' },
          check_not_empty(payment.receipt_image) && {
            value: <StoredAttachment label="Proof of payment" url={RECEIEPT_PICTURE_URL + payment.receipt_image} />,
          },
        ]}
      />
      {!isDenied(adminMay.receivePayment) && (
        <View style={[s.row, s.gapWide]}>
          <Button text="Accept" onPress={() => setDecision(paymentDecision.accept)} style={s.fill} />
          <Button
            text="Reject"
            color={theme.debit_color}
            onPress={() => setDecision(paymentDecision.reject)}
            style={s.fill}
          />
        </View>
      )}
      {status_id && (
        <Dialog modal title={accepts ? 'Accept Receipt' : 'Reject Receipt'} saving={decide.busy} onClose={close}>
          {accepts ? (
            <>
              <AccountPicker accounts={accounts} {...form.of('payment_method')} />
              <PaymentDateField {...form.of('payment_date')} />
            </>
          ) : (
            <Picker label="Reason For" options={listOf(reject_reason)} {...form.of('reject_reason_id')} />
          )}
          <TextField label="Note (optional)" kind="lines" {...form.of('payment_notes')} />
          {accepts && <SwitchField label="Bill Settlement" {...form.of('is_bill_settlement')} />}
          <Button
            text={accepts ? 'Accept' : 'Reject'}
            color={accepts ? theme.credit_color : theme.debit_color}
            busy={decide.busy}
            onPress={() => decide.run({ ...payment, ...form.values, status_id })}
          />
        </Dialog>
      )}
    </DetailsPage>
  );
}
