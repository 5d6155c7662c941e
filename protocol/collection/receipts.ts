import type { Period } from '../dates.ts';
import { download, post, type ApiResponse, type ListResponse } from '../endpoint.ts';
import type { PaymentReceipt } from '../money/records.ts';
import type { Named } from '../options.ts';
import { api_base_url } from '../settings.ts';

type Id = number | string;

/** What one account has received. */
type ReceiptTotal = { name: string; total_amount: string; bg_color: string };

/** "0" stands for all. The other keys of a transactions list's filter travel along. */
export type ReceiptFilter = Period & {
  ledger_account_id: Id;
  balancesheet_id?: Id;
  payment_method_id?: Id;
  unitArr?: Id[];
  /** A bill's row of the transactions. Each receipt then shows what it has paid on that bill. */
  transaction_id?: Id;
};

/** All that residents see of their neighbours' receipts. */
type PublicKey =
  'id' | 'receipt_number' | 'voucher_text' | 'show_number' | 'payment_mode' | 'amount' | 'color' | 'payment_date';
export type ListedReceipt = Pick<PaymentReceipt, PublicKey> & Partial<PaymentReceipt>;

/** The totals and the filter's choices come with the first page. */
export type ReceiptList = ListResponse<ListedReceipt> & {
  receipt_st?: ReceiptTotal[];
  ledger_accounts?: Named[];
  payment_mode?: Named[];
  units?: Named[];
};

/** What a receipt has paid on one invoice on one day. */
export type PaidBill = Named & { show_invoice_id: string; amount: string; payment_date: string };

/** One receipt's share of a summed row of the books: of a bill's collection, or of the member advances. */
export type ReceiptShare = Named & {
  show_number: string;
  /** Empty for an advance. */
  bill_name: string;
  receiver_name: string;
  payment_method_name: string;
  total_amount: string;
  payment_date: string;
  type: number;
  payment_notes: string;
};
export type ReceiptShares = ListResponse<ReceiptShare> & { total_paid_amount: string; ledger_accounts?: Named[] };

/** The committee gets it page by page, residents all at once. */
export const PAYMENT_RECEIPT = post<ReceiptFilter & { page_index?: number; all_info?: boolean }, ReceiptList>(
  'bills/payment/receipt',
  { roles: ['admin', 'user'] },
);
export const PAYMENT_RECEIPT_UNIT_URL = post<
  Period & { unit_id: number; unitArr: number[]; type: 'unit' },
  ReceiptList
>('bills/payment/receipt/unit');
/** `transaction_id` or `balance_history_id` names the row. `income_ledger_account_id` is the account that its list showed. */
export const BILL_PAYMENT_RECEIPT = post<
  Partial<ReceiptFilter> & {
    balance_history_id?: Id;
    income_ledger_account_id?: Id;
    category_id?: Id;
  },
  ReceiptShares
>({ admin: 'bills/invoice/payment/receipt', user: 'bill/payment/receipt' }, { alsoAs: 'form' });
/** The receipts that have paid the invoice `id`. */
export const WALLET_BILL_RECEIPT_URL = post<
  { unit_id: number; id: number },
  ApiResponse & { transactions?: PaymentReceipt[] }
>('wallet/bill/all', { roles: ['admin', 'user'] });
export const RECEIPT_VIEW_SUMMERY_URL = post<
  { id: number },
  ApiResponse & { credit_transaction?: PaymentReceipt & { avaliable_amount: string }; data?: PaidBill[] }
>('bills/payment/receipt/view');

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
