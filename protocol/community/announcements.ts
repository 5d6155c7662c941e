import { post, type ApiResponse, type DataResponse } from '../endpoint.ts';
import type { AlertAnswer, AlertItem } from '../push.ts';
import { api_base_url } from '../settings.ts';

export const ANNOUNCEMENT_LIST_URL = post('announcements/all', { roles: ['admin', 'user'] });
export const ANNOUNCEMENT_DETAILS_URL = post('announcements/details', { roles: ['admin', 'user'] });
export const ANNOUNCEMENT_SAVE_URL = post('announcements/save', { as: 'multipart' });
export const ANNOUNCEMENT_DELETE_URL = post('announcements/delete');
export const ANNOUNCEMENT_VIEW_STATISTICS_URL = post('announcements/statistics/view', { as: 'form' });
export const ANNOUNCEMENT_REMINDER_URL = post('announcements/reminder', { as: 'form' });
/** Holds the pictures of meetings too. */
export const ANNOUNCEMENT_UPLOAD_URL = `${api_base_url}/uploads/announcement/`;

/** An announcement as a full-screen alert shows it. */
export type AnnouncementAlert = AlertItem & {
  name: string;
  desc: string;
  image?: string | null;
  meeting_datetime?: string | null;
  apartment_name: string;
  action_url: string;
};

// From a full-screen alert.
const ofPerson = { roles: ['user'], by: 'person' } as const;
export const ANNOUNCEMENT_ALERT_URL = post<AlertItem, DataResponse<AnnouncementAlert>>('announcements/alert', ofPerson);
export const ANNOUNCEMENT_ALERT_ANSWER_URL = post<AlertAnswer, ApiResponse>('announcements/alert/answer', ofPerson);
