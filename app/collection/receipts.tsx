import { useState } from 'react';
import {
  PAYMENT_RECEIPT,
  PAYMENT_RECEIPT_UNIT_URL,
  RECEIPT_DOWNLOAD_EXCEL_URL,
  RECEIPT_DOWNLOAD_PDF_URL,
  RECEIPT_DOWNLOAD_PRINT_PDF_URL,
  type ListedReceipt,
  type ReceiptFilter,
  type ReceiptList,
} from '../../protocol/collection/receipts.ts';
import { monthSoFar } from '../../protocol/dates.ts';
import { paymentMode } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty, same } from '../../protocol/values.ts';
import { MultiPicker, Picker, type Choice } from '../common/blocks/choices.tsx';
import { Menu } from '../common/blocks/details.tsx';
import { FilterButton, FilterPanel, PeriodSummary, useFilter } from '../common/blocks/filter.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import { ReceiptTotalsCarousel } from '../common/blocks/totals.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad, usePages } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { PayerBand } from '../common/society/payer-band.tsx';
import { useTheme } from '../common/theme/role.tsx';
import type { UnitRecord } from './wallet.tsx';

export const withAll = (choices?: readonly Choice[]): Choice[] => [{ id: '0', name: 'All' }, ...listOf(choices)];

export const nameIn = (choices: readonly Choice[], id?: Choice['id']) =>
  choices.find(choice => same(choice.id, id))?.name ?? 'All';

const ReceiptRow = ({ receipt, onPress }: { receipt: ListedReceipt; onPress: () => void }) => {
  const isCheque = same(receipt.payment_method, paymentMode.cheque);
  return (
    <MoneyRow
      title={receipt.receipt_number}
      lines={[
        `${receipt.voucher_text}: ${receipt.show_number}`,
        `Ledger Name: ${assign_empty(receipt.payment_mode)}`,
        `Payment Mode: ${assign_empty(receipt.payment_method_name)}`,
        isCheque && `Bank Name: ${assign_empty(receipt.bank_name)}`,
        isCheque && `Cheque No: ${assign_empty(receipt.cheque_number)}`,
      ]}
      amount={receipt.amount}
      color={receipt.color}
      date={receipt.payment_date}
      onPress={onPress}
    />
  );
};

/** `data` is the filter of the transactions list that opened it. */
type SummaryProps = ScreenProps<{
  data?: Partial<ReceiptFilter>;
  balancesheet?: { id: number };
  category_id?: number | string;
}>;

/** The summary's filter. The title becomes the name of the ledger account that is chosen in it. */
function useSummaryFilter({ data, balancesheet }: SummaryProps['route']['params'], defaults?: Partial<ReceiptFilter>) {
  const book = balancesheet && { balancesheet_id: balancesheet.id };
  const filter = useFilter<ReceiptFilter>({
    ...monthSoFar(today()),
    ledger_account_id: '0',
    ...defaults,
    ...data,
    ...book,
  });
  const [hasChosen, setChosen] = useState(false);
  const parts = ({ ledger_accounts, receipt_st }: Partial<ReceiptList> = {}) => {
    const ledgers = withAll(ledger_accounts);
    const { value, onChange } = filter.of('ledger_account_id');
    const choose = (id: Choice['id']) => {
      setChosen(true);
      onChange(id);
    };
    return {
      title: hasChosen ? nameIn(ledgers, value) : 'Receipt Summary',
      picker: <Picker label="Select Ledger" options={ledgers} value={value} onChange={choose} />,
      top: (
        <>
          <PeriodSummary filter={filter} ledger={nameIn(ledgers, value)} />
          <ReceiptTotalsCarousel boxes={receipt_st} />
        </>
      ),
    };
  };
  return { filter, parts };
}

