import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminGatePassList', steps: [/^Vivek Sathe/, 'Menu', 'Reissue'] },
  { role: 'user', from: 'UserGatePassList', steps: [/^Vivek Sathe/, 'Menu', 'Reissue'] },
  { role: 'user', from: 'UserStaffUserList', steps: ['Gate Pass: Lata Kamble', 'Add'] },
  { role: 'visitor', from: 'GatekeeperGatePassList', steps: ['Meera Iyer'] },
];
