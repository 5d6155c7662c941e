import type { Trail } from '../phone.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminPermissionList', steps: ['Owner'] },
  { role: 'admin', from: 'AdminPermissionList', steps: ['Admin', 'Add'] },
];
