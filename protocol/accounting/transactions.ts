import type { Period } from '../dates.ts';
import { download, post, type DataResponse, type ListResponse } from '../endpoint.ts';
import type { LedgerAccount, LedgerGroup } from './ledgers.ts';
import type { AccountingVoucher } from './vouchers.ts';

/** The ledger account "0" stands for all, and an amount of 0 or "" for no bound. */
export type TransactionFilter = Period & {
  ledger_account_id: number | string;
  amount_from?: number | string;
  amount_to?: number | string;
  category_id: number;
  balancesheet_id: number;
};

/** A voucher, or with a negative id a sum of receipts or of what was collected on a bill. */
export type TransactionEntry = {
  id: number;
  voucher_type_id: number;
  vname: string;
  show_invoice_id: string;
  /** Contrary to bookkeeping, the account that the amount leaves and the one that it reaches. */
  debit_name: string;
  credit_name: string;
  amount: string;
  received_amount?: string;
  color: string;
  transaction_date: string;
  notes: string;
};

export type BalanceBox = { name: string; bg_color: string; opening_balance: string; closing_balance: string };

export type TransactionList<Row = TransactionEntry> = ListResponse<Row> & {
  ledger_accounts: Pick<LedgerAccount, 'id' | 'name' | 'category_id'>[];
  category: LedgerGroup[];
  balance_arr: BalanceBox[];
  total_income: number;
  total_expenses: string;
  credit_bg_color: string;
  debit_bg_color: string;
};

export const TRANSACTION_LIST_URL = post<TransactionFilter, TransactionList>('transactions/all', {
  roles: ['admin', 'user'],
});
export const TRANSACTION_DETAILS_URL = post<{ id: number; balancesheet_id: number }, DataResponse<AccountingVoucher>>(
  'transactions/details',
  { roles: ['admin', 'user'] },
);

const filter = [
  'token',
  'start_date',
  'end_date',
  'ledger_account_id',
  'balancesheet_id',
  'amount_from',
  'amount_to',
] as const;
export const TRANSACTION_EXCEL_DOWNLOAD_URL = download('transactions/download/excel', filter);
export const TRANSACTION_PDF_DOWNLOAD_URL = download('transactions/download/pdf', filter);
export const TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL = download('transactions/download/voucher/all/pdf', filter);
