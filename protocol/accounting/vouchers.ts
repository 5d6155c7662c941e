import { download, post, type ApiResponse, type Upload, type Versioned } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';
import type { TransactionEntry } from './transactions.ts';

export type AccountingVoucher = Versioned &
  TransactionEntry & {
    from_id: number;
    to_id: number;
    /** No control sets these four: they travel back as they came. */
    main_from_id: string;
    main_to_id: string;
    name: string;
    /** An id of `PaymentMethodOptions`. */
    payment_method: string;
    payment_notes: string;
    balancesheet_id: number;
    /** File names under `EXPENSE_IMAGE_URL`. */
    images: { file: string }[];
    /** The form that edits it; empty for the kinds that the server makes. */
    route_name: string;
  };

/** The text parts of a voucher form's save. Each is sent, be it empty. */
export const voucherParts = [
  'amount',
  'notes',
  'id',
  'name',
  'main_from_id',
  'main_to_id',
  'to_id',
  'from_id',
  'transaction_date',
  'type',
  'payment_method',
  'payment_notes',
  'voucher_type_id',
  'balancesheet_id',
  'version',
] as const;

/** `desc` is the narration of the expense register's form. */
type VoucherRequest = { image?: Upload } & Partial<Record<(typeof voucherParts)[number] | 'desc', string | number>>;

export const VOUCHER_SAVE_URL = post<VoucherRequest, ApiResponse>('voucher/save', { as: 'multipart' });
export const VOUCHER_DELETE_URL = post<{ id: number }, ApiResponse>('voucher/delete');
export const VOUCHER_PAYMENT_DOWNLOAD_URL = download('download/voucher/payment', ['id', 'token']);

export const EXPENSE_SAVE_URL = post('expense/save', { roles: ['admin', 'user'] });
export const EXPENSE_IMAGE_URL = `${api_base_url}/uploads/expense/`;
