import type { Period } from '../dates.ts';
import { download, post, type ApiResponse } from '../endpoint.ts';
import type { BalanceBox, TransactionEntry, TransactionFilter, TransactionList } from './transactions.ts';

export type ReportGroup = { id: number; name: string; accounts: { name: string; current_amount: string | number }[] };
export type ReportTotal = { name: string; amount: string | number };

/** Two sides, each closed by its totals. The income and expenditure report has income first, under `liablities`. */
export type AccountsReport = ApiResponse & {
  liablities: ReportGroup[];
  extra_lib: ReportTotal[];
  assets: ReportGroup[];
  extra_assets: ReportTotal[];
  balanceArr?: BalanceBox[];
};

export type ReportRequest = Period & { balancesheet_id: number };

export const REPORTS_BALANCESHEET_URL = post<ReportRequest, AccountsReport>('reports/balancesheet', {
  roles: ['admin', 'user'],
});
export const DOWNLOAD_BALANCESHEET_URL = download(
  'download/reports/balancesheet',
  ['token', 'start_date', 'end_date', 'balancesheet_id'],
  { roles: ['admin', 'user'] },
);
export const REPORTS_PL_URL = post<ReportRequest, AccountsReport>('reports/pl', { roles: ['admin', 'user'] });
export const DOWNLOAD_PL_URL = download('download/reports/pl', ['token', 'start_date', 'end_date', 'balancesheet_id'], {
  roles: ['admin', 'user'],
});

/** In the cash and bank books each receipt is a row of its own, sent as a bill collection. */
export type ReceiptEntry = Pick<TransactionEntry, 'id' | 'voucher_type_id' | 'amount' | 'color'> & {
  receipt_number: string;
  voucher_text: string;
  show_number: string;
  /** The name of the account that received it. */
  payment_mode: string;
  /** A `paymentMode`. */
  payment_method: number;
  payment_method_name: string;
  payment_date: string;
  bank_name: string;
  cheque_number: string;
};

// The cash book and the bank book.
export const TRANSACTION_ASSETS_REPORTS_URL = post<
  Omit<TransactionFilter, 'amount_from' | 'amount_to'>,
  TransactionList<TransactionEntry | ReceiptEntry>
>('transactions/assets/all', { roles: ['admin', 'user'] });
const book = ['token', 'start_date', 'end_date', 'ledger_account_id', 'balancesheet_id'] as const;
export const TRANSACTION_CASH_EXCEL_DOWNLOAD_URL = download('download/reports/cash/excel', book, {
  roles: ['admin', 'user'],
});
export const TRANSACTION_CASH_PDF_DOWNLOAD_URL = download('download/reports/cash/pdf', book, {
  roles: ['admin', 'user'],
});
export const TRANSACTION_BANK_EXCEL_DOWNLOAD_URL = download('download/reports/bank/excel', book, {
  roles: ['admin', 'user'],
});
export const TRANSACTION_BANK_PDF_DOWNLOAD_URL = download('download/reports/bank/pdf', book, {
  roles: ['admin', 'user'],
});
