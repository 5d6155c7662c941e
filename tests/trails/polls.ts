import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminPollList', steps: ['Add'] },
  { role: 'admin', from: 'AdminPollList', steps: ['Vote'] },
  { role: 'admin', from: 'AdminPollList', steps: [/^Solar/, 'View Participants'] },
  { role: 'admin', from: 'AdminPollList', steps: [/^What should/, 'View Result'] },
  { role: 'user', from: 'UserPollList', steps: [/^Solar/] },
  { role: 'user', from: 'UserPollList', steps: [/^What should/, 'View Result'] },
];
