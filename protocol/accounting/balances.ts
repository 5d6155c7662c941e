import { post } from '../endpoint.ts';

export const BALANCE_LIST_URL = post('balance/all', { roles: ['admin', 'user'], as: 'form' });
export const BALANCE_SAVE_URL = post('balance/save');
export const BALANCE_DELETE_URL = post('balance/delete', { as: 'form' });
