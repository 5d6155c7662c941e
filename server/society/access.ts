import {
  PERMISSION_LIST_URL,
  PERMISSION_ROLE_SAVE_URL,
  PERMISSION_SAVE_URL,
  unlimitedRole,
} from '../../protocol/society/access.ts';
import {
  adminMay,
  completeMap,
  permissionIds,
  permissionModules,
  type CompleteMap,
} from '../../protocol/permissions.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { memberTypes } from '../core/society/layout.ts';
import { choice, id, required, record } from '../core/requests/read.ts';
import { AdminRoles } from '../core/society/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkAllWings, checkRight, own, rightsOf } from '../core/requests/rights.ts';
import { checkCanGrant, rolesOf } from './admin-roles.ts';

type Context = Pick<MemberCall, 'db' | 'member' | 'society'>;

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

/** The edited map as JSON. Permissions that were not posted keep their value. */
const editedMap = (ids: readonly number[], before: CompleteMap, posted: unknown) =>
  JSON.stringify(completeMap(ids, { ...before, ...(record(posted, 'The permissions') as CompleteMap) }));

answer('admin', PERMISSION_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  checkAllWings(call.member);
  const unit_status_id = choice(body.unit_status_id, memberTypes, 'Members');
  const data = editedMap(permissionIds.user, memberMap(call, unit_status_id), body.permission);
  db.run`
    insert into member_permissions (society_id, unit_status_id, data) values (${society.id}, ${unit_status_id}, ${data})
    on conflict (society_id, unit_status_id) do update set data = excluded.data`;
  return { message: 'Permissions saved.' };
});

answer('admin', PERMISSION_ROLE_SAVE_URL, rights, call => {
  const { db, society, member, body } = call;
  checkAllWings(call.member);
  const before = id(body.id);
  if (before === unlimitedRole) throw new Refusal("This role may do everything. It can't be changed.");
  if (before === member.permission_id) throw new Refusal("You can't change your own role.");
  if (before) {
    own(call, AdminRoles, before);
    checkCanGrant(call, { permission_id: before });
  } else checkRight(call, adminMay.addRole);

  const name = required(body.name, 'Role Name', 60);
  if (rolesOf(call).some(role => role.id !== before && role.name.toLowerCase() === name.toLowerCase()))
    throw new Refusal(`There is a role ${name} already. Please choose another name.`);
  const data = editedMap(permissionIds.admin, roleMap(call, before), body.permission);
  if (before) db.update(AdminRoles, before, { name, data });
  checkCanGrant(call, { permission_id: before || db.insert(AdminRoles, { society_id: society.id, name, data }) });
  return { message: before ? 'Role saved.' : 'Role added.' };
});
