import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminUserList', steps: [/^Dev/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminUserList', steps: ['Add', 'Add From Society Members'] },
];
