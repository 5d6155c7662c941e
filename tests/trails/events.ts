import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminEventList', steps: [/^Annual day/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminEventList', steps: [/^Annual day/, /^703 /] },
  { role: 'user', from: 'UserEventList', steps: [/^Annual day/, 'Yes'] },
];
