import { download, post } from '../endpoint.ts';

export const REPORTS_BALANCESHEET_URL = post('reports/balancesheet', { roles: ['admin', 'user'] });
export const DOWNLOAD_BALANCESHEET_URL = download(
  'download/reports/balancesheet',
  ['token', 'start_date', 'end_date', 'balancesheet_id'],
  { roles: ['admin', 'user'] },
);
export const REPORTS_PL_URL = post('reports/pl', { roles: ['admin', 'user'] });
export const DOWNLOAD_PL_URL = download('download/reports/pl', ['token', 'start_date', 'end_date', 'balancesheet_id'], {
  roles: ['admin', 'user'],
});

// The cash book and the bank book.
export const TRANSACTION_ASSETS_REPORTS_URL = post('transactions/assets/all', { roles: ['admin', 'user'] });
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
