import { post } from '../endpoint.ts';

export const PROPERTY_LIST_URL = post('property/all', { roles: ['admin', 'user'] });
export const PROPERTY_SAVE_URL = post('property/save', { roles: ['admin', 'user'] });
export const PROPERTY_DELETE_URL = post('property/delete', { roles: ['admin', 'user'], as: 'form' });

export const PROPERTY_BOOKING_LIST_URL = post('property/booking/all', { roles: ['admin', 'user'] });
export const PROPERTY_BOOKING_REQUIRED_DATA_URL = post('property/booking/required/info', { roles: ['admin', 'user'] });
export const PROPERTY_BOOKING_SAVE_URL = post('property/booking/save', { roles: ['admin', 'user'] });
export const PROPERTY_BOOKING_STATUS_UPDATE_URL = post('property/booking/update/status', { roles: ['admin', 'user'] });
