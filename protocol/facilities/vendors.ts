import { post } from '../endpoint.ts';

export const VENDOR_LIST_URL = post('vendor/all', { roles: ['admin', 'user', 'visitor'] });
export const VENDOR_SAVE_URL = post('vendor/save');
export const VENDOR_DELETE_URL = post('vendor/delete');
