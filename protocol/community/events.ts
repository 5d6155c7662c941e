import { post, type ApiResponse, type DataResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { ByUnit } from '../unit-status.ts';
import type { StatusGrid, UnitReply } from './unit-status.ts';

/** A unit's answer. `person_count` 0 means that nobody comes, and `name` is who gave the answer. */
export type EventAttendance = Versioned & { id: number; person_count: number; notes: string; name?: string };

/** As the forms post it: the count is the typed text. */
export type PostedAttendance = Versioned & { person_count?: number | string | null; notes?: string | null };

/** The committee's list adds `total_count`, a resident's their own answer or their unit's. The `version` is that
 * of what the reader can edit: the event, or their answer. `date` is "YYYY-MM-DD HH:mm". */
export type SocietyEvent = PostedAttendance &
  UnitReply & {
    id: number;
    name: string;
    desc: string;
    date: string;
    total_count?: number;
  };

/** The unit that the committee answers for. */
export type AttendingUnit = { unit_id: number; wing_id: number | string; flat_number: string };

const forBoth = { roles: ['admin', 'user'] } as const;
type ById = { id: number };

export const EVENT_LIST_URL = post<{}, ListResponse<SocietyEvent>>('event/all', forBoth);
/** `may_delete` is 0 where a wing limit rules it out. */
type Attendance = StatusGrid & { event_users: ByUnit<EventAttendance>; may_delete?: number };
export const EVENT_DETAILS_URL = post<ById, DataResponse<Attendance>>('event/details', { as: 'form' });
/** Saves an event for the committee, and the number of attendees for a resident. */
export const EVENT_SAVE_URL = post<Partial<SocietyEvent>, ApiResponse>('event/save', forBoth);
export const EVENT_DELETE_URL = post<ById, ApiResponse>('event/delete');
/** `id` is the event's. */
export const EVENT_ATTEND_SAVE_URL = post<
  ById & AttendingUnit & PostedAttendance & { event_user_id?: number },
  ApiResponse
>('event/attend/save');
export const EVENT_REMINDER_URL = post<ById, ApiResponse>('event/reminder/attend', { as: 'form' });
