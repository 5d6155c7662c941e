import type { Trail } from '../../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminWings', steps: [/^A, /, '101 Owner', 'Continue'] },
  { role: 'admin', from: 'AdminWings', steps: [/^A, /, 'Edit', 'Next'] },
  {
    role: 'admin',
    from: 'AdminPasswordAsk',
    params: () => ({ data: { id: 1, type: 'manage_wing_reset', navigate: 'Wings' } }),
  },
];
