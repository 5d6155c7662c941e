import { download, post, type ApiResponse, type Upload } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

export const GET_PREVIOUS_UNIT_URL = post('bills/previous/unit', { roles: ['admin', 'user'] });
export const WATER_PREVIOUS_READING_LIST_URL = post('bills/water/bulk/previous/reading');
export const WATER_SAVE_BULK_READING_URL = post('bills/water/bulk/save/reading');
export const BILL_READING_DOWNLOAD_URL = download('bills/download/water/reading', [
  'token',
  'item_id',
  'generate_bill_id',
]);
export const BILL_READING_UPLOAD_URL = post('bills/import/water/reading', { as: 'multipart' });
/** `unit` is the current reading. A resident names the bill and the line. */
type PhotoReading = { unit: string; generate_bill_id?: number; id?: number; image?: Upload };
export const BILL_SAVE_URL = post<PhotoReading, ApiResponse>('bill/save', {
  roles: ['admin', 'user'],
  as: 'multipart',
});
export const GENERATE_VARIABLE_BILL_URL = post('bills/generate/save', { roles: ['admin', 'user'], as: 'multipart' });
export const BILL_IMAGE_URL = `${api_base_url}/uploads/bill/`;
