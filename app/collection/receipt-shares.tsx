import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  BILL_PAYMENT_RECEIPT,
  type ReceiptFilter,
  type ReceiptShare,
  type ReceiptShares,
} from '../../protocol/collection/receipts.ts';
import { WALLET_MEMBER_ADVANCED_URL } from '../../protocol/collection/wallet.ts';
import { format_date, type Period } from '../../protocol/dates.ts';
import { entryType } from '../../protocol/money/records.ts';
import { MonthOptions, YearOptions } from '../../protocol/options.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { Picker, PickerBox } from '../common/blocks/choices.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FilterButton, FilterPanel, PeriodSummary, useFilter } from '../common/blocks/filter.tsx';
import { useForm } from '../common/blocks/form.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { Amount, MoneyRow, useEntryColor, type Money } from '../common/blocks/money.tsx';
import { Totals } from '../common/blocks/totals.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useLoad, type Load } from '../common/requests/loading.ts';
import type { Received } from '../common/requests/responses.ts';
import { today } from '../common/requests/today.ts';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';
import { nameIn, withAll } from './receipts.tsx';

/** The receipts behind a summed row of a book's transactions: a bill's collection, or the member advances. */

const BILL_PAYMENT_RECEIPT_FORM: typeof BILL_PAYMENT_RECEIPT = { ...BILL_PAYMENT_RECEIPT, as: 'form' };
const MEMBER_ADVANCED_FORM: typeof WALLET_MEMBER_ADVANCED_URL = { ...WALLET_MEMBER_ADVANCED_URL, as: 'form' };

type Id = number | string;
type BookRow = { id: number; notes: string };
type FromBook = { balancesheet: { id: number }; category_id?: Id; month?: string; year?: string };

/** `data` is the filter of the transactions list, `selected_data` its tapped row. */
type CommitteeProps = ScreenProps<FromBook & { data: Period & { ledger_account_id?: Id }; selected_data: BookRow }>;

const billTitle = ({ show_number, bill_name }: ReceiptShare) => `${show_number} - ${bill_name}`;

function ShareRow({ share, of, withMode = true }: { share: ReceiptShare; of: 'bill' | 'advance'; withMode?: boolean }) {
  const { navigate } = useNavigation();
  const theme = useTheme();
  const colorOf = useEntryColor();
  const isOfBill = of === 'bill';
  return (
    <MoneyRow
      title={isOfBill ? billTitle(share) : share.name}
      lines={[
        `Received by: ${assign_empty(share.receiver_name)}`,
        withMode && `Payment Mode: ${assign_empty(share.payment_method_name)}`,
      ]}
      amount={share.total_amount}
      color={isOfBill ? colorOf(share) : theme.credit_color}
      date={share.payment_date}
      onPress={() => navigate(isOfBill ? 'BillPaymentReceiptView' : 'TransactionMemberAdvancedView', { data: share })}
    />
  );
}

const TotalAmount = ({ value }: { value: Money }) => <Totals sign="Rs" totals={[{ label: 'Total Amount:', value }]} />;

type FilteredProps = {
  title: string;
  filter: ReturnType<typeof useFilter<ReceiptFilter>>;
  load: Load<Received<ReceiptShares>>;
  row: (share: ReceiptShare) => ReactElement;
};

function FilteredShares({ filter, load, ...list }: FilteredProps) {
  const ledgers = withAll(load.response?.ledger_accounts);
  return (
    <ListScreen
      {...list}
      load={load}
      right={<FilterButton filter={filter} />}
      above={
        <FilterPanel filter={filter} onGo={load.reload}>
          <Picker label="Select Ledger" options={ledgers} {...filter.of('ledger_account_id')} />
        </FilterPanel>
      }
      top={
        <>
          <PeriodSummary filter={filter} ledger={nameIn(ledgers, filter.values.ledger_account_id)} />
          <TotalAmount value={load.response?.total_paid_amount} />
        </>
      }
    />
  );
}

