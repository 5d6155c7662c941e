import { download, post } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

export const VOUCHER_SAVE_URL = post('voucher/save', { as: 'multipart' });
export const VOUCHER_DELETE_URL = post('voucher/delete');
export const VOUCHER_PAYMENT_DOWNLOAD_URL = download('download/voucher/payment', ['id', 'token']);

// The expense register; its entries are saved as vouchers.
export const EXPENSE_LIST_URL = post('expense/list', { roles: ['admin', 'user'] });
export const EXPENSE_SAVE_URL = post('expense/save', { roles: ['admin', 'user'] });
export const EXPENSE_DELETE_URL = post('expense/delete', { roles: ['admin', 'user'] });
export const EXPENSE_DOWNLOAD_URL = download('download/expenses', ['id', 'token']);
export const EXPENSE_IMAGE_URL = `${api_base_url}/uploads/expense/`;
