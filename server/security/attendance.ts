import type { DayMark } from '../../protocol/calendar.ts';
import { format_date } from '../../protocol/dates.ts';
import { palette } from '../../protocol/palette.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  attendanceStatus,
  STAFF_ATTENDANCE_STATUS_UPDATE_URL,
  STAFF_ATTENDANCE_URL,
  STAFF_USER_ATTENDANCE_URL,
  WORKER_ATTENDANCE_URL,
  type AttendanceStatus,
} from '../../protocol/security/attendance.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, date, integer, required } from '../core/requests/read.ts';
import { linkOf } from './staff-links.ts';
import { markDay } from './staff-records.ts';

const { present, absent } = attendanceStatus;

const marks: Record<AttendanceStatus, DayMark> = {
  [present]: { selected: true, selectedColor: palette.green, accessibilityLabel: 'Present' },
  [absent]: { selected: true, selectedColor: palette.red, accessibilityLabel: 'Absent', crossed: true },
};

function monthOf(call: MemberCall<{ id: number; month: number; year: number }>) {
  const { db, body } = call;
  const link = linkOf(call, body.id);
  const month = `${integer(body.year, 'Year', 1, 9999)}-${String(integer(body.month, 'Month', 1, 12)).padStart(2, '0')}`;
  const days = db.all<{ day: string; status: AttendanceStatus }>`
    select day, status from attendance where link_id = ${link.id} and day between ${`${month}-01`} and ${`${month}-31`}`;
  return {
    data: Object.fromEntries(days.map(({ day, status }) => [day, marks[status]])),
    presence_count: days.filter(({ status }) => status === present).length,
    // Nobody marks a helper's absence, and a 0 would read as if they had never missed a day.
    absent_count: link.kind === 'helper' ? null : days.filter(({ status }) => status === absent).length,
    start_date: link.start_date,
  };
}

answer('admin', STAFF_ATTENDANCE_URL, { permission: adminMay.seeStaff }, monthOf);
answer('user', STAFF_USER_ATTENDANCE_URL, { permission: residentMay.seeVisitors }, monthOf);
answer('worker', WORKER_ATTENDANCE_URL, {}, monthOf);

answer('admin', STAFF_ATTENDANCE_STATUS_UPDATE_URL, { permission: adminMay.seeStaff }, call => {
  const { db, body } = call;
  const { id, first_name, start_date } = linkOf(call, body.id);
  const day = required(date(body.selected_day, 'The day'), 'The day');
  if (day < start_date) throw new Refusal(`${first_name} was only added on ${format_date(start_date)}.`);
  markDay(db, id, day, choice(body.status_id, [present, absent], 'Attend Status'));
  return { message: 'Attendance saved.' };
});
