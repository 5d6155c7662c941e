import {
  adminMay,
  completeMap,
  permissionIds,
  permissionModules,
  type CompleteMap,
} from '../../protocol/permissions.ts';
import {
  PERMISSION_LIST_URL,
  PERMISSION_ROLE_SAVE_URL,
  PERMISSION_SAVE_URL,
  unlimitedRole,
} from '../../protocol/society/access.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, id, record, required } from '../core/requests/read.ts';
import { checkRight, mapOf, own } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { memberTypes } from '../core/society/layout.ts';
import { AdminRoles } from '../core/society/records.ts';
import { checkCanGrant, rolesOf } from './admin-roles.ts';

type Context = Pick<MemberCall, 'db' | 'member' | 'society'>;

const roleMap = ({ db, member }: Context, permission_id: number) => mapOf(db, { ...member, permission_id });
const memberMap = ({ db, member }: Context, unit_status_id: number) =>
  mapOf(db, { ...member, role: 'user', unit_status_id });

/** Each permission is a value of its own, so that two people can change different ones. */
const versionOfForm = (values: Record<string, number | string>) => versionOf(values, Object.keys(values));

answer('admin', PERMISSION_LIST_URL, { permission: adminMay.seePermissionsAndPaymentMethods }, call => ({
  data: {
    unit_status: memberTypes.map(({ id, name }) => {
      const map = memberMap(call, id);
      return { id, name, permission: { data: JSON.stringify(map) }, version: versionOfForm(map) };
    }),
    roles: rolesOf(call).map(({ id, name }) => {
      const map = roleMap(call, id);
      return { id, name, data: JSON.stringify(map), version: versionOfForm({ ...map, name }) };
    }),
    ...permissionModules,
  },
}));

const rights = { permission: adminMay.changePermissions };

/** Permissions that were not posted keep their value. */
const postedMap = (ids: readonly number[], before: CompleteMap, posted: unknown) =>
  completeMap(ids, { ...before, ...(record(posted, 'The permissions') as CompleteMap) });

answer('admin', PERMISSION_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  const unit_status_id = choice(body.unit_status_id, memberTypes, 'Members');
  const before = memberMap(call, unit_status_id);
  const changes = edits(call, before, postedMap(permissionIds.user, before, body.permission));
  const data = JSON.stringify({ ...before, ...changes });
  db.run`
    insert into member_permissions (society_id, unit_status_id, data) values (${society.id}, ${unit_status_id}, ${data})
    on conflict (society_id, unit_status_id) do update set data = excluded.data`;
  return { message: 'Permissions saved.' };
});

answer('admin', PERMISSION_ROLE_SAVE_URL, rights, call => {
  const { db, society, member, body } = call;
  const before = id(body.id);
  if (before === unlimitedRole) throw new Refusal("This role may do everything. It can't be changed.");
  if (before === member.permission_id) throw new Refusal("You can't change your own role.");
  const role = before ? own(call, AdminRoles, before) : { name: '' };
  if (before) checkCanGrant(call, { permission_id: before });
  else checkRight(call, adminMay.addRole);

  const map = roleMap(call, before);
  const stored = { ...map, name: role.name };
  const posted = {
    ...postedMap(permissionIds.admin, map, body.permission),
    name: required(body.name, 'Role Name', 60),
  };
  const { name, ...permissions } = { ...stored, ...edits(call, stored, posted) };
  if (rolesOf(call).some(role => role.id !== before && role.name.toLowerCase() === name.toLowerCase()))
    throw new Refusal(`There is a role ${name} already. Please choose another name.`);
  const data = JSON.stringify(permissions);
  if (before) db.update(AdminRoles, before, { name, data });
  checkCanGrant(call, { permission_id: before || db.insert(AdminRoles, { society_id: society.id, name, data }) });
  return { message: before ? 'Role saved.' : 'Role added.' };
});
