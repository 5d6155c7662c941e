import { roleIds } from '../../../protocol/account/memberships.ts';
import type { Role } from '../../../protocol/endpoint.ts';
import type { RouteName } from '../../../protocol/routes.ts';

type RoleInfo = {
  id: number;
  name: string;
  color: string;
  /** The first screen of the role's app. */
  route: RouteName;
};

export const roleOf: Record<Role, RoleInfo> = {
  admin: { id: roleIds.admin, name: 'Committee', color: '#5145B3', route: 'AdminDashboard' },
  user: { id: roleIds.user, name: 'Resident', color: '#0277BD', route: 'UserDashboard' },
  visitor: { id: roleIds.visitor, name: 'Gatekeeper', color: '#33374E', route: 'GateKeeper' },
  worker: { id: roleIds.worker, name: 'Worker', color: '#8A5A00', route: 'WorkerDashboard' },
  vendor: { id: roleIds.vendor, name: 'Vendor', color: '#00695C', route: 'VendorDashboard' },
};
