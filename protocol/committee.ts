import { post } from './endpoint.ts';

export const ADMIN_USER_LIST_URL = post('admin/all', { roles: ['admin', 'user'], as: 'form' });
export const ADMIN_USER_SAVE_URL = post('admin/save');
export const ADMIN_USER_DELETE_URL = post('admin/delete', { as: 'form' });
export const SOCIETY_MEMBER_DD_LIST_URL = post('user/lists/dd', { as: 'form' });

// A member's role in the committee.
export const USER_ROLE_REQUIRED_INFO = post('user/role/required/info', { as: 'form' });
export const USER_ROLE_SAVE = post('user/role/save');
