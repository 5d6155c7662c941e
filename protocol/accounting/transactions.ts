import { download, post } from '../endpoint.ts';

export const TRANSACTION_LIST_URL = post('transactions/all', { roles: ['admin', 'user'] });
export const TRANSACTION_DETAILS_URL = post('transactions/details', { roles: ['admin', 'user'] });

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
