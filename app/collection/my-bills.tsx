import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { BILL_SAVE_URL } from '../../protocol/billing/meters.ts';
import { BILL_DETAILS_URL, BILL_DOWNLOAD, invoiceStatus } from '../../protocol/collection/invoices.ts';
import { BILLS_URL, type MyBills } from '../../protocol/collection/my-bills.ts';
import type { Upload } from '../../protocol/endpoint.ts';
import type { UnitInvoice, UnitInvoiceItem } from '../../protocol/money/records.ts';
import { assign_empty, same, toNumber } from '../../protocol/values.ts';
import { FootButton, FormPage, PictureField, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Frame, Scroll, Waiting } from '../common/blocks/screen.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { inform } from '../common/requests/alerts.ts';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { Balances } from './balances.tsx';
import { InvoiceCards, itemsIn, meterPhotoOf } from './invoice-card.tsx';
import { DownloadButtons, useInvoiceDownloads } from './invoice-downloads.tsx';

const readingNotes: Record<number, string> = {
  [invoiceStatus.readingNeeded]: 'Meter reading needed',
  [invoiceStatus.readingAdded]: 'The committee completes your reading',
};

/** A bill that waits for a reading owes nothing yet, so it is not called overdue. */
function dueText({ status_id, number_of_days }: UnitInvoice) {
  const days = toNumber(number_of_days);
  if (readingNotes[status_id]) return readingNotes[status_id];
  if (days < 0) return `Due in ${-days} days`;
  return days > 0 ? `Overdue by ${days} days` : 'Due Today';
}

function BillCard({ bill, onPress }: { bill: UnitInvoice; onPress: () => void }) {
  const theme = useTheme();
  const isPaid = same(bill.status_id, invoiceStatus.paid);
  return (
    <MoneyRow
      title={bill.name}
      lines={[!isPaid && dueText(bill)]}
      amount={isPaid ? bill.partial_paid_amount : bill.partial_amount}
      color={isPaid ? theme.credit_color : theme.debit_color}
      date={bill.created_at}
      onPress={onPress}
    />
  );
}

const tabs = ['Unpaid', 'Paid'] as const;

export function UserBills({ navigation }: ScreenProps) {
  const load = useLoad(BILLS_URL, { month: '0', year: '0' });
  useMarksRead(load);
  const [tab, setTab] = useState<(typeof tabs)[number]>('Unpaid');
  const bills = load.response;
  const shows = (button: keyof MyBills & `visible_${string}`) => !!bills && !same(bills[button], 0);
  const list = tab === 'Paid' ? 'paid' : 'unpaid';
  const summary = bills && (
    <>
      <Balances of={bills} sign="Rs" depositLabel={toNumber(bills.total_user_deposit) > 0 && 'Total Deposit'} />
      {(shows('visible_wallet') || shows('visible_statement')) && (
        <View style={[s.row, s.gap, styles.buttons]}>
          {shows('visible_wallet') && (
            <Button text="Wallet" style={s.fill} onPress={() => navigation.navigate('Wallet', {})} />
          )}
          {shows('visible_statement') && (
            <Button
              text="My Statement"
              style={s.fill}
              onPress={() => navigation.navigate('UserLedgerStatement', { data: {} })}
            />
          )}
        </View>
      )}
      <Tabs names={tabs} chosen={tab} onChoose={setTab} />
    </>
  );
  return (
    <ListScreen
      title="My Bills"
      load={load}
      top={summary}
      rows={listOf(bills?.[list])}
      message={bills?.[`${list}_message`]}
      row={bill => <BillCard bill={bill} onPress={() => navigation.navigate('InvoiceAllItem', { data: bill })} />}
      footer={
        tab === 'Unpaid' &&
        shows('visible_pay_now') && (
          <FootButton text="Pay Now" onPress={() => navigation.navigate('BillPayment', { navigate: 'Bills' })} />
        )
      }
    />
  );
}

export function UserInvoiceAllItem({
  navigation,
  route,
}: ScreenProps<{ data: Pick<UnitInvoice, 'generate_bill_id'> }>) {
  const load = useLoad(BILL_DETAILS_URL, { id: route.params.data.generate_bill_id });
  useMarksRead(load);
  const details = load.response;
  const bill = details?.bill;
  const downloads = useInvoiceDownloads(BILL_DOWNLOAD, bill);
  return (
    <Frame title={bill ? `Bill No.${bill.show_invoice_id}` : ''} background="shaded" load={load}>
      {bill && <PayerBand payer={bill} />}
      {details ? (
        <Scroll load={load}>
          {bill && itemsIn(details).length > 0 && (
            <>
              <InvoiceCards
                details={details}
                onReading={obj => navigation.navigate('BillManage', { obj, data: bill })}
                onPayment={() => navigation.navigate('UserBillReceipt', { data: bill })}
              />
              <DownloadButtons isPaid={same(bill.status_id, invoiceStatus.paid)} {...downloads} />
            </>
          )}
        </Scroll>
      ) : (
        <Waiting load={load} />
      )}
    </Frame>
  );
}

export function UserBillManage({ navigation, route }: ScreenProps<{ obj: UnitInvoiceItem; data: UnitInvoice }>) {
  const theme = useTheme();
  const { id, generate_bill_id, previous_reading, ...line } = route.params.obj;
  const form = useForm({ unit: assign_empty(line.unit), image: undefined as Upload | undefined });
  const save = useAction(BILL_SAVE_URL, { title: 'Bill', done: () => navigation.replace('Bills') });
  function send() {
    const { unit, image } = form.values;
    return image ? save.run({ unit, generate_bill_id, id, image }) : inform('Bill', 'Please choose image');
  }
  return (
    <FormPage title="Bill" busy={save.busy} onSave={send}>
      <Text style={theme.entry}>Previous Reading : {assign_empty(previous_reading)}</Text>
      <TextField label="Current Reading" kind="amount" {...form.of('unit')} />
      <PictureField
        title="Choose Image"
        cameraTitle="Bill"
        stored={meterPhotoOf(line.image)}
        busy={save.busy}
        {...form.of('image')}
      />
    </FormPage>
  );
}

const styles = StyleSheet.create({
  buttons: { paddingHorizontal: space.large, paddingBottom: space.medium },
});
