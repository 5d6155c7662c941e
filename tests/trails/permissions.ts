import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminPermissionList', steps: ['Owner'] },
  { role: 'admin', from: 'AdminPermissionList', steps: ['Admin', 'Add'] },
];
