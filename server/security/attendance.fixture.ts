import {
  STAFF_ATTENDANCE_STATUS_UPDATE_URL,
  STAFF_ATTENDANCE_URL,
  STAFF_USER_ATTENDANCE_URL,
  WORKER_ATTENDANCE_URL,
} from '../../protocol/security/attendance.ts';
import { access } from '../scenarios/access.ts';
import type { Fixture, HomeScope } from '../scenarios/fixtures.ts';
import { helperLink, staffLink } from './staff.fixture.ts';

const thisMonth = (link: Fixture<number>) => ({
  sample: ({ get, today }: HomeScope) => ({ id: get(link), year: today.slice(0, 4), month: today.slice(5, 7) }),
});

access('admin', STAFF_ATTENDANCE_URL, 177, thisMonth(staffLink));
access('user', STAFF_USER_ATTENDANCE_URL, 189, thisMonth(helperLink));
access('worker', WORKER_ATTENDANCE_URL, 'none', thisMonth(helperLink));
access('admin', STAFF_ATTENDANCE_STATUS_UPDATE_URL, 177, {
  sample: ({ get, today }) => ({ id: get(staffLink), selected_day: today, status_id: 2 }),
});
