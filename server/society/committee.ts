import type { Named } from '../../protocol/options.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { unlimitedRole } from '../../protocol/society/access.ts';
import {
  ADMIN_USER_DELETE_URL,
  ADMIN_USER_LIST_URL,
  ADMIN_USER_SAVE_URL,
  adminSaveMode,
  roleChange,
  SOCIETY_MEMBER_DD_LIST_URL,
  USER_ROLE_REQUIRED_INFO,
  USER_ROLE_SAVE,
  type AdminUser,
  type GrantableRights,
} from '../../protocol/society/committee.ts';
import { memberStatus } from '../../protocol/society/members.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, email, id, list, personalNumber, required, text } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { andInOwnWing, isActiveResident } from '../core/society/occupancy.ts';
import { isKnown } from '../core/society/people.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { wingNamesOf } from '../core/society/societies.ts';
import { canGrant, checkCanGrant, checkUnlimitedAdminRemains, rolesOf, type AdminRights } from './admin-roles.ts';
import { committeeSeatOf, editMembership, holderOf } from './holders.ts';
import { endMembership } from './past-members.ts';
import { memberOf, residentOf } from './residents.ts';

/** A committee membership has no unit of its own. The one shown is that of the resident with the same number. */
function committeeOf({ db, society, member }: MemberCall) {
  const users = db.all<AdminUser>`
    select admins.id, admins.first_name, admins.last_name, admins.country_code_1, admins.contact,
      iif(${member.role} = 'admin', admins.email, '') as email, admins.permission_id, admins.permission_wing_id, admins.status,
      coalesce(nullif(admins.image, ''), homes.image, '') as image,
      coalesce(admin_roles.name, '') as role_name,
      iif(admins.permission_wing_id, coalesce(limits.name, ''), 'All') as wing_name,
      coalesce(wings.name || ' ' || units.number, '') as flat_number
    from memberships as admins
    left join admin_roles on admin_roles.id = admins.permission_id
    left join wings as limits on limits.id = admins.permission_wing_id
    left join memberships as homes on homes.id = (
      select min(id) from memberships
      where contact = admins.contact and ${isKnown} and country_code_1 = admins.country_code_1
        and society_id = admins.society_id and ${isActiveResident})
    left join units on units.id = homes.unit_id left join wings on wings.id = units.wing_id
    where admins.society_id = ${society.id} and admins.role = 'admin'
    order by admins.first_name, admins.last_name`;
  return { total: users.length, users, message: 'No committee members yet.' };
}

/** The roles and wings that the caller can give to others. */
function grantableOf(call: MemberCall): GrantableRights {
  const { db, society, member } = call;
  const limit = member.permission_wing_id;
  const wings = wingNamesOf(db, society.id, limit);
  return {
    roles: rolesOf(call).filter(({ id }) => canGrant(call, rightsAs(id, limit))),
    wings: limit ? wings : [{ id: 0, name: 'All wings' }, ...wings],
  };
}

/** The unlimited role is never limited to a wing. */
const rightsAs = (permission_id: number, wing_id: number): AdminRights => ({
  permission_id,
  permission_wing_id: permission_id === unlimitedRole ? 0 : wing_id,
});

function readRights(call: MemberCall<AdminRights>): AdminRights {
  const { roles, wings } = grantableOf(call);
  const role = choice(id(call.body.permission_id), roles, 'Role');
  return rightsAs(role, role === unlimitedRole ? 0 : choice(id(call.body.permission_wing_id), wings, 'Wing'));
}

/** Role and wing are one value of the form: a role that somebody gives for one wing must not come to hold for all. */
const withGranted = <Seat extends AdminRights>(seat: Seat) => {
  const { permission_id, permission_wing_id } = seat;
  return { ...seat, granted: { permission_id, permission_wing_id } };
};
const formFields = ['first_name', 'last_name', 'country_code_1', 'contact', 'email', 'granted'] as const;

answer('admin', ADMIN_USER_LIST_URL, { permission: adminMay.seeAdmins }, call => {
  const committee = committeeOf(call);
  const users = committee.users.map(user => ({
    ...user,
    version: versionOf(withGranted(user), formFields),
    may_change: Number(canGrant(call, user)),
  }));
  return { data: { ...committee, users }, ...grantableOf(call) };
});
answer('user', ADMIN_USER_LIST_URL, { permission: residentMay.seeCommittee }, call => ({ data: committeeOf(call) }));

type Names = Pick<Membership, 'first_name' | 'last_name' | 'country_code_1' | 'contact' | 'email'>;

/** The active residents who are not on the committee yet, each number once. */
const candidatesOf = ({ db, society, member }: MemberCall) =>
  db.all<Named>`
    select min(homes.id) as id, trim(wings.name || ' ' || number || ' ' || first_name || ' ' || last_name) as name
    from memberships as homes join units on units.id = unit_id join wings on wings.id = wing_id
    where homes.society_id = ${society.id} and role = 'user' and homes.status = ${memberStatus.active} and contact <> ''
      ${andInOwnWing(member)}
      and (country_code_1, contact) not in (
        select country_code_1, contact from memberships where society_id = ${society.id} and role = 'admin')
    group by country_code_1, contact order by wing_id, floor, position`;

