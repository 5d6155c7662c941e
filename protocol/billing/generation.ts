import { download, post } from '../endpoint.ts';

export const GENERATE_BILL_NOTIFY_UPDATE_URL = post<{ generate_bill_id: number }>('bills/notify/update', {
  as: 'form',
});

export const GENERATED_BILLS_LIST_URL = post('bills/generate', { roles: ['admin', 'user'], as: 'form' });
export const GENERATED_BILLS_ST_URL = post('bills/statistics', { as: 'form' });
export const GENERATED_BILLS_DELETE_URL = post<{ id: number; password?: string }>('bills/generate/delete');
export const DD_BILLS_URL = post('bills/dd/lists');
export const DOWNLOAD_BILLS_URL = download('download/bills', [
  'token',
  'start_date',
  'end_date',
  'is_regular',
  'wing_id',
  'bill_id',
  'month',
  'year',
]);
export const BILLS_DOWNLOAD_ALL_URL = download('bills/download/all/pdf', ['token', 'month', 'year']);
