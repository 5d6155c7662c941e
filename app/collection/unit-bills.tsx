import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  BILL_MAKE_PAID_ALL_URL,
  BILL_UNIT_HISTORY_LIST,
  BILL_UNIT_LIST,
  BILLS_PDF_DOWNLOAD_UNIT_URL,
} from '../../protocol/collection/collection.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { format_date } from '../../protocol/dates.ts';
import type { BillingContact, UnitInvoice } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, paise, same, twoDecimals } from '../../protocol/values.ts';
import { Tick } from '../common/blocks/check-box.tsx';
import { Menu } from '../common/blocks/details.tsx';
import { FootButton, Heading } from '../common/blocks/form.tsx';
import { ListScreen, Tag } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { Balances } from './balances.tsx';
import { useMakePaid } from './make-paid.tsx';
import { UnitOverview, useUnitActions, type UnitPage } from './unit-actions.tsx';

function useAmountColor() {
  const theme = useTheme();
  return ({ status_id }: UnitInvoice) =>
    same(status_id, invoiceStatus.unpaid) ? theme.debit_color : theme.credit_color;
}

function BillRow({ bill, checked, onPress }: { bill: UnitInvoice; checked?: boolean; onPress?: () => void }) {
  const colorOf = useAmountColor();
  // The committee's rows have "View" under the amount, so their date stands under the title.
  const layout =
    checked === undefined
      ? { date: bill.created_at }
      : { lines: [format_date(bill.created_at)], left: <Tick checked={checked} /> };
  return (
    <MoneyRow
      title={bill.bill_type_name}
      amount={bill.partial_amount}
      sign="Rs"
      color={colorOf(bill)}
      {...layout}
      {...{ checked, onPress }}
    >
      <View style={[s.row, checked !== undefined && styles.tag]}>
        {!!bill.balancesheet_name && <Tag text={bill.balancesheet_name} />}
      </View>
    </MoneyRow>
  );
}

const titleOf = (payer?: BillingContact) => (payer ? `Summary ${assign_empty(payer.show_number)}` : '');

/** `data` is the unit's entry of the grid. */
type Props = ScreenProps<{ data: { id?: number; wing_id: number | string }; selected_bills?: number[] | '' }>;

