import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  EASEBUZZ_PAYMENT_URL,
  gatewayStatus,
  ICICI_PAYMENT_URL,
  PAYTM_PAYMENT_URL,
  RAZORPAY_BILL_PAYMENT_REQUEST_URL,
  RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL,
  RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL,
  type CheckoutPayer,
  type GatewayPayment,
  type PaymentRequest,
} from '../../protocol/collection/payments.ts';
import { format_date } from '../../protocol/dates.ts';
import type { ApiResponse, Download, Endpoint } from '../../protocol/endpoint.ts';
import { palette } from '../../protocol/palette.ts';
import { api_base_url, gateway_key_id } from '../../protocol/settings.ts';
import { assign_empty, fullName, paise, same } from '../../protocol/values.ts';
import { Facts } from '../common/blocks/details.tsx';
import { Row } from '../common/blocks/list.tsx';
import { Button, Loading } from '../common/blocks/press.tsx';
import { Empty, Frame, Page } from '../common/blocks/screen.tsx';
import { WebPage } from '../common/blocks/web-page.tsx';
import {
  navigation as inFront,
  useBackKey,
  useNavigation,
  type ScreenProps,
} from '../common/navigation/navigation.tsx';
import { confirm, inform } from '../common/requests/alerts.ts';
import { recordChange } from '../common/requests/changes.ts';
import { useAddress } from '../common/requests/downloads.ts';
import { newKey } from '../common/requests/keys.ts';
import { asFailure, showFailure, useMounted } from '../common/requests/loading.ts';
import { fetchData, Refused } from '../common/requests/requests.ts';
import { parse, tokenFor } from '../common/requests/session.ts';
import { ink } from '../common/theme/colors.ts';
import { Icon } from '../common/theme/icon.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { space } from '../common/theme/theme.ts';
import { openCheckout } from '../platform/checkout';
import type { CheckoutOutcome } from '../platform/checkout.ts';
import { copyText, openLink } from '../platform/phone.ts';
import { PaymentPicture } from './payment-picture.tsx';
import type { OptionProps, Start } from './payment-request.tsx';

const amountOf = ({ total_amount_paid }: PaymentRequest) => parseFloat(`${total_amount_paid}`);

/** Both return to where the payment began, which reloads and so finds what was paid. The back key asks first. */
function useLeaving(title: string, start: Start['navigate']) {
  const { backTo } = useNavigation();
  const leave = () => recordChange(async () => backTo(start));
  const askToLeave = async () => (await confirm(title, 'Are you sure?')) && leave();
  useBackKey(askToLeave);
  return { leave, askToLeave };
}

const send = <Body, Result extends ApiResponse>(token: string | null, endpoint: Endpoint<Body, Result>, body: Body) =>
  fetchData(endpoint, body, { role: 'user', token, key: newKey() });

const checkoutOptions = (payment: GatewayPayment, user: Partial<CheckoutPayer> = {}) => ({
  key: payment.key_id || gateway_key_id,
  ...(payment.order_id && { order_id: payment.order_id }),
  amount: paise(payment.total_amount),
  currency: 'INR',
  name: 'Orvella',
  description: 'Society maintenance payment',
  prefill: {
    email: user.email,
    contact: user.contact,
    name: fullName(user),
    flat_number: user.flat_number,
  },
  theme: { color: '#03a9f4' },
});

const report = (token: string | null, { txn_id: payment_id }: GatewayPayment, outcome: CheckoutOutcome) =>
  'code' in outcome
    ? send(token, RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL, {
        reason: outcome.description,
        razor_payment_id: `failed_${payment_id}`,
        payment_id,
      })
    : send(token, RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL, {
        razor_payment_id: outcome.razorpay_payment_id,
        payment_id,
      });

const beingChecked = ({ txn_id }: GatewayPayment) =>
  `We could not confirm your payment yet. It will be checked with the gateway, and whatever you paid will be credited. Please do not pay again.\n\nTransaction Id: ${txn_id}`;

