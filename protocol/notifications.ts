import { post, roles } from './endpoint.ts';

// Those of one membership, and those of all societies of a person.
export const NOTIFICATION_LIST_URL = post('notification/all', { roles });
export const SOCIETY_NOTIFICATION_LIST_URL = post('society/notification', { roles: ['user'], by: 'person' });
export const NOTIFICATION_NEW_COUNT_URL = post('notification/is_new/unread/count', { roles: ['admin', 'user'] });
export const NOTIFICATION_GET_DETAILS_URL = post('notification/get/details', { roles: ['user'] });
