import { download, post, type ApiResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { UnitBalances } from '../money/records.ts';

type Id = number | string;

/** The `is_type` of a payment type. */
export const paymentTypeKind = { offline: 1, gateway: 2 } as const;

export type PaymentType = { id: Id; name: string; desc: string; image: string; is_default: Id; is_type: Id };

/** From "md" and a payment type's id to 1 (offered to residents) or 0. A type without a key counts as its `is_default`. */
export type PaymentGatewaySettings = Record<string, Id | undefined>;

export const PG_SETTING_URL = post<
  {},
  ApiResponse &
    Versioned & {
      data?: PaymentType[];
      /** Above 0 once the society has stored a choice. */
      len?: Id;
      pg_settings?: PaymentGatewaySettings;
      pg_provider?: { payment_type_id: Id }[];
    }
>('payment/gateway/settings');
export const PG_SETTING_SAVE_URL = post<Versioned & { pg_settings: PaymentGatewaySettings }>(
  'payment/gateway/settings/save',
);

/** What a resident says they will pay. It moves no money. */
export type PaymentRequest = { payment_date: string; total_amount_paid: number | string; receipt_notes?: string };

export type ResidentPaymentOption = {
  /** Of an offline option, its `paymentMode`. */
  id: Id;
  name: string;
  /** The route of the screen that handles it. */
  navigate_name: string;
  app_url?: string;
  how_it_url?: string;
  terms_url?: string;
};
export type PaymentOptions = { online?: ResidentPaymentOption[]; offline?: ResidentPaymentOption[] };
export type PayingUnit = { id: number; show_number?: string; consumer_id?: Id };

export const MAKE_PAYMENT_GET_URL = post<
  {},
  ApiResponse & Partial<UnitBalances> & { unit?: PayingUnit; payment_method?: PaymentOptions }
>('bill/make/payment/details', { roles: ['user'], as: 'form' });
export const PAYMENT_REQUEST_URL = post<PaymentRequest>('payment/request', { roles: ['user'] });

export type UploadedPayment = PaymentRequest & {
  payment_mode: Id;
  /** The kind of a bank transfer, not a `paymentMode`. */
  payment_method?: Id;
  bank_name?: string;
  cheque_number?: string;
  image: Upload;
};

/** Its `payment_method` lists the kinds of bank transfer. */
export const GET_PAYMENT_MODE_URL = post<{}, ApiResponse & { payment_method?: { id: Id; name: string }[] }>(
  'bill/get/payment/mode',
  { roles: ['user'], as: 'form' },
);
export const BILL_RECEIPT_SAVE_URL = post<UploadedPayment>('bill/receipt/upload', { roles: ['user'], as: 'multipart' });

/** The `status_id` of a `GatewayPayment`. It is open until the gateway has told the server how it ended. */
export const gatewayStatus = { open: 1, success: 2, failed: 6 } as const;

export type GatewayPayment = {
  txn_id: string;
  total_amount: number | string;
  amount: number | string;
  status_id: Id;
  created_at: string;
  reason?: string;
  /** The gateway's order and the society's account there, for the checkout. Other servers send neither. */
  order_id?: string;
  key_id?: string;
  /** In the demo: the path of the page that takes the checkout's place. */
  practice_page?: string;
};
export type CheckoutPayer = Record<'email' | 'contact' | 'first_name' | 'last_name' | 'flat_number', string>;

export const RAZORPAY_BILL_PAYMENT_REQUEST_URL = post<
  PaymentRequest & { amount: number },
  ApiResponse & { payment?: GatewayPayment; user?: CheckoutPayer }
>('bill/paymentr/request', { roles: ['user'] });

/** `payment_id` is the payment's `txn_id`. */
const statusReport = (path: string) =>
  post<{ reason?: string; razor_payment_id: string; payment_id: string }, ApiResponse & { payment?: GatewayPayment }>(
    path,
    { roles: ['user'], as: 'form' },
  );
export const RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL = statusReport('bill/paymentr/success');
export const RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL = statusReport('bill/paymentr/error');

// Payment pages of the society server, shown in a web view.
export const ICICI_PAYMENT_URL = download('/icici/payment/request', ['token', 'amount'], { roles: ['user'] });
export const EASEBUZZ_PAYMENT_URL = download('/easebuzz/payment/request', ['token', 'amount'], { roles: ['user'] });
export const PAYTM_PAYMENT_URL = download('/paytm/payment/request', ['token', 'amount'], { roles: ['user'] });
