import { download, post } from '../endpoint.ts';

export const MEETING_LIST_URL = post('meeting/all', { roles: ['admin', 'user'] });
export const MEETING_DETAILS_URL = post('meeting/details', { roles: ['admin', 'user'] });
export const MEETING_SAVE_URL = post('meeting/save', { as: 'multipart' });
export const MEETING_DELETE_URL = post('meeting/delete');
export const MEETING_RESULT_SAVE_URL = post('meeting/result/save');
export const MEETING_RESULT_PDF_DOWNLOAD_URL = download('meeting/download/pdf', ['token', 'id']);

// Attendance.
export const MEETING_ATTEND_LIST_URL = post('meeting/attend/lists', { as: 'form' });
export const MEETING_ATTEND_UNIT_DETAILS_URL = post('meeting/attend/unit/details');
export const MEETING_STATUS_UPDATE_URL = post({
  admin: 'meeting/attend/unit/status/update',
  user: 'meeting/status/update',
});
export const MEETING_REMINDER_URL = post('meeting/reminder/all', { as: 'form' });
