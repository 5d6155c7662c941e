import {
  completeMap,
  defaultMaps,
  forAllWings,
  is_permission_check,
  permissionIds,
  permissionName,
  type CompleteMap,
} from '../../../protocol/permissions.ts';
import { unlimitedRole } from '../../../protocol/society/access.ts';
import type { ReadOnlyDatabase } from '../database/database.ts';
import type { Row, TableWith } from '../database/schema.ts';
import { nameOf, sql, when, type Fragment } from '../database/sql.ts';
import { gone, Refusal } from '../refusal.ts';
import { isActive } from '../society/occupancy.ts';
import { AdminRoles, MemberPermissions, type Membership, type Society, type UnitRow } from '../society/records.ts';
import { id } from './read.ts';

/** A member's complete permission map, and the wing that a committee member is limited to ("0" = none). */
export function rightsOf(db: ReadOnlyDatabase, member: Membership): { map: CompleteMap; pwid: string } {
  const map = mapOf(db, member);
  const limit = member.role === 'admin' ? member.permission_wing_id : 0;
  return { map: limit ? { ...map, ...completeMap(forAllWings, 0) } : map, pwid: String(limit) };
}

/** The map of the member's role, without a limit to a wing. */
export function mapOf(db: ReadOnlyDatabase, member: Membership) {
  const { role, permission_id } = member;
  if (role === 'admin' && permission_id === unlimitedRole) return completeMap(permissionIds.admin, 1);
  const stored = storedMap(db, member);
  return stored ? completeMap(permissionIds[role], JSON.parse(stored.data)) : defaultMaps[role];
}

function storedMap(db: ReadOnlyDatabase, { role, permission_id, society_id, unit_status_id }: Membership) {
  if (role === 'admin') return db.find(AdminRoles, { id: permission_id });
  if (role === 'user') return db.find(MemberPermissions, { society_id, unit_status_id });
}

export function isDenied(db: ReadOnlyDatabase, member: Membership, permission?: number | readonly number[]) {
  if (permission === undefined) return false;
  const { map, pwid } = rightsOf(db, member);
  return is_permission_check(map, permission, pwid);
}

export const notAllowed = 'You are not allowed to do this.';

/** Runs for every endpoint's `permission`. A handler calls it again where one of its actions needs a particular one. */
export function checkRight(
  { db, member }: { db: ReadOnlyDatabase; member: Membership },
  permission?: number | readonly number[],
) {
  if (!isDenied(db, member, permission)) return;
  const missing = [permission ?? []].flat();
  if (missing.every(id => forAllWings.includes(id))) checkAllWings(member);
  const names = missing.flatMap(id => permissionName(member.role, id) ?? []).map(name => `"${name}"`);
  throw new Refusal(names.length ? `${notAllowed} It needs the permission ${names.join(' or ')}.` : notAllowed);
}

type SocietyTable = TableWith<{ id: number; society_id: number | null }>;
type Caller = { db: ReadOnlyDatabase; society: Society; member?: Membership };

/**
 * A condition on a table of the society's records: those that are the caller's. Of records with a `resident_id`, which
 * belong to one household, residents have only their own: neither those of the unit's other party nor of its next one.
 */
export const ownRows = ({ society, member }: Omit<Caller, 'db'>, table: SocietyTable): Fragment => sql`
  ${nameOf(table)}.society_id = ${society.id} ${when(
    member?.role === 'user' && 'resident_id' in table.columns,
    sql`and ${nameOf(table)}.resident_id = ${member?.id ?? 0}`,
  )}`;

/** The caller's record with a posted id, see `ownRows`. Anybody else's is refused as if it did not exist. */
export const own = <T extends SocietyTable>(call: Caller, table: T, posted: unknown): Row<T> =>
  call.db.one<Row<T>>`select * from ${nameOf(table)} where id = ${id(posted)} and ${ownRows(call, table)}` ?? missing();

/** The record that a save edits, or nothing when it adds one. Checks the permission for whichever it is. */
export function edited<T extends SocietyTable>(
  call: { db: ReadOnlyDatabase; society: Society; member: Membership; body: { id: unknown } },
  table: T,
  [toAdd, toEdit]: readonly [number, number],
) {
  const isEdit = id(call.body.id) > 0;
  checkRight(call, isEdit ? toEdit : toAdd);
  return isEdit ? own(call, table, call.body.id) : undefined;
}

const missing = (): never => {
  throw gone();
};

/**
 * Whether a committee member's wing limit allows a change that concerns these wings; none stands for all of them. Records
 * tell it to the app as `may_change`, so that nothing is offered that would be refused.
 */
export const reaches = ({ role, permission_wing_id: limit }: Membership, wing_ids: readonly number[]) =>
  role !== 'admin' || !limit || (wing_ids.length > 0 && wing_ids.every(id => id === limit));

/** Refuses a committee member who is limited to another wing. */
export function checkWing(member: Membership, ...wing_ids: number[]) {
  if (!reaches(member, wing_ids)) throw new Refusal('You are not allowed to do this for another wing.');
}

/** Refuses a committee member who is limited to a wing a change that holds for all wings. */
export function checkAllWings(member: Membership) {
  if (!reaches(member, [])) throw new Refusal('Only a committee member of all wings may do this.');
}

/** The active committee members by name; with a `permission`, only those who have it. */
export const committeeOf = (db: ReadOnlyDatabase, society_id: number, permission?: number) =>
  db.all<Membership>`
    select * from memberships where society_id = ${society_id} and role = 'admin' and ${isActive}
    order by first_name, last_name, id`.filter(member => !isDenied(db, member, permission));

/** The ids of the committee members who have all of these permissions in the wing of a unit or another record. */
export const committeeFor = (
  db: ReadOnlyDatabase,
  { society_id, wing_id }: Pick<UnitRow, 'society_id' | 'wing_id'>,
  ...permissions: number[]
) =>
  committeeOf(db, society_id)
    .filter(member => reaches(member, [wing_id]) && !permissions.some(permission => isDenied(db, member, permission)))
    .map(({ id }) => id);
