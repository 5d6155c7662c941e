import { download, post } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

export const PAYMENT_RECEIPT = post('bills/payment/receipt', { roles: ['admin', 'user'] });
export const PAYMENT_RECEIPT_UNIT_URL = post('bills/payment/receipt/unit');
export const BILL_PAYMENT_RECEIPT = post({ admin: 'bills/invoice/payment/receipt', user: 'bill/payment/receipt' });
export const WALLET_BILL_RECEIPT_URL = post('wallet/bill/all', { roles: ['admin', 'user'] });
export const RECEIPT_VIEW_SUMMERY_URL = post('bills/payment/receipt/view');

export const RECEIPT_UNIT_PDF_URL = download('download/unit/payment/receipt', ['user_transaction_id', 'token']);
export const RECEIPT_DOWNLOAD_PDF_URL = download('download/payment/receipt/pdf', [
  'token',
  'start_date',
  'end_date',
  'ledger_account_id',
  'unit_arr',
]);
export const RECEIPT_DOWNLOAD_EXCEL_URL = download('download/payment/receipt/excel', [
  'token',
  'start_date',
  'end_date',
  'ledger_account_id',
  'unit_arr',
]);
export const RECEIPT_DOWNLOAD_PRINT_PDF_URL = download(
  'bills/paid/summary/download/all/prints',
  ['bill_id', 'token', 'start_date', 'end_date', 'ledger_account_id', 'unit_arr', 'generated_bill_id', 'status_id'],
  { roles: ['admin', 'user'] },
);
export const RECEIEPT_PICTURE_URL = `${api_base_url}/uploads/receipt/`;
