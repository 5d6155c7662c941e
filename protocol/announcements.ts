import { post } from './endpoint.ts';
import { api_base_url } from './settings.ts';

export const ANNOUNCEMENT_LIST_URL = post('announcements/all', { roles: ['admin', 'user'] });
export const ANNOUNCEMENT_DETAILS_URL = post('announcements/details', { roles: ['admin', 'user'] });
export const ANNOUNCEMENT_SAVE_URL = post('announcements/save', { as: 'multipart' });
export const ANNOUNCEMENT_DELETE_URL = post('announcements/delete');
export const ANNOUNCEMENT_VIEW_STATISTICS_URL = post('announcements/statistics/view', { as: 'form' });
export const ANNOUNCEMENT_REMINDER_URL = post('announcements/reminder', { as: 'form' });
/** Holds the pictures of meetings too. */
export const ANNOUNCEMENT_UPLOAD_URL = `${api_base_url}/uploads/announcement/`;