export function AdminBillUnit({ navigation, route }: Props) {
  const { data } = route.params;
  const unit_id = data.id!;
  const { isDenied } = useRights();
  const load = useLoad(BILL_UNIT_LIST, { id: unit_id });
  const unit = load.stale ? undefined : load.response;
  const bills = listOf(unit?.data);
  const payer = unit?.billing_details && { ...unit.billing_details, unit_id };

  const [flipped, setFlipped] = useState<Record<string, number>>({});
  const [type, setLastFlipped] = useState<number>();
  const billArr: Record<string, number> = { ...Object.fromEntries(bills.map(({ id }) => [`md${id}`, 1])), ...flipped };
  const ticked = bills.filter(({ id }) => billArr[`md${id}`]);
  const record = { ...data, ...payer, penalty_amount: unit?.total_penalty_amount, is_due: unit?.is_due };
  const makePaid = useMakePaid(BILL_MAKE_PAID_ALL_URL, {
    response: unit,
    payer,
    accounts: unit?.balancesheets,
    bills: ticked,
    amountLabel: 'Receipt amount',
    fields: { ...record, unit_id, total_amount: unit?.total_amount, billArr, type },
    done: () => navigation.backTo('BillCollection'),
  });
  const payAll = () => {
    if (same(unit?.is_multiple_bc, 1))
      return inform(
        'Multiple BalanceSheet',
        'As Bills belongs to multiple balancesheets so please make bill paid individully.',
      );
    return ticked.length ? makePaid.open() : inform('Make Paid All', 'Please tick at least one bill.');
  };

  const page: UnitPage | undefined = unit &&
    payer && {
      route: 'BillUnit',
      payer,
      money: { ...unit, total_due: twoDecimals((paise(unit.total_due) - makePaid.excluded) / 100) },
      accounts: listOf(unit.balancesheets),
    };
  const download = useDownloadActions({ unit_id }).pdf(
    BILLS_PDF_DOWNLOAD_UNIT_URL,
    assign_empty(payer?.show_number),
    'Download',
  );
  const actions = [...Object.values(useUnitActions(page)), bills.length > 0 && download];
  return (
    <>
      <ListScreen
        title={titleOf(payer)}
        load={load}
        right={
          !isDenied([adminMay.receiveAdvance, adminMay.seeWallet, adminMay.seeDuesAndReceipts]) && (
            <Menu actions={actions} />
          )
        }
        top={
          page && (
            <>
              <PayerBand payer={page.payer} />
              <UnitOverview page={page} bill={bills.length ? { title: '', download: download.onPress } : undefined} />
              <View style={styles.heading}>{bills.length > 0 && <Heading text="Bills" />}</View>
            </>
          )
        }
        row={bill => {
          const key = `md${bill.id}`;
          const flip = () => {
            setFlipped({ ...flipped, [key]: billArr[key] ? 0 : 1 });
            setLastFlipped(bill.id);
          };
          const open = () =>
            navigation.navigate('InvoiceAllItem', { unit_info: data, bill_details: bill, view: 'bill_collection' });
          return (
            <View>
              <BillRow bill={bill} checked={!!billArr[key]} onPress={flip} />
              <Button text="View" onPress={open} style={styles.view} />
            </View>
          );
        }}
        footer={
          bills.length > 0 &&
          !isDenied(adminMay.receivePayment) && (
            <FootButton text="Make Paid All" busy={makePaid.busy || load.outdated} onPress={payAll} />
          )
        }
      />
      {makePaid.dialog}
    </>
  );
}

export function UserBillUnit({ route }: Props) {
  const load = useLoad(BILL_UNIT_LIST, { id: route.params.data.id! });
  const unit = load.response;
  return (
    <ListScreen
      title={titleOf(unit?.billing_details)}
      load={load}
      top={
        unit && (
          <>
            <PayerBand payer={unit.billing_details ?? {}} />
            <Balances of={unit} />
          </>
        )
      }
      row={bill => <BillRow bill={bill} />}
    />
  );
}

const tabs = { Unpaid: 'unpaid', Paid: 'paid' } as const;

/** A member's record names its unit in `flat_number`. */
type HistoryParams = { data: { unit_id: number; show_number?: string; flat_number?: string } };

export function AdminBillUnitHistory({ route }: ScreenProps<HistoryParams>) {
  const { unit_id, flat_number, show_number = flat_number } = route.params.data;
  const colorOf = useAmountColor();
  const [tab, setTab] = useState<keyof typeof tabs>('Unpaid');
  const load = useLoad(BILL_UNIT_HISTORY_LIST, { type: 'history', id: unit_id });
  const history = load.response;
  return (
    <ListScreen
      title={assign_empty(show_number)}
      load={load}
      above={
        history && (
          <>
            <Balances of={history} sign="Rs" />
            <Tabs names={['Unpaid', 'Paid']} chosen={tab} onChoose={setTab} />
          </>
        )
      }
      rows={listOf(history?.[tabs[tab]])}
      message={history?.[`${tabs[tab]}_message`]}
      row={bill => (
        <MoneyRow title={bill.bill_type_name} amount={bill.total_amount} color={colorOf(bill)} date={bill.created_at} />
      )}
    />
  );
}

const styles = StyleSheet.create({
  heading: { paddingHorizontal: space.large },
  // Keeps the row high enough for the amount and the button.
  tag: { minHeight: 30 },
  view: { position: 'absolute', right: space.large, bottom: space.medium, height: 44, paddingHorizontal: space.medium },
});
