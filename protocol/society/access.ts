import { post, type DataResponse, type Versioned } from '../endpoint.ts';
import type { PermissionMap, PermissionModule } from '../permissions.ts';

/**
 * Owners or tenants; `id` is one of `memberType`. Their permission map is JSON text; without one everything is allowed.
 */
export type MemberType = Versioned & { id: number; name: string; permission?: { data: string } };

/** A named set of rights for committee members, as JSON text. */
export type AdminRole = Versioned & { id: number; name: string; data: string };

/** The built-in role of every society. It may do everything and can't be changed. */
export const unlimitedRole = 1;

type PermissionLists = {
  unit_status: MemberType[];
  roles: AdminRole[];
  /** The groups that can be allowed to members and to admin roles. */
  module: PermissionModule[];
  admin_module: PermissionModule[];
};

/** `type` is the permission that was changed last. */
type Edited = { permission: PermissionMap; type?: number };
type SavedMemberType = Edited & Partial<Omit<MemberType, 'permission'>> & { unit_status_id: number };

// The permissions of each member type and each committee role.
export const PERMISSION_LIST_URL = post<{}, DataResponse<PermissionLists>>('permission/all');
export const PERMISSION_SAVE_URL = post<SavedMemberType>('permission/save');
export const PERMISSION_ROLE_SAVE_URL = post<Partial<AdminRole> & Edited>('permission/role/save');
