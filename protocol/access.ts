import { post } from './endpoint.ts';

// What each kind of member and each committee role may do.
export const PERMISSION_LIST_URL = post('permission/all');
export const PERMISSION_SAVE_URL = post('permission/save');
export const PERMISSION_ROLE_SAVE_URL = post('permission/role/save');