export function AdminBillSummary({ navigation, route }: SummaryProps) {
  const { filter, parts } = useSummaryFilter(route.params, { unitArr: [] });
  const load = filter.applyOnReload(usePages(PAYMENT_RECEIPT, { ...filter.applied, all_info: true }, 'page_index'));
  const first: ReceiptList | undefined = load.response;
  const { title, picker, top } = parts(first);
  const { start_date, end_date, ledger_account_id, payment_method_id = '0', unitArr = [] } = filter.values;
  const download = useDownloadActions({
    start_date,
    end_date,
    ledger_account_id,
    unit_arr: JSON.stringify(unitArr),
    ...noInvoice,
  });
  const downloads = [
    download.excel(RECEIPT_DOWNLOAD_EXCEL_URL),
    download.pdf(RECEIPT_DOWNLOAD_PDF_URL, 'Member-Receipt-All'),
    download.pdf(RECEIPT_DOWNLOAD_PRINT_PDF_URL, 'Member-Receipt-Print', 'Print'),
  ];
  const mayDownload = !useRights().isDenied(adminMay.downloadReports);
  return (
    <ListScreen
      {...{ title, load, top }}
      right={
        <>
          <FilterButton filter={filter} />
          {mayDownload && <Menu actions={downloads} />}
        </>
      }
      above={
        <FilterPanel filter={filter} onGo={load.reload}>
          {picker}
          <Picker
            label="Payment Method"
            options={withAll(first?.payment_mode)}
            {...filter.of('payment_method_id')}
            value={payment_method_id}
          />
          <MultiPicker<Choice['id']>
            label="Members"
            placeholder="Select Members"
            search="Search Members"
            options={listOf(first?.units)}
            {...filter.of('unitArr')}
            value={unitArr}
          />
        </FilterPanel>
      }
      row={data => <ReceiptRow receipt={data} onPress={() => navigation.navigate('BillSummeryView', { data })} />}
    />
  );
}

/** The keys with which the same address prints one invoice's receipts. */
const noInvoice = { bill_id: undefined, generated_bill_id: undefined, status_id: undefined };

export function ResidentReceiptSummary({ route }: SummaryProps) {
  const theme = useTheme();
  const isOfBill = route.name === 'TransactionsBillReceipt';
  const { filter, parts } = useSummaryFilter(route.params);
  const load = filter.applyOnReload(useLoad(PAYMENT_RECEIPT, filter.applied));
  const { title, picker, top } = parts(load.response);
  return (
    <ListScreen
      {...{ title, load, top }}
      right={!isOfBill && <FilterButton filter={filter} />}
      above={
        <FilterPanel filter={filter} onGo={load.reload}>
          {picker}
        </FilterPanel>
      }
      row={receipt => (
        <MoneyRow
          title={receipt.receipt_number}
          lines={[
            `${isOfBill ? 'Received From' : receipt.voucher_text}: ${receipt.show_number}`,
            `Payment Mode: ${assign_empty(receipt.payment_mode)}`,
          ]}
          amount={receipt.amount}
          color={isOfBill ? theme.credit_color : receipt.color}
          date={receipt.payment_date}
        />
      )}
    />
  );
}

export function AdminUserReceiptList({ navigation, route }: ScreenProps<{ data: UnitRecord }>) {
  const unit = route.params.data;
  const unitArr = [unit.unit_id];
  const filter = useFilter({ start_date: '', end_date: '' });
  const load = filter.applyOnReload(
    useLoad(PAYMENT_RECEIPT_UNIT_URL, { ...unit, ...filter.applied, unitArr, type: 'unit' }),
  );
  const download = useDownloadActions({
    ...filter.values,
    unit_arr: JSON.stringify(unitArr),
    ledger_account_id: undefined,
    ...noInvoice,
  });
  return (
    <ListScreen
      title="Receipts"
      load={load}
      right={
        <>
          <FilterButton filter={filter} />
          <Menu actions={[download.pdf(RECEIPT_DOWNLOAD_PRINT_PDF_URL, `${unit.show_number}-Receipt-Print`)]} />
        </>
      }
      above={
        <>
          <PayerBand payer={unit} />
          <FilterPanel filter={filter} onGo={load.reload} />
        </>
      }
      top={<ReceiptTotalsCarousel boxes={load.response?.receipt_st} />}
      row={data => (
        <ReceiptRow
          receipt={data}
          onPress={() => navigation.navigate('BillSummeryView', { data, navigate: 'UserReceiptList' })}
        />
      )}
    />
  );
}
