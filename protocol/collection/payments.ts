import { download, post } from '../endpoint.ts';

// The payment methods that the committee offers.
export const PG_SETTING_URL = post('payment/gateway/settings');
export const PG_SETTING_SAVE_URL = post('payment/gateway/settings/save');

export const MAKE_PAYMENT_GET_URL = post('bill/make/payment/details', { roles: ['user'], as: 'form' });
export const GET_PAYMENT_MODE_URL = post('bill/get/payment/mode', { roles: ['user'], as: 'form' });
export const PAYMENT_REQUEST_URL = post('payment/request', { roles: ['user'] });
export const BILL_RECEIPT_SAVE_URL = post('bill/receipt/upload', { roles: ['user'], as: 'multipart' });

// Paying by card inside the app.
export const RAZORPAY_BILL_PAYMENT_REQUEST_URL = post('bill/paymentr/request', { roles: ['user'] });
export const RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL = post('bill/paymentr/success', { roles: ['user'], as: 'form' });
export const RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL = post('bill/paymentr/error', { roles: ['user'], as: 'form' });

// Payment pages of the society server, shown in a web view.
export const ICICI_PAYMENT_URL = download('/icici/payment/request', ['token', 'amount'], { roles: ['user'] });
export const EASEBUZZ_PAYMENT_URL = download('/easebuzz/payment/request', ['token', 'amount'], { roles: ['user'] });
export const PAYTM_PAYMENT_URL = download('/paytm/payment/request', ['token', 'amount'], { roles: ['user'] });
