import { adminMay, residentMay } from '../permissions.ts';
import { ANNOUNCEMENT_DELETE_URL, ANNOUNCEMENT_LIST_URL, ANNOUNCEMENT_SAVE_URL } from './announcements.ts';
import { MEETING_DELETE_URL, MEETING_LIST_URL, MEETING_SAVE_URL } from './meetings.ts';
import { noticeKinds } from './notifications.ts';

// What differs between announcements and meetings. `name` begins the names of their routes.

export const announcementKind = {
  name: 'Announcement',
  is_meeting: 0,
  list: ANNOUNCEMENT_LIST_URL,
  save: ANNOUNCEMENT_SAVE_URL,
  remove: ANNOUNCEMENT_DELETE_URL,
  notice: noticeKinds.announcement,
  may: {
    see: adminMay.seeAnnouncements,
    edit: adminMay.editMemberOrAnnouncement,
    remove: adminMay.deleteReceiptOrAnnouncement,
  },
  residentMay: residentMay.seeAnnouncements,
} as const;

export const meetingKind = {
  name: 'Meeting',
  is_meeting: 1,
  list: MEETING_LIST_URL,
  save: MEETING_SAVE_URL,
  remove: MEETING_DELETE_URL,
  notice: noticeKinds.meeting,
  may: { see: adminMay.seeMeetings, edit: adminMay.editMeeting, remove: adminMay.deleteMeeting },
  residentMay: residentMay.seeMeetings,
} as const;

export type AnnouncementKind = typeof announcementKind | typeof meetingKind;
