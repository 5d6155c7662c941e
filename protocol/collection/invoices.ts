import { download, post, type ApiResponse, type Versioned } from '../endpoint.ts';
import type {
  BillingContact,
  BillPayment,
  UnitBalances,
  UnitInvoice,
  UnitInvoiceItem,
  WaitingPayment,
} from '../money/records.ts';
import type { Named } from '../options.ts';
import type { PaymentAccount } from './received-money.ts';

/** The `status_id` of an invoice. Readings are meter readings; a waiting payment needs the committee's approval. */
export const invoiceStatus = { unpaid: 1, paid: 2, readingAdded: 3, paymentWaiting: 4, readingNeeded: 7 } as const;

/** A unit's money, and what the committee needs to record or decide a payment. */
export type UnitMoney = UnitBalances & {
  uncleared_balance: WaitingPayment[];
  payment_mode: Named[];
  reject_reason: Named[];
  /** 1 where the waiting payments and the wallet cover all bills, so that nobody need be reminded. Other servers send none. */
  has_paid?: number;
  /** 1 where a refund can take the deposit. Other servers send none, and would take the money from the wallet. */
  refunds_deposits?: number;
};

/** An invoice in its older form, with one charge in the same record. `id` and `image` are the charge's. */
export type SingleLineInvoice = UnitInvoice & UnitInvoiceItem;

/** A resident gets `bill`, its lines in `data`, and `bill_payments`. */
export type InvoiceDetails = ApiResponse &
  Partial<UnitMoney> & {
    bill?: UnitInvoice & Versioned;
    /** The lines; for the committee's request without a `view`, the invoice. */
    data?: UnitInvoiceItem[] | (SingleLineInvoice & Versioned);
    bill_payments?: BillPayment[];
    /** 0: the unit has no invoice in this bill, and `billing_info` stands in for it. */
    bill_created?: number;
    billing_info?: BillingContact;
    /** The area tells what an item with a price per square foot charges this unit. */
    unit_details?: BillingContact & { id: number; wing_id: number; sq_feet?: number };
    accounts?: PaymentAccount[];
    balancesheet_id?: number;
    /** The society's name. */
    app_name?: string;
  };

/** Where the committee came from: a bill's grid, or a unit's bills. */
export type InvoiceView = 'individual' | 'bill_collection';

/** The committee names the bill and the unit. A resident sends the bill as `id`. */
type InvoiceRequest = { generate_bill_id?: number; unit_id?: number; view?: InvoiceView; id?: number };

/** The `status_id` of an invoice's download. */
export const invoiceDocument = { bill: 1, receipt: 2 } as const;

// One unit's bill.
export const BILL_DETAILS_URL = post<InvoiceRequest, InvoiceDetails>(
  { admin: 'bills/details', user: 'bill/details' },
  { as: 'form' },
);
export const BILL_USER_DELETE_URL = post<{ id: number; unit_id: number; generate_bill_id: number }, ApiResponse>(
  'bills/user/delete',
);
export const BILL_DOWNLOAD = download('bill/download', ['id', 'token', 'generated_bill_id', 'status_id'], {
  roles: ['admin', 'user'],
});
export const BILL_PDF_DOWNLOAD_UNIT_URL = download('bill/download/unit/pdf', [
  'id',
  'token',
  'generated_bill_id',
  'status_id',
]);
