import type { Named } from '../../protocol/options.ts';
import { unlimitedRole } from '../../protocol/society/access.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { rightsOf } from '../core/requests/rights.ts';
import { isActive } from '../core/society/occupancy.ts';
import type { Membership } from '../core/society/records.ts';

type Context = Pick<MemberCall, 'db' | 'member' | 'society'>;

/** A committee member's role, and the wing that they are limited to. */
export type AdminRights = Pick<Membership, 'permission_id' | 'permission_wing_id'>;

/** Whether the caller has all of these rights. Nobody may give, change or take away rights that they lack themselves. */
export function canGrant({ db, member }: Context, rights: Partial<AdminRights>) {
  const mine = rightsOf(db, member);
  const theirs = rightsOf(db, { ...member, ...rights });
  const hasPermissions = Object.entries(theirs.map).every(([key, value]) => value <= mine.map[key]);
  return hasPermissions && (!member.permission_wing_id || mine.pwid === theirs.pwid);
}

export function checkCanGrant(call: Context, rights: Partial<AdminRights>) {
  if (!canGrant(call, rights)) throw new Refusal("You can't give or change rights that you don't have yourself.");
}

export const rolesOf = ({ db, society }: Context) =>
  db.all<Named>`
    select id, name from admin_roles where society_id = ${society.id} or id = ${unlimitedRole} order by id`;

export function checkUnlimitedAdminRemains({ db, society }: Pick<Context, 'db' | 'society'>) {
  const left = db.one`
    select id from memberships
    where society_id = ${society.id} and role = 'admin' and ${isActive} and person_id is not null
      and permission_id = ${unlimitedRole} and permission_wing_id = 0`;
  if (!left) throw new Refusal('The society needs at least one committee member who may do everything.');
}
