import { post } from '../endpoint.ts';
import { storage_base_url } from '../settings.ts';

export const DOCUMENT_LIST_URL = post('document/all', { roles: ['admin', 'user'] });
export const DOCUMENT_SAVE_URL = post('document/save', { as: 'multipart' });
export const DOCUMENT_DELETE_URL = post('document/delete');
export const DOCUMENT_UPLOAD_URL = `${storage_base_url}/`;

// The documents of each unit.
export const DOCUMENT_USER_LIST_URL = post('document/user/all', { as: 'form' });
export const DOCUMENT_USER_UNIT_LIST_URL = post('document/user/unit/all');
export const DOCUMENT_USER_SAVE_URL = post('document/user/save', { as: 'multipart' });
export const DOCUMENT_USER_DELETE_URL = post('document/user/delete');
