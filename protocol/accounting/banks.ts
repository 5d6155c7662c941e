import { post } from '../endpoint.ts';

export const BANK_LIST_URL = post('bank/all', { roles: ['admin', 'user'] });
export const BANK_SAVE_URL = post('bank/save');
export const BANK_DELETE_URL = post('bank/delete');
