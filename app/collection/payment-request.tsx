import { StyleSheet, Text, View } from 'react-native';
import {
  BILL_RECEIPT_SAVE_URL,
  GET_PAYMENT_MODE_URL,
  MAKE_PAYMENT_GET_URL,
  PAYMENT_REQUEST_URL,
  type PayingUnit,
  type PaymentOptions,
  type PaymentRequest,
  type ResidentPaymentOption,
  type UploadedPayment,
} from '../../protocol/collection/payments.ts';
import { paymentMode } from '../../protocol/money/kinds.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { same } from '../../protocol/values.ts';
import { Picker, withSelect } from '../common/blocks/choices.tsx';
import { FormPage, Heading, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { Row } from '../common/blocks/list.tsx';
import { AmountLine } from '../common/blocks/money.tsx';
import { Page, useFailureAlert } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useToday } from '../common/requests/today.ts';
import { surface } from '../common/theme/colors.ts';
import { useTheme } from '../common/theme/role.tsx';
import { space } from '../common/theme/theme.ts';
import { Balances } from './balances.tsx';
import { PaymentDateField } from './received-money.tsx';

/** The route at which the payment began, and to which it returns. */
export type Start = { navigate: 'Bills' | 'Wallet' };

/** What the screen of a way to pay is opened with. Only online ones get `unit`. */
export type OptionProps = ScreenProps<
  Start & { data: PaymentRequest; payment_mode: ResidentPaymentOption; unit?: PayingUnit }
>;

export function UserBillPayment({ navigation, route }: ScreenProps<Start>) {
  const title = 'Make Payment';
  const load = useLoad(MAKE_PAYMENT_GET_URL, {});
  const { total_due, unit, payment_method } = load.response ?? {};
  const payment_date = useToday();
  const form = useForm<Partial<PaymentRequest>>({});
  const total_amount_paid = form.values.total_amount_paid ?? total_due ?? '';
  const request = useAction(PAYMENT_REQUEST_URL, {
    title,
    silent: true,
    readOnly: true,
    done: (_, data) =>
      navigation.navigate('PaymentMethod', { payment_method, data, unit, navigate: route.params.navigate ?? 'Bills' }),
  });
  return (
    <FormPage
      title={title}
      load={load}
      saveText={title}
      busy={request.busy}
      onSave={() => request.run({ payment_date, ...form.values, total_amount_paid })}
    >
      {!!unit?.show_number && <Heading text={`For ${unit.show_number}`} />}
      <View style={styles.band}>
        <Balances of={load.response ?? {}} sign="Rs" />
      </View>
      <TextField label="Amount" kind="amount" {...form.of('total_amount_paid')} value={total_amount_paid} />
      <TextField label="Note" kind="lines" {...form.of('receipt_notes')} />
    </FormPage>
  );
}

function Payable({ total_amount_paid, receipt_notes, unit }: PaymentRequest & { unit?: PayingUnit }) {
  const theme = useTheme();
  return (
    <View style={styles.payable}>
      <AmountLine
        label={`Amount Payable${unit?.show_number ? ` for ${unit.show_number}` : ''}`}
        value={total_amount_paid}
      />
      {!!receipt_notes && <Text style={theme.description}>{receipt_notes}</Text>}
    </View>
  );
}

type MethodParams = Start & { data: PaymentRequest; payment_method?: PaymentOptions; unit?: PayingUnit };

export function UserPaymentMethod({ navigation, route }: ScreenProps<MethodParams>) {
  const { data, payment_method, navigate, unit } = route.params;
  const theme = useTheme();
  const rows = (options: ResidentPaymentOption[] | undefined, more = {}) =>
    listOf(options).map(payment_mode => (
      <Row
        key={payment_mode.id}
        onPress={() =>
          navigation.navigate(uncheckedRoute(payment_mode.navigate_name), { data, payment_mode, navigate, ...more })
        }
      >
        <Text numberOfLines={1} style={theme.cardTitle}>
          {payment_mode.name}
        </Text>
      </Row>
    ));
  return (
    <Page title="Select Payment Mode">
      <Payable {...data} unit={unit} />
      <View style={styles.options}>
        {rows(payment_method?.online, { unit })}
        {rows(payment_method?.offline)}
      </View>
    </Page>
  );
}

export function UserUploadReceipt({ navigation, route }: OptionProps) {
  const { data, payment_mode, navigate } = route.params;
  const title = payment_mode.name || 'Receipt Upload';
  // The form works without these, so it does not wait for them.
  const transferKinds = useLoad(GET_PAYMENT_MODE_URL, {});
  useFailureAlert(title, transferKinds);
  const form = useForm<PaymentRequest & Partial<UploadedPayment>>(data);
  const { image, ...fields } = form.values;
  const upload = useAction(BILL_RECEIPT_SAVE_URL, {
    title,
    // Another picture is that of another payment, such as the second of two equal transfers.
    entered: body => ({ ...body, image: body.image.name }),
    done: () => navigation.backTo(navigate),
  });
  const save = () =>
    image ? upload.run({ ...fields, image, payment_mode: payment_mode.id }) : inform(title, 'Please choose image');
  return (
    <FormPage title={title} busy={upload.busy} onSave={save}>
      <Payable {...data} />
      {same(payment_mode.id, paymentMode.transfer) && (
        <Picker
          label="Payment Method"
          options={withSelect(transferKinds.response?.payment_method)}
          {...form.of('payment_method')}
        />
      )}
      {same(payment_mode.id, paymentMode.cheque) && (
        <>
          <TextField label="Bank Name" {...form.of('bank_name')} />
          <TextField label="Cheque No." {...form.of('cheque_number')} />
        </>
      )}
      <PaymentDateField {...form.of('payment_date')} />
      <PictureField title="Choose Image" busy={upload.busy} {...form.of('image')} />
    </FormPage>
  );
}

const styles = StyleSheet.create({
  band: { marginHorizontal: -space.large, marginVertical: -space.medium },
  options: { marginHorizontal: -space.large },
  payable: { padding: space.medium, borderRadius: 8, backgroundColor: surface.shaded },
});
