import { post } from '../endpoint.ts';

export const BILL_TYPE_LIST_URL = post('bill_types/all', { as: 'form' });
export const BILL_TYPE_DETAILS_URL = post('bill_types/details');
export const BILL_TYPES_SAVE_DRAFT_URL = post('bill_types/draft/save');
export const BILL_TYPE_SAVE_URL = post('bill_types/save', { roles: ['admin', 'user'] });
export const BILL_TYPE_DELETE_URL = post('bill_types/delete');
export const BILL_TYPE_NOT_REGULAR_LIST_URL = post('bill_types/not/regular/all', { as: 'form' });
export const BILL_TYPE_NOT_REGULAR_SAVE_URL = post('bill_types/not/regular/save');
export const BILL_SETTINGS_URL = post('bills/settings', { as: 'form' });
export const BILL_SETTINGS_SAVE_URL = post('bills/settings/save');
