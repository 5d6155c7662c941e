import type { Trail } from '../trails.ts';

export const trails: Trail[] = [
  { role: 'admin', from: 'StaffUserList', steps: ['Attendance: Salim Shaikh'] },
  { role: 'admin', from: 'StaffUserList', steps: ['Message: Salim Shaikh'] },
  { role: 'admin', from: 'StaffUserList', steps: ['Salim Shaikh', 'Menu', 'Edit'] },
  { role: 'user', from: 'UserStaffUserList', steps: ['Attendance: Lata Kamble'] },
  { role: 'user', from: 'UserStaffUserList', steps: ['Add', ['Worker Mobile Number', '9300000001'], 'Search'] },
  { role: 'admin', from: 'GateKeeperUserList', steps: ['Ganesh More', 'Menu', 'Edit'] },
  { role: 'user', from: 'UserGateKeeperUserList', steps: ['Ganesh More'] },
  { role: 'worker', from: 'WorkerServiceView', steps: ['Green Meadows', 'Attendance'] },
  { role: 'worker', from: 'WorkerProfileView', steps: ['Menu', 'Edit'] },
  { role: 'vendor', from: 'VendorDashboard', steps: ['Profile', 'Menu', 'Edit'] },
];
