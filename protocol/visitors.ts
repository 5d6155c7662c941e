import { download, post } from './endpoint.ts';
import { api_base_url, storage_base_url } from './settings.ts';

export const VISITOR_DASHBOARD_URL = post('visitor/dashboard', { roles: ['admin', 'user'], as: 'form' });
export const VISITOR_ST_URL = post('visitor/st');
export const VISITOR_LIST_URL = post('visitor/lists', { roles: ['admin', 'user', 'visitor'] });
export const VISITOR_PDF_DOWNLOAD_URL = download('visitor/download/pdf', ['token', 'start_date', 'end_date']);
export const VISITOR_DETAILS_URL = post('visitor/details', { roles: ['admin', 'user', 'visitor'] });
export const VISITOR_SETTINGS_GET_URL = post('visitor/settings', { roles: ['user'] });
export const VISITOR_SETTINGS_SAVE_URL = post('visitor/settings/save', { roles: ['user'] });

// Letting a visitor in or not: from a screen, and from a push message, which reaches a person outside of any society.
export const VISITOR_STATUS_UPDATE_URL = post('visitor/status/update', { roles: ['admin', 'user', 'visitor'] });
export const VISITOR_FIREBASE_STATUS_UPDATE_URL = post('visitor/notification/status/update', {
  roles: ['user'],
  by: 'person',
});

/** A stored name follows directly, without a slash between them. */
export const VISITOR_IMAGE_URL = storage_base_url;
export const VISITOR_VEHICLE_IMAGE_URL = `${api_base_url}/uploads/visitor/vehicle/`;
