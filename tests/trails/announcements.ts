import type { Trail } from '../trails.ts';

const [announcement, meeting] = [/^Water tank cleaning/, 'Annual general meeting'];

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminAnnouncementList', steps: [announcement, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminAnnouncementList', steps: [announcement, 'View Status', /^101 /] },
  { role: 'admin', from: 'AdminMeetingList', steps: [meeting, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminMeetingList', steps: [meeting, 'VIEW PARTICIPANTS', /^101 /, 'Not Going'] },
  { role: 'admin', from: 'AdminRuleList', steps: [/^1\. /, 'Menu', 'Edit'] },
  { role: 'user', from: 'UserAnnouncementList', steps: [announcement] },
  { role: 'user', from: 'UserMeetingList', steps: [meeting, 'No'] },
];
