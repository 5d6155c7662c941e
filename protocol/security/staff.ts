import { download, post } from '../endpoint.ts';

export const STAFF_USER_LIST_URL = post('staff/all', { roles: ['admin', 'user', 'visitor'], as: 'form' });
export const STAFF_SEARCH_USER_URL = post('staff/search', { roles: ['admin', 'user'] });
export const STAFF_OTP_SENT_URL = post('staff/otp/send', { roles: ['admin', 'user'] });
export const STAFF_USER_SAVE_URL = post('staff/save', { roles: ['admin', 'user', 'visitor'], as: 'multipart' });
export const STAFF_USER_DELETE_URL = post('staff/delete', { roles: ['admin', 'user'], as: 'form' });
export const DAILY_HELPER_USER_LIST_URL = post('dailyhelper/all', { as: 'form' });
export const DAILY_HELPER_DOWNLOAD_PDF_URL = download('dailyhelper/download/pdf', ['token']);

// A month of attendance, as the committee, a resident and the worker see it.
export const STAFF_ATTENDANCE_URL = post('staff/attendance', { as: 'form' });
export const STAFF_USER_ATTENDANCE_URL = post('staff/attendance', { roles: ['user'], as: 'form' });
export const WORKER_ATTENDANCE_URL = post('service/attendance', { roles: ['worker'], as: 'form' });
export const STAFF_ATTENDANCE_STATUS_UPDATE_URL = post('staff/attendance/status/update');
