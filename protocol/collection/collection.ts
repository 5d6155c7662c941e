import { download, post } from '../endpoint.ts';

export const BILL_TYPE_PAID_LIST_URL = post('bills', { roles: ['admin', 'user'], as: 'form' });
export const BILL_COLLECTION_LIST_URL = post('bills/collections', { roles: ['admin', 'user'] });
export const BILL_OVERDUES_LIST_URL = post('bills/overdues', { as: 'form' });
export const BILL_UNIT_LIST = post('bills/unit', { roles: ['admin', 'user'] });
export const BILL_UNIT_HISTORY_LIST = post('bills/unit/history');
export const BILL_MAKE_PAID_URL = post('bills/make/paid', { roles: ['admin', 'user'] });
export const BILL_MAKE_PAID_ALL_URL = post('bills/make/paid/all');
export const BILL_REMINDER_URL = post('bills/reminder', { as: 'form' });

export const BILL_PDF_DOWNLOAD_UNIT_ALL_URL = download('bill/download/unit/all/pdf', ['token', 'id']);
export const BILLS_PDF_DOWNLOAD_UNIT_URL = download('bills/download/unit/pdf', ['unit_id', 'token']);
export const BILLS_PDF_DOWNLOAD_UNIT_ALL_URL = download('bills/download/unit/all/pdf', [
  'token',
  'start_date',
  'end_date',
  'is_regular',
  'wing_id',
  'bill_id',
]);
export const BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL = download('download/defaulter/excel', ['token', 'bill_id']);
