import { post } from '../endpoint.ts';

export const RULE_LIST_URL = post('rules/all', { roles: ['admin', 'user'] });
export const RULE_SAVE_URL = post('rules/save');
export const RULE_DELETE_URL = post('rules/delete');