export function AdminTransactionBillReceipt({ route }: CommitteeProps) {
  const { data, selected_data, balancesheet, category_id } = route.params;
  const filter = useFilter<ReceiptFilter>(
    { ...data, ledger_account_id: '0', balancesheet_id: balancesheet.id },
    { staysOpen: true },
  );
  const row = { income_ledger_account_id: data.ledger_account_id, transaction_id: selected_data.id, category_id };
  const load = filter.applyOnReload(useLoad(BILL_PAYMENT_RECEIPT, { ...filter.applied, ...row }));
  return (
    <FilteredShares
      title={selected_data.notes}
      {...{ filter, load }}
      row={share => <ShareRow share={share} of="bill" />}
    />
  );
}

export function AdminTransactionAdvancedList({ route }: CommitteeProps) {
  const { data, selected_data, balancesheet } = route.params;
  const filter = useFilter<ReceiptFilter>(
    { ...data, ledger_account_id: 0, balancesheet_id: balancesheet.id },
    { staysOpen: true },
  );
  const load = filter.applyOnReload(useLoad(WALLET_MEMBER_ADVANCED_URL, { ...filter.applied, category_id: 0 }));
  return (
    <FilteredShares
      title={selected_data.notes}
      {...{ filter, load }}
      row={share => <ShareRow share={share} of="advance" />}
    />
  );
}

/** The receipts behind one line of a statement. Only the server opens it. */
export function AdminBillPaymentReceipt({
  route,
}: ScreenProps<{ data: { id: number; name: string; amount: string } }>) {
  const line = route.params.data;
  const load = useLoad(BILL_PAYMENT_RECEIPT_FORM, { balance_history_id: line.id });
  return (
    <ListScreen
      title={line.name}
      load={load}
      top={<TotalAmount value={line.amount} />}
      row={share => <ShareRow share={share} of="bill" withMode={false} />}
    />
  );
}

export function UserTransactionAdvancedList({
  route,
}: ScreenProps<FromBook & { data: BookRow; ledger_account_id?: Id }>) {
  const { data, balancesheet, category_id, month, year, ledger_account_id = '0' } = route.params;
  const [thisYear, thisMonth] = today().split('-');
  const form = useForm({
    transaction_id: data.id,
    category_id,
    payment_year: year ?? thisYear,
    payment_month: month ?? thisMonth,
    balancesheet_id: balancesheet.id,
    ledger_account_id,
  });
  const load = useLoad(MEMBER_ADVANCED_FORM, form.values);
  return (
    <ListScreen
      title={data.notes}
      load={load}
      above={
        <View style={[s.gap, styles.pickers]}>
          <View style={[s.row, s.gap]}>
            <View style={s.fill}>
              <PickerBox label="Month" options={MonthOptions} {...form.of('payment_month')} />
            </View>
            <View style={s.fill}>
              <PickerBox label="Year" options={YearOptions(today())} {...form.of('payment_year')} />
            </View>
          </View>
          <PickerBox
            label="Ledger"
            options={withAll(load.response?.ledger_accounts)}
            {...form.of('ledger_account_id')}
          />
        </View>
      }
      top={<TotalAmount value={load.response?.total_paid_amount} />}
      row={share => <ShareRow share={share} of="advance" />}
    />
  );
}

export function ReceiptShareView({ route }: ScreenProps<{ data: ReceiptShare }>) {
  const share = route.params.data;
  const colorOf = useEntryColor();
  const isOfBill = route.name === 'BillPaymentReceiptView';
  const billKind = same(share?.type, entryType.debit) ? 'Expense' : 'Income';
  return (
    <DetailsPage title={isOfBill ? billKind : 'Advanced'}>
      {!!share?.id && (
        <Facts
          facts={[
            { label: 'Name', value: isOfBill ? billTitle(share) : share.name },
            { label: 'Payment Date', value: format_date(share.payment_date) },
            { label: 'Receiver Name', value: share.receiver_name },
            { label: 'Amount', value: <Amount value={share.total_amount} color={colorOf(share)} /> },
            { label: 'Payment Mode', value: share.payment_method_name },
            { label: 'Payment Notes', value: share.payment_notes },
          ]}
        />
      )}
    </DetailsPage>
  );
}

const styles = StyleSheet.create({ pickers: { paddingHorizontal: space.large, paddingTop: space.medium } });
