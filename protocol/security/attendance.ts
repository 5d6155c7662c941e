import type { DayMarks } from '../calendar.ts';
import { post, type ApiResponse, type DataResponse } from '../endpoint.ts';

export const attendanceStatus = { present: 1, absent: 2 } as const;
export type AttendanceStatus = (typeof attendanceStatus)[keyof typeof attendanceStatus];

type AttendanceMonth = DataResponse<DayMarks> & {
  presence_count: number;
  /** Null where absences are not recorded. */
  absent_count: number | null;
  /** The first day that can be chosen. */
  start_date: string;
};

type Month = { id: number; apartment_id?: number; month: number; year: number };

// A month of attendance, as the committee, a resident and the worker see it.
export const STAFF_ATTENDANCE_URL = post<Month, AttendanceMonth>('staff/attendance', { as: 'form' });
export const STAFF_USER_ATTENDANCE_URL = post<Month, AttendanceMonth>('staff/attendance', {
  roles: ['user'],
  as: 'form',
});
export const WORKER_ATTENDANCE_URL = post<Month, AttendanceMonth>('service/attendance', {
  roles: ['worker'],
  as: 'form',
});

export const STAFF_ATTENDANCE_STATUS_UPDATE_URL = post<
  { id: number; selected_day: string; status_id: AttendanceStatus },
  ApiResponse
>('staff/attendance/status/update');
