import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { BILL_MAKE_PAID_URL } from '../../protocol/collection/collection.ts';
import {
  BILL_DETAILS_URL,
  BILL_PDF_DOWNLOAD_UNIT_URL,
  BILL_USER_DELETE_URL,
  invoiceStatus,
  type InvoiceView,
} from '../../protocol/collection/invoices.ts';
import { format_date } from '../../protocol/dates.ts';
import type { UnitInvoice } from '../../protocol/money/records.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, check_not_empty, same, toNumber } from '../../protocol/values.ts';
import { deleteEntry, editEntry, Menu } from '../common/blocks/details.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { FootButton } from '../common/blocks/form.tsx';
import { Button, Paused } from '../common/blocks/press.tsx';
import { Empty, Frame, usePullToRefresh, Waiting } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { ink } from '../common/theme/colors.ts';
import { s } from '../common/theme/theme.ts';
import { InvoiceCards, itemsIn } from './invoice-card.tsx';
import { useInvoiceDownloads } from './invoice-downloads.tsx';
import { useMakePaid } from './make-paid.tsx';
import { UnitOverview, useUnitActions, type UnitPage } from './unit-actions.tsx';

function shareText(bill: UnitInvoice, society: string) {
  const isPaid = same(bill.status_id, invoiceStatus.paid);
  const payer = check_not_empty(bill.member_name) ? `${bill.show_number} ${bill.billing_name}` : bill.show_number;
  return [
    `Building Name : ${society}\nBilling Name : ${payer}\nBill Name : ${bill.name}`,
    `Amount :${isPaid ? bill.total_amount : bill.partial_amount}`,
    `Status : ${isPaid ? 'Paid' : 'Unpaid'}`,
    isPaid ? `Payment Date : ${format_date(bill.payment_date)}` : `Due Date : ${format_date(bill.due_date)}`,
    ...(!isPaid && toNumber(bill.penalty_amount) > 0 ? [`Penalty after Due Date : Rs ${bill.penalty_amount}`] : []),
  ].join('\r\n');
}

/** An unpaid bill is downloaded at once; any other asks whether the bill or its receipt is meant. */
function useDownloadChooser(bill?: UnitInvoice) {
  const [isChoosing, setChoosing] = useState(false);
  const { saveBill, saveReceipt } = useInvoiceDownloads(BILL_PDF_DOWNLOAD_UNIT_URL, bill);
  return {
    start: () => (same(bill?.status_id, invoiceStatus.unpaid) ? saveBill() : setChoosing(true)),
    chooser: isChoosing && (
      <Dialog title="Download" onClose={() => setChoosing(false)}>
        <View style={[s.row, s.gapWide]}>
          <Button text="Bill" onPress={saveBill} style={s.fill} />
          <Button text="Receipt" color="#FAAE5A" onPress={saveReceipt} style={s.fill} textStyle={styles.onOrange} />
        </View>
      </Dialog>
    ),
  };
}

type Params = {
  unit_info: { id?: number };
  /** The bill; in the view "bill_collection", the unit's invoice. */
  bill_details: { id: number; balancesheet_id?: number; generate_bill_id?: number };
  view: InvoiceView;
};

export function AdminInvoiceAllItem({ navigation, route }: ScreenProps<Params>) {
  const { unit_info, bill_details, view } = route.params;
  const { isDenied } = useRights();
  const ids = {
    generate_bill_id: view === 'bill_collection' ? bill_details.generate_bill_id! : bill_details.id,
    unit_id: unit_info.id!,
  };
  const load = useLoad(BILL_DETAILS_URL, { ...ids, view });
  const details = load.stale ? undefined : load.response;
  const bill = same(details?.bill_created, 0) ? undefined : details?.bill;
  const items = itemsIn(details);
  const withoutBill = details ? 'No Bill' : '';
  const title = bill ? `Bill No.${bill.show_invoice_id}` : withoutBill;
  const payer = bill ?? (details?.billing_info && { ...details.billing_info, unit_id: ids.unit_id });
  const page: UnitPage | undefined = details &&
    payer && { route: 'InvoiceAllItem', payer, money: details, accounts: listOf(details.accounts) };

  const leave = () => navigation.backTo(view === 'bill_collection' ? 'BillUnit' : 'BillTypePaid');
  const remove = useAction(BILL_USER_DELETE_URL, { title, question: 'Are you sure to delete?', done: leave });
  const download = useDownloadChooser(bill);
  const makePaid = useMakePaid(BILL_MAKE_PAID_URL, {
    response: details,
    payer,
    accounts: details?.accounts,
    bills: bill ? [bill] : [],
    amountLabel: 'Receipt Amount',
    fields: {
      ...bill!,
      partial_amount: toNumber(bill?.partial_amount),
      penalty_amount: toNumber(bill?.penalty_amount),
      start_date: '',
      end_date: '',
    },
    done: leave,
  });

  const ofUnit = {
    unit_details: { ...details?.unit_details, id: ids.unit_id },
    balancesheet_id: details?.balancesheet_id ?? bill_details.balancesheet_id!,
  };
  const unitActions = useUnitActions(page);
  const { editBill, seeDuesAndReceipts, deleteBill, receiveAdvance, seeWallet } = adminMay;
  const menu = bill && !isDenied([editBill, seeDuesAndReceipts, deleteBill, receiveAdvance, seeWallet]) && (
    <Paused when={load.outdated}>
      <Menu
        actions={[
          !isDenied(editBill) &&
            editEntry(() => navigation.navigate('InvoiceAllItemEdit', { ...ofUnit, bills: bill, bill_item: items })),
          ...Object.values(unitActions),
          !isDenied(deleteBill) && deleteEntry(() => remove.run({ id: bill.id, ...ids })),
        ]}
      />
    </Paused>
  );
  const isPayable =
    items.length > 0 && same(bill?.status_id, invoiceStatus.unpaid) && !isDenied(adminMay.receivePayment);
  const footer = isPayable && (
    <FootButton text="Make Paid" busy={makePaid.busy || load.outdated} onPress={makePaid.open} />
  );
  const pulling = usePullToRefresh(load);

  return (
    <Frame background="shaded" right={menu} busy={remove.busy} {...{ title, load, footer }}>
      {!details ? (
        <Waiting load={load} />
      ) : (
        <ScrollView refreshControl={pulling}>
          <Paused when={load.outdated}>
            {page && <PayerBand payer={page.payer} />}
            {page && (
              <UnitOverview
                page={page}
                bill={
                  bill && {
                    title: bill.name,
                    message: shareText(bill, assign_empty(details.app_name)),
                    download: download.start,
                  }
                }
              />
            )}
            {bill ? (
              <View style={[s.pad, s.gapWide]}>
                <InvoiceCards
                  details={details}
                  onPayment={() => navigation.navigate('WalletBillReceipt', { data: bill })}
                  onReading={
                    isDenied(adminMay.enterReadings)
                      ? undefined
                      : obj => navigation.navigate('GenerateVariableBill', { obj, data: bill })
                  }
                />
              </View>
            ) : (
              <Empty text={details.message}>
                {details.unit_details && !isDenied(adminMay.generateBill) && (
                  <Button
                    text="Create New Bill"
                    onPress={() => navigation.navigate('GenerateBillUnitNew', { ...ofUnit, data: bill_details })}
                  />
                )}
              </Empty>
            )}
          </Paused>
        </ScrollView>
      )}
      {makePaid.dialog}
      {download.chooser}
    </Frame>
  );
}

const styles = StyleSheet.create({ onOrange: { color: ink.strong } });
