import { post, type ApiResponse, type DataResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';

/** A committee member. */
export type AdminUser = Versioned & {
  id: number;
  first_name: string;
  last_name: string;
  country_code_1: string;
  contact: string;
  email: string;
  image: string;
  permission_id: number;
  /** The wing that they are limited to, 0 for none. */
  permission_wing_id: number;
  role_name: string;
  wing_name: string;
  /** The name of their unit, if they have one. */
  flat_number: string;
  /** 0: inactive. */
  status: number;
  may_change?: number;
};

/** The roles and wings that the requesting admin may assign to others. */
export type GrantableRights = { roles: Named[]; wings: Named[] };

type Committee = DataResponse<{ total: number; users: AdminUser[]; message: string }>;

/** The `status` of a save: appoint existing members, or add or edit one person by name and number. */
export const adminSaveMode = { members: 1, person: 2 } as const;
type Saved = Partial<AdminUser> & { status: number; selectedItems?: number[] };

export const ADMIN_USER_LIST_URL = post<{}, Committee & Partial<GrantableRights>>('admin/all', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const ADMIN_USER_SAVE_URL = post<Saved>('admin/save');
export const ADMIN_USER_DELETE_URL = post<{ id: number }>('admin/delete', { as: 'form' });
export const SOCIETY_MEMBER_DD_LIST_URL = post<{}, DataResponse<Named[]>>('user/lists/dd', { as: 'form' });

/** The `type_request` that gives a member a committee role or takes it away. */
export const roleChange = { assign: 3, remove: 4 } as const;
export type RoleChange = (typeof roleChange)[keyof typeof roleChange];
type RoleRequest = { id: number; permission_id: number; permission_wing_id: number; type_request: RoleChange };

export const USER_ROLE_REQUIRED_INFO = post<{}, ApiResponse & GrantableRights>('user/role/required/info', {
  as: 'form',
});
export const USER_ROLE_SAVE = post<RoleRequest>('user/role/save');
