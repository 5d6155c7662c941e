import { useEffect, useEffectEvent, type ReactNode } from 'react';
import { BILL_DETAILS_URL, invoiceStatus, type SingleLineInvoice } from '../../protocol/collection/invoices.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { BillingContact, GeneratedBill } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { Facts } from '../common/blocks/details.tsx';
import { Amount } from '../common/blocks/money.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Frame, Scroll, Waiting } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad, type Load } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { MeterPhoto, unitsConsumed } from './invoice-card.tsx';

/** The views of an invoice with a single charge. Only the server and `BillsOverdue` lead here. */

type Bill = Partial<GeneratedBill & BillingContact> & { id: number };
type ViewProps = ScreenProps<{ obj?: Partial<SingleLineInvoice>; data?: Bill }>;

function InvoiceFrame({
  navigation,
  route,
  payer,
  children,
}: ViewProps & { payer: Partial<SingleLineInvoice>; children: ReactNode }) {
  const { obj, data } = route.params;
  const { isDenied } = useRights();
  const edit = () => navigation.navigate('GenerateVariableBill', { obj, data });
  return (
    <Frame
      title="Invoice"
      background="shaded"
      right={
        check_not_empty(obj?.id) &&
        !isDenied(adminMay.editBill) && <IconButton icon="edit" label="Edit" onPress={edit} />
      }
    >
      {obj && (
        <PayerBand
          payer={check_not_empty(payer.member_name) ? { ...payer, image: '' } : { show_number: payer.show_number }}
        />
      )}
      <Scroll>{children}</Scroll>
    </Frame>
  );
}

const descriptionOf = ({ desc, member_notes }: Partial<SingleLineInvoice>, between: string) =>
  [desc, member_notes].filter(check_not_empty).join(between);

export function AdminInvoice(props: ViewProps) {
  const { obj = {}, data } = props.route.params;
  const { billing_name, country_code_billing, billing_mobile, billing_email } = data ?? {};
  // A bill has no payer of its own; the invoice then keeps the one it came with.
  const payer = check_not_empty(billing_name)
    ? { ...obj, member_name: billing_name, billing_name, country_code_billing, billing_mobile, billing_email }
    : obj;
  return (
    <InvoiceFrame {...props} payer={payer}>
      <Facts
        heading="Bill Item"
        facts={[
          { label: 'Item Name', value: obj.name },
          { label: 'Description', value: descriptionOf(obj, '\n') },
          { label: 'Total Amount:', value: <Amount value={obj.total_amount} /> },
        ]}
      />
    </InvoiceFrame>
  );
}

export function AdminInvoiceVariable(props: ViewProps) {
  const { obj = {} } = props.route.params;
  return (
    <InvoiceFrame {...props} payer={obj}>
      <Facts
        facts={[
          { label: 'Name:', value: obj.name },
          { label: 'Desc:', value: descriptionOf(obj, '  ') },
          { label: 'Previous Reading:', value: obj.previous_reading },
          { label: 'Current Reading:', value: obj.unit },
          { label: 'Unit Price:', value: obj.unit_price },
          { label: 'Units Consumed:', value: unitsConsumed(obj) },
          { label: 'Total Amount:', value: obj.total_amount },
          check_not_empty(obj.image) && { value: <MeterPhoto image={obj.image} /> },
        ]}
      />
    </InvoiceFrame>
  );
}

type GatewayProps = ScreenProps<{ floor_info: { id?: number }; data: Bill }>;

/** Waits for a load, and hands its first response on. */
function HandOn<Result extends object>({ load, to }: { load: Load<Result>; to: (response: Result) => void }) {
  const { response } = load;
  const handOn = useEffectEvent(to);
  useEffect(() => {
    if (response) handOn(response);
  }, [response]);
  return (
    <Frame title="Bill Types" load={load}>
      <Waiting load={load} />
    </Frame>
  );
}

/** Loads a unit's invoice and gives way to the screen that fits it. */
export function AdminInvoiceGateway(props: GatewayProps) {
  const { navigation, route } = props;
  const { floor_info, data } = route.params;
  const load = useLoad(BILL_DETAILS_URL, { generate_bill_id: data?.id, unit_id: floor_info?.id });
  const obj = Array.isArray(load.response?.data) ? undefined : load.response?.data;
  if (same(obj?.status_id, invoiceStatus.paymentWaiting)) return <WaitingPaymentGateway {...props} />;
  function open() {
    if (!obj || same(obj.status_id, invoiceStatus.readingAdded))
      return navigation.replace('GenerateVariableBill', { obj: obj ?? {}, data });
    const isFixed = same(obj.type, priceType.fixed) || same(obj.type, priceType.byArea);
    navigation.replace(isFixed ? 'Invoice' : 'InvoiceVariable', { obj, data });
  }
  return <HandOn load={load} to={open} />;
}

/** An invoice is not the payment that waits on it. Unless the unit has exactly one, the invoice's page lists them. */
function WaitingPaymentGateway({ navigation, route }: GatewayProps) {
  const { floor_info, data } = route.params;
  const load = useLoad(BILL_DETAILS_URL, { generate_bill_id: data.id, unit_id: floor_info.id, view: 'individual' });
  return (
    <HandOn
      load={load}
      to={({ uncleared_balance, accounts, reject_reason }) => {
        const payments = listOf(uncleared_balance);
        if (payments.length !== 1)
          return navigation.replace('InvoiceAllItem', {
            unit_info: floor_info,
            bill_details: data,
            view: 'individual',
          });
        const lists = { accounts: listOf(accounts), reject_reason: listOf(reject_reason) };
        navigation.replace('BillPayment', { obj: payments[0], ...lists, navigate_name: 'BillsOverdue' });
      }}
    />
  );
}
