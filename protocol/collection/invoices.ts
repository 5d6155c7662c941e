import { download, post } from '../endpoint.ts';

/** The `status_id` of an invoice. Readings are meter readings; a waiting payment needs the committee's approval. */
export const invoiceStatus = { unpaid: 1, paid: 2, readingAdded: 3, paymentWaiting: 4, readingNeeded: 7 } as const;

// One unit's bill.
export const BILLS_URL = post('bills', { roles: ['user'], as: 'form' });
export const BILL_DETAILS_URL = post({ admin: 'bills/details', user: 'bill/details' }, { as: 'form' });
export const BILL_USER_DELETE_URL = post('bills/user/delete');
export const BILL_DOWNLOAD = download('bill/download', ['id', 'token', 'generated_bill_id', 'status_id'], {
  roles: ['admin', 'user'],
});
export const BILL_PDF_DOWNLOAD_UNIT_URL = download('bill/download/unit/pdf', [
  'id',
  'token',
  'generated_bill_id',
  'status_id',
]);

export const BILL_UNIT_GENERATE_NEW_DETAILS_URL = post('bills/unit/generate/new/details', { as: 'form' });
export const BILL_UNIT_GENERATE_NEW_SAVE_URL = post('bills/unit/generate/new/save');
export const BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL = post('bills/all/item/edit/details', { as: 'form' });
export const BILL_UNIT_ALL_ITEM_SAVE_URL = post('bills/item/unit/all/save');
