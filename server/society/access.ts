import {
  PERMISSION_LIST_URL,
  PERMISSION_ROLE_SAVE_URL,
  PERMISSION_SAVE_URL,
  unlimitedRole,
} from '../../protocol/society/access.ts';
import type { Named } from '../../protocol/society/committee.ts';
import type { Role } from '../../protocol/endpoint.ts';
import {
  adminMay,
  completeMap,
  permissionIds,
  permissionModules,
  type CompleteMap,
} from '../../protocol/permissions.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import { memberTypes } from '../core/layout.ts';
import { choice, id, required, record } from '../core/read.ts';
import { AdminRoles, Memberships, type Membership } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkRight, own, rightsOf } from '../core/rights.ts';

type Context = Pick<MemberCall, 'db' | 'member' | 'society'>;

/** The society's member of a role with a posted id. */
export function memberOf({ db, society }: Context, role: Role, posted: unknown): Membership {
  const found = db.find(Memberships, { id: id(posted), society_id: society.id, role });
  if (!found) throw new Refusal('This member no longer exists.');
  return found;
}

/** A place on the committee: a role, and the wing that it is limited to. */
export type AdminRights = Pick<Membership, 'permission_id' | 'permission_wing_id'>;

/** Nobody gives, changes or takes away rights that they don't have themselves. */
export function reaches({ db, member }: Context, post: Partial<AdminRights>) {
  const mine = rightsOf(db, member);
  const theirs = rightsOf(db, { ...member, ...post });
  const allowed = Object.entries(theirs.map).every(([key, value]) => value <= mine.map[key]);
  return allowed && (mine.pwid === '0' || mine.pwid === theirs.pwid);
}

export function checkReach(call: Context, post: Partial<AdminRights>) {
  if (!reaches(call, post)) throw new Refusal("You can't give or change rights that you don't have yourself.");
}

export const rolesOf = ({ db, society }: Context) =>
  db.all<Named>`
    select id, name from admin_roles where society_id = ${society.id} or id = ${unlimitedRole} order by id`;

const roleMap = ({ db, member }: Context, permission_id: number) => rightsOf(db, { ...member, permission_id }).map;
const memberMap = ({ db, member }: Context, unit_status_id: number) =>
  rightsOf(db, { ...member, role: 'user', unit_status_id }).map;

answer('admin', PERMISSION_LIST_URL, { permission: adminMay.seePermissionsAndPaymentMethods }, call => ({
  data: {
    unit_status: memberTypes.map(({ id, name }) => ({
      id,
      name,
      permission: { data: JSON.stringify(memberMap(call, id)) },
    })),
    roles: rolesOf(call).map(({ id, name }) => ({ id, name, data: JSON.stringify(roleMap(call, id)) })),
    ...permissionModules,
  },
}));

const rights = { permission: adminMay.changePermissions };

function checkUnlimitedWing({ member }: Context) {
  if (member.permission_wing_id) throw new Refusal('Only committee members for all wings can change permissions.');
}

/** The map as edited. What the editor did not show stays as it was. */
const edited = (ids: readonly number[], before: CompleteMap, posted: unknown) =>
  JSON.stringify(completeMap(ids, { ...before, ...(record(posted, 'The permissions') as CompleteMap) }));

answer('admin', PERMISSION_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  checkUnlimitedWing(call);
  const unit_status_id = choice(
    body.unit_status_id,
    memberTypes.map(type => type.id),
    'Members',
  );
  const data = edited(permissionIds.user, memberMap(call, unit_status_id), body.permission);
  db.run`
    insert into member_permissions (society_id, unit_status_id, data) values (${society.id}, ${unit_status_id}, ${data})
    on conflict (society_id, unit_status_id) do update set data = excluded.data`;
  return { message: 'Permissions saved.' };
});

answer('admin', PERMISSION_ROLE_SAVE_URL, rights, call => {
  const { db, society, member, body } = call;
  checkUnlimitedWing(call);
  const before = id(body.id);
  if (before === unlimitedRole) throw new Refusal("This role may do everything. It can't be changed.");
  if (before === member.permission_id) throw new Refusal("You can't change your own role.");
  if (before) {
    own({ db, society }, AdminRoles, before);
    checkReach(call, { permission_id: before });
  } else checkRight(call, adminMay.addRole);

  const name = required(body.name, 'Role Name', 60);
  if (rolesOf(call).some(role => role.id !== before && role.name.toLowerCase() === name.toLowerCase()))
    throw new Refusal(`There is a role ${name} already. Please choose another name.`);
  const data = edited(permissionIds.admin, roleMap(call, before), body.permission);
  if (before) db.update(AdminRoles, before, { name, data });
  checkReach(call, { permission_id: before || db.insert(AdminRoles, { society_id: society.id, name, data }) });
  return { message: before ? 'Role saved.' : 'Role added.' };
});
