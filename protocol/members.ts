import { download, post } from './endpoint.ts';

export const MEMBER_LIST_URL = post('user/lists', { roles: ['admin', 'user'], as: 'form' });
export const ALL_MEMBERS_URL = post('user/apartments', { roles: ['admin', 'user'] });
export const MEMBER_DETAILES_URL = post('user/details', { roles: ['admin', 'user'], as: 'form' });
export const MEMBER_SAVE_URL = post('user/save', { roles: ['admin', 'user'] });
export const MEMBER_MULTIPLE_OWNER_SAVE = post('user/multiple/owner/save');
export const RENT_OWNER_SAVE_URL = post('user/rent/owner/save');
export const MEMBER_UPDATE_STATUS = post('user/status/update', { as: 'form' });
export const MEMBER_UPDATE_ACTIVE_UNIT_URL = post('user/update/active_unit', { roles: ['user'] });
export const MEMBER_CHANGE_URL = post('user/change');
export const MEMBER_DELETE_URL = post('user/delete', { as: 'form' });
export const DOWNLOAD_MEMBER_URL = download('download/members', ['token', 'type', 'download']);

// Who lived in a unit before.
export const MEMBERHISTORY_LIST_URL = post('memberhistory/all');
export const MEMBERHISTORY_SAVE_URL = post('memberhistory/save');
export const MEMBERHISTORY_DELETE_URL = post('memberhistory/delete', { as: 'form' });