export function UserRazorPayPayment({ navigation, route }: OptionProps) {
  const { data, navigate } = route.params;
  const amount = amountOf(data);
  const title = 'RazorPay Payment';
  const { leave, askToLeave } = useLeaving(title, navigate);
  const mounted = useMounted();
  const [practice, setPractice] = useState<{ path: string; end: (outcome: CheckoutOutcome) => void }>();
  /** Why no result screen follows. */
  const [notice, setNotice] = useState<string>();

  const pay = useEffectEvent(async () => {
    let payment: GatewayPayment | undefined;
    // A notification that is tapped at the gateway may enter another home.
    const token = tokenFor(RAZORPAY_BILL_PAYMENT_REQUEST_URL);
    try {
      const opened = await send(token, RAZORPAY_BILL_PAYMENT_REQUEST_URL, { ...data, amount });
      if (!mounted.current) return;
      payment = opened.payment;
      if (!payment) return setNotice('The payment could not be started. Nothing was charged.');
      const path = payment.practice_page;
      const outcome = await (path
        ? new Promise<CheckoutOutcome>(end => setPractice({ path, end }))
        : openCheckout(checkoutOptions(payment, opened.user)));
      setPractice(undefined);

      // The report is sent also when this screen was left in the meantime.
      const { payment: result } = await report(token, payment, outcome);
      await recordChange();
      if (result && same(result.status_id, gatewayStatus.success)) navigation.replace('BillSuccess', { data: result });
      else if (result && same(result.status_id, gatewayStatus.failed))
        navigation.replace('BillError', { data: result });
      else setNotice(beingChecked(payment));
    } catch (caught) {
      const failure = asFailure(caught);
      setNotice(payment ? beingChecked(payment) : failure.message);
      // "Please try again" would be the wrong advice about a report that was not delivered.
      if (!payment || failure instanceof Refused) await showFailure(title, failure);
    }
  });
  const hasBegun = useRef(false);
  useEffect(() => {
    if (!hasBegun.current) void pay();
    hasBegun.current = true;
  }, []);

  const gateway = practice ? (
    <WebPage
      uri={api_base_url + practice.path}
      title="Practice gateway"
      onMessage={message => practice.end(parse<CheckoutOutcome>(`${message}`) ?? { code: 0, description: '' })}
    />
  ) : (
    <Loading text="Loading" />
  );
  return (
    <Frame title={title} onBack={askToLeave}>
      {notice === undefined ? (
        gateway
      ) : (
        <Empty icon="alert-circle" text={notice}>
          <Button text="Close" onPress={leave} />
        </Empty>
      )}
    </Frame>
  );
}

type ResultProps = ScreenProps<{ data: GatewayPayment }>;

function Result({ route, hasFailed }: ResultProps & { hasFailed?: boolean }) {
  const { txn_id, reason, created_at, amount } = route.params.data;
  useBackKey(() => {});
  function openBills() {
    // The payment's screens close first: bills that were not open yet would lead back to them.
    inFront.backTo('BillPayment');
    inFront.exitTo('Bills');
  }
  return (
    <Page title={hasFailed ? 'Payment Failed' : 'Payment Success'} left={null} background="shaded">
      <Icon
        family="Feather"
        name={hasFailed ? 'x-circle' : 'check-circle'}
        style={[styles.mark, hasFailed && { color: ink.danger }]}
      />
      <Facts
        facts={[
          { label: 'Transaction Id', value: txn_id },
          hasFailed && { label: 'Reason', value: assign_empty(reason) || '-' },
          { label: 'Date', value: format_date(created_at) },
          { label: 'Amount', value: `Rs ${assign_empty(amount)}` },
        ]}
      />
      <Button text="My Bills" onPress={openBills} />
    </Page>
  );
}

export const UserBillSuccess = (props: ResultProps) => <Result {...props} />;
export const UserBillError = (props: ResultProps) => <Result {...props} hasFailed />;

function GatewayPage({ route, title, page }: OptionProps & { title: string; page: Download<'token' | 'amount'> }) {
  const { data, navigate } = route.params;
  const { leave, askToLeave } = useLeaving(title, navigate);
  const address = useAddress(page);
  return (
    <Frame title={title} onBack={askToLeave}>
      <WebPage uri={address({ amount: amountOf(data) })} title={title} onMessage={leave} />
    </Frame>
  );
}

export const UserICICIPayment = (props: OptionProps) => (
  <GatewayPage {...props} title="ICICI Payment" page={ICICI_PAYMENT_URL} />
);
export const UsereasebuzzPayment = (props: OptionProps) => (
  <GatewayPage {...props} title="EaseBuzz Payment" page={EASEBUZZ_PAYMENT_URL} />
);
export const UserpaytmPayment = (props: OptionProps) => (
  <GatewayPage {...props} title="Paytm Payment" page={PAYTM_PAYMENT_URL} />
);

export function UserMobiKwik({ route }: OptionProps) {
  const { payment_mode, unit } = route.params;
  const theme = useTheme();
  const consumer_id = assign_empty(unit?.consumer_id);
  const links = [
    ['MobiKwik', 'external-link', payment_mode.app_url],
    ['How does it Work?', 'video-camera', payment_mode.how_it_url],
    ['SuperCash Terms and Conditions', 'external-link', payment_mode.terms_url],
  ] as const;
  return (
    <Page title="MobiKwik">
      <View style={styles.rows}>
        <Row
          onPress={() => copyText(consumer_id).then(() => inform('', 'Copied!'))}
          right={<Icon name="copy" style={theme.field_icon} />}
        >
          <Text style={theme.caption}>Consumer ID</Text>
          <Text style={theme.cardTitle}>{consumer_id}</Text>
        </Row>
        {links.map(([text, icon, url]) => (
          <Row key={text} onPress={() => openLink(url ?? '')} left={<Icon name={icon} style={theme.field_icon} />}>
            <Text style={theme.cardTitle}>{text}</Text>
          </Row>
        ))}
      </View>
      <PaymentPicture name="mobikwik.jpg" />
    </Page>
  );
}

const styles = StyleSheet.create({
  mark: { alignSelf: 'center', marginVertical: space.large, fontSize: 56, color: palette.green },
  rows: { marginHorizontal: -space.large, marginTop: -space.large },
});