answer('admin', SOCIETY_MEMBER_DD_LIST_URL, { permission: adminMay.addAdminOrGatekeeper }, call => ({
  data: candidatesOf(call),
}));

const readNames = ({ body }: MemberCall<Names>): Names => ({
  first_name: required(body.first_name, 'First Name', 60),
  last_name: text(body.last_name, 'Last Name', 60),
  ...personalNumber(body),
  email: email(body.email),
});

type Appointee = Names & Pick<Membership, 'person_id'>;

/** Refuses a second committee membership: it would stay unnoticed when the first is deleted. */
function checkNotOnCommittee({ db, society }: MemberCall, person: Appointee) {
  if (committeeSeatOf(db, society.id, person)) throw new Refusal(`${person.contact} is on the committee already.`);
}

/** Adds a committee membership. The person's membership as a resident, if they have one, stays as it is. */
function appoint(call: MemberCall, person: Appointee, granted: AdminRights) {
  const { db, society, now } = call;
  const { person_id, first_name, last_name, country_code_1, email } = person;
  const contact = required(person.contact, 'Mobile Number');
  checkNotOnCommittee(call, person);
  const names = { first_name, last_name, country_code_1, contact, email };
  db.insert(Memberships, { society_id: society.id, role: 'admin', person_id, created_at: now, ...names, ...granted });
}

function change(call: MemberCall<AdminRights>, before: Membership, names?: Names) {
  checkCanGrant(call, before);
  const { granted, ...changes } = edits(call, withGranted(before), { ...names, granted: readRights(call) });
  const after = { ...before, ...changes, ...granted };
  if (after.permission_id !== before.permission_id || after.permission_wing_id !== before.permission_wing_id)
    checkNotSelf(call, before);
  const moved = editMembership(call, before, { ...changes, ...granted });
  checkUnlimitedAdminRemains(call);
  return moved;
}

function remove(call: MemberCall, before: Membership) {
  checkRight(call, adminMay.deleteAdminOrGatekeeper);
  checkNotSelf(call, before);
  checkCanGrant(call, before);
  endMembership(call, before);
  checkUnlimitedAdminRemains(call);
}

function checkNotSelf({ member }: MemberCall, before: Membership) {
  if (before.id === member.id)
    throw new Refusal("You can't change your own role or leave the committee. Please ask another committee member.");
}

/** Adding, changing and removing have a permission each, which the handlers check once they know the action. */
const rights = {
  permission: [adminMay.addAdminOrGatekeeper, adminMay.editAdminOrGatekeeper, adminMay.deleteAdminOrGatekeeper],
};

answer('admin', ADMIN_USER_SAVE_URL, rights, call => {
  const { body } = call;
  checkRight(call, id(body.id) ? adminMay.editAdminOrGatekeeper : adminMay.addAdminOrGatekeeper);
  if (id(body.id)) {
    const before = memberOf(call, 'admin', body.id);
    return { message: `Admin saved.${change(call, before, readNames(call))}` };
  }
  const mode = choice(body.status, Object.values(adminSaveMode), 'The way of adding');
  const people = mode === adminSaveMode.members ? readMembers(call) : [readPerson(call)];
  const granted = readRights(call);
  for (const person of people) appoint(call, person, granted);
  return { message: people.length === 1 ? 'Admin added.' : `${people.length} admins added.` };
});

function readPerson(call: MemberCall<Names>): Appointee {
  const names = readNames(call);
  return { ...names, person_id: holderOf(call.db, names) };
}

function readMembers(call: MemberCall<{ selectedItems: number[] }>): Appointee[] {
  const chosen = new Set(list(call.body.selectedItems, id, 'Members'));
  const offered = new Set(candidatesOf(call).map(member => member.id));
  if (!chosen.size || !chosen.isSubsetOf(offered)) throw new Refusal('Members: please choose from the list.');
  return [...chosen].map(one => memberOf(call, 'user', one));
}

answer('admin', ADMIN_USER_DELETE_URL, rights, call => {
  remove(call, memberOf(call, 'admin', call.body.id));
  return { message: 'Admin deleted.' };
});

answer('admin', USER_ROLE_REQUIRED_INFO, rights, grantableOf);

answer('admin', USER_ROLE_SAVE, rights, call => {
  const { body, db, society } = call;
  const { resident } = residentOf(call, body.id);
  if (resident.status !== memberStatus.active) throw new Refusal(`${resident.first_name} is not an active member.`);
  const before = committeeSeatOf(db, society.id, resident);
  if (choice(body.type_request, Object.values(roleChange), 'The request') === roleChange.remove) {
    if (!before) throw new Refusal(`${resident.first_name} has no admin role.`);
    remove(call, before);
    return { message: `${resident.first_name} has no admin role any more.` };
  }
  checkRight(call, before ? adminMay.editAdminOrGatekeeper : adminMay.addAdminOrGatekeeper);
  if (before) change(call, before);
  else appoint(call, resident, readRights(call));
  return { message: `${resident.first_name} has the role now.` };
});
