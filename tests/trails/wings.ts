import { WINGS_DD_URL } from '../../protocol/society/wings.ts';
import { request, type Trail } from '../trails.ts';

const toRenumber = async () => ({
  data: { ...(await request('admin', WINGS_DD_URL, {})).data[0], type: 'manage_wing_reset', navigate: 'Wings' },
});

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminWings', steps: [/^A, /, '101 Owner', 'Continue'] },
  { role: 'admin', from: 'AdminWings', steps: [/^A, /, 'Edit', 'Next'] },
  {
    role: 'admin',
    from: 'AdminPasswordAsk',
    params: toRenumber,
  },
];
