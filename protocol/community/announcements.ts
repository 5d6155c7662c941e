import {
  post,
  type ApiResponse,
  type DataResponse,
  type ListResponse,
  type Upload,
  type Versioned,
} from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { AlertAnswer, AlertItem } from '../push.ts';
import { api_base_url } from '../settings.ts';
import type { Participant, StatusGrid } from './unit-status.ts';

/** An announcement or a meeting. */
export type Announcement = Versioned & {
  id: number;
  name: string;
  desc: string;
  /** "YYYY-MM-DD HH:mm", or empty. */
  meeting_datetime: string;
  /** The addressed wings and member types: their ids joined by commas, and their names. */
  wing_id: string;
  wing_name: string;
  unit_status_id: string;
  unit_status_name: string;
  /** The attachment's file name. */
  image: string;
  is_image: number;
  created_name: string;
  /** A meeting is closed by its result. */
  is_closed: number;
  result_note: string;
  may_change?: number;
};

/** The wings and member types that the committee can address. */
export type AudienceChoices = { wings?: Named[]; types?: Named[] };
export type Announcements = ListResponse<Announcement> & AudienceChoices;

export type SavedAnnouncement = Partial<Pick<Announcement, 'id' | 'name' | 'desc' | 'meeting_datetime' | 'version'>> & {
  wing_id: number[];
  types: number[];
  image?: Upload;
  is_meeting: number;
};

/** A row of the committee's tab, with their reply to a meeting once they have given one. */
export type CommitteeReply = Participant & { id: number; is_attend?: number; note?: string; may_change?: number };

/** `wing_id` is the tab that is shown: 0 at first. */
export type GridQuery = { id: number; wing_id: number | string };

const forBoth = { roles: ['admin', 'user'] } as const;

export const ANNOUNCEMENT_LIST_URL = post<{ is_meeting: number }, Announcements>('announcements/all', forBoth);
export const ANNOUNCEMENT_DETAILS_URL = post<{ id: number }, DataResponse<Announcement>>(
  'announcements/details',
  forBoth,
);
export const ANNOUNCEMENT_SAVE_URL = post<SavedAnnouncement, ApiResponse>('announcements/save', { as: 'multipart' });
export const ANNOUNCEMENT_DELETE_URL = post<{ id: number }, ApiResponse>('announcements/delete');
export const ANNOUNCEMENT_VIEW_STATISTICS_URL = post<
  GridQuery,
  DataResponse<StatusGrid & { admin_lists?: CommitteeReply[] }>
>('announcements/statistics/view', { as: 'form' });
export const ANNOUNCEMENT_REMINDER_URL = post<{ id: number }, ApiResponse>('announcements/reminder', { as: 'form' });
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
