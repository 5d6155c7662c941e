import { useState } from 'react';
import type { AccountingBook } from '../../protocol/accounting/books.ts';
import {
  TRANSACTION_ASSETS_REPORTS_URL,
  TRANSACTION_BANK_EXCEL_DOWNLOAD_URL,
  TRANSACTION_BANK_PDF_DOWNLOAD_URL,
  TRANSACTION_CASH_EXCEL_DOWNLOAD_URL,
  TRANSACTION_CASH_PDF_DOWNLOAD_URL,
  type ReceiptEntry,
} from '../../protocol/accounting/reports.ts';
import type { TransactionEntry } from '../../protocol/accounting/transactions.ts';
import { monthSoFar } from '../../protocol/dates.ts';
import { ledgerGroup, paymentMode, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { same } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { Menu } from '../common/blocks/details.tsx';
import { FilterButton, FilterPanel, useFilter } from '../common/blocks/filter.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { MoneyRow } from '../common/blocks/money.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { useRole } from '../common/theme/role.tsx';
import { TransactionSummary, VoucherRow } from './transaction-parts.tsx';

const kinds = {
  AccoutingReportCash: {
    title: 'Cash Book',
    category_id: ledgerGroup.cash,
    excel: TRANSACTION_CASH_EXCEL_DOWNLOAD_URL,
    pdf: TRANSACTION_CASH_PDF_DOWNLOAD_URL,
    fileName: 'Cash-Transactions',
  },
  AccoutingReportBank: {
    title: 'Bank Book',
    category_id: ledgerGroup.bank,
    excel: TRANSACTION_BANK_EXCEL_DOWNLOAD_URL,
    pdf: TRANSACTION_BANK_PDF_DOWNLOAD_URL,
    fileName: 'Bank_Transactions',
  },
};

const isReceipt = (row: TransactionEntry | ReceiptEntry): row is ReceiptEntry =>
  same(row.voucher_type_id, voucherKind.billCollection);

/** The cash book or the bank book. */
export function CashBook({ navigation: { navigate }, route }: ScreenProps<{ balancesheet: AccountingBook }>) {
  const { title, category_id, excel, pdf, fileName } = kinds[route.name as keyof typeof kinds];
  const { balancesheet } = route.params;
  const isAdmin = useRole() === 'admin';
  const { isDenied } = useRights();
  const mayDownload = isAdmin && !isDenied(adminMay.downloadReports);
  const filter = useFilter({ ...monthSoFar(today()), ledger_account_id: '0' as string | number });
  const [hasPicked, setPicked] = useState(false);
  const balancesheet_id = balancesheet.id;
  const load = filter.applyOnReload(
    useLoad(TRANSACTION_ASSETS_REPORTS_URL, { ...filter.applied, category_id, balancesheet_id }),
  );
  const downloads = useDownloadActions({ ...filter.values, balancesheet_id });
  const { response } = load;
  const accounts = listOf(response?.ledger_accounts);
  const account = accounts.find(({ id }) => same(id, filter.values.ledger_account_id));
  return (
    <ListScreen
      title={account?.name ?? (hasPicked ? 'All' : title)}
      load={load}
      right={
        <>
          {/* After a failure there is no summary to open the filter with. */}
          {(!isAdmin || mayDownload || !!load.failure) && <FilterButton filter={filter} />}
          {mayDownload && <Menu actions={[downloads.excel(excel), downloads.pdf(pdf, fileName)]} />}
        </>
      }
      above={
        <FilterPanel filter={filter} onGo={load.reload}>
          <Picker<string | number>
            label="Select Ledger"
            options={[{ id: '0', name: 'All' }, ...accounts]}
            value={filter.values.ledger_account_id}
            onChange={ledger_account_id => {
              filter.set({ ledger_account_id });
              setPicked(true);
            }}
          />
        </FilterPanel>
      }
      top={<TransactionSummary filter={filter} ledger={account?.name} figures={response} />}
      row={data =>
        isReceipt(data) ? (
          <ReceiptRow
            receipt={data}
            namesMethod={isAdmin && category_id === ledgerGroup.bank}
            onPress={isAdmin ? () => navigate('BillSummeryView', { data, is_action: 0 }) : undefined}
          />
        ) : (
          <VoucherRow entry={data} onPress={() => navigate('TransactionsView', { data, balancesheet, is_action: 0 })} />
        )
      }
    />
  );
}

type ReceiptRowProps = { receipt: ReceiptEntry; namesMethod: boolean; onPress?: () => void };

function ReceiptRow({ receipt, namesMethod, onPress }: ReceiptRowProps) {
  const { voucher_text = '', show_number = '', payment_mode = '', payment_method_name = '' } = receipt;
  const cheque = same(receipt.payment_method, paymentMode.cheque)
    ? [`Bank Name: ${receipt.bank_name ?? ''}`, `Cheque No: ${receipt.cheque_number ?? ''}`]
    : [];
  const how = namesMethod
    ? [`Ledger Name: ${payment_mode}`, `Payment Mode: ${payment_method_name}`, ...cheque]
    : [`Payment Mode: ${payment_mode}`];
  return (
    <MoneyRow
      title={receipt.receipt_number ?? ''}
      lines={[`${voucher_text}: ${show_number}`, ...how]}
      amount={receipt.amount}
      color={receipt.color}
      date={receipt.payment_date}
      onPress={onPress}
    />
  );
}
