import { download, post, type ApiResponse, type DataResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';
import type { ByUnit } from '../unit-status.ts';
import type { Announcement, Announcements, CommitteeReply, GridQuery, SavedAnnouncement } from './announcements.ts';
import type { Participant, StatusGrid, UnitReply } from './unit-status.ts';

/** With the reader's own reply. `is_attend` is one of `meetingAnswer`, or 0 before they have replied. */
export type Meeting = Announcement &
  UnitReply & {
    is_attend: number;
    reject_reason_id: number | string;
    reason_name: string;
    meeting_note: string;
  };

/** `status_id` is one of `meetingAnswer`. */
export type MeetingReply = { status_id: number; note: string; reject_reason_id: number | string };

/** Whom the committee replies for: a unit, or with "custom" a committee member. */
export const replyFor = { unit: 'unit', committee: 'custom' } as const;
export type ReplyFor = (typeof replyFor)[keyof typeof replyFor];

type ReplyGrid = StatusGrid & { attend_lists: ByUnit<{ is_attend: number }>; admin_lists: CommitteeReply[] };

export type UnitDetails = {
  member_details: Participant & { flat_number: string };
  /** `name` is who gave the reply, which may have been before this member moved in. */
  attend_unit_data?: { is_attend: number; reject_name: string; note: string; name?: string };
  meeting_reject: Named[];
};

/** Two forms post this: `approval_flag` marks one's own reply, `result_modal_flag` the result. */
type ReplyOrResult = Partial<MeetingReply> &
  Versioned & { id: number; result_text: string; approval_flag: boolean; result_modal_flag: boolean };

const forBoth = { roles: ['admin', 'user'] } as const;

export const MEETING_LIST_URL = post<{ is_meeting: number }, Announcements>('meeting/all', forBoth);
export const MEETING_DETAILS_URL = post<{ id: number }, DataResponse<Meeting> & { meeting_reject: Named[] }>(
  'meeting/details',
  forBoth,
);
export const MEETING_SAVE_URL = post<SavedAnnouncement, ApiResponse>('meeting/save', { as: 'multipart' });
export const MEETING_DELETE_URL = post<{ id: number }, ApiResponse>('meeting/delete');
export const MEETING_RESULT_SAVE_URL = post<ReplyOrResult, ApiResponse>('meeting/result/save');
export const MEETING_RESULT_PDF_DOWNLOAD_URL = download('meeting/download/pdf', ['token', 'id']);

// Attendance.
export const MEETING_ATTEND_LIST_URL = post<GridQuery, DataResponse<ReplyGrid>>('meeting/attend/lists', { as: 'form' });
/** Serves the grid of an announcement too. `id` is the unit's or the committee member's. */
export const MEETING_ATTEND_UNIT_DETAILS_URL = post<
  { id: number; type: ReplyFor; announcement_id: number },
  DataResponse<UnitDetails>
>('meeting/attend/unit/details');
/** The committee adds whom it replies for; a resident gets the meeting back. */
export const MEETING_STATUS_UPDATE_URL = post<
  MeetingReply & { id: number; unit_id?: number; type?: ReplyFor },
  ApiResponse & { data?: Meeting }
>({ admin: 'meeting/attend/unit/status/update', user: 'meeting/status/update' });
export const MEETING_REMINDER_URL = post<{ id: number }, ApiResponse>('meeting/reminder/all', { as: 'form' });
