import type { Role } from '../../protocol/endpoint.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { sql, when } from '../core/database/sql.ts';
import { outdated } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { checkWing, own } from '../core/requests/rights.ts';
import { hasNumber, isNamed, unitsNamed } from '../core/society/finding.ts';
import { andInOwnWing, isActiveResident, unitsOfResident } from '../core/society/occupancy.ts';
import { Memberships, Units, type Membership, type UnitRow } from '../core/society/records.ts';

type Context = Pick<MemberCall, 'society' | 'member'> & { db: ReadOnlyDatabase };

const memberIsGone = 'This member no longer exists.';

/** Committee and guards see every member's number, others only where the society doesn't hide them. */
export const showsNumbers = ({ society, member }: Omit<Context, 'db'>) =>
  member.role === 'admin' || member.role === 'visitor' || society.contact_hide !== 0;

/** For a query on `memberships`: a member's number with its country code, or empty texts for whoever may not see it. */
export const numberColumns = (viewer: Omit<Context, 'db'>) =>
  showsNumbers(viewer) ? sql`country_code_1, contact` : sql`'' as country_code_1, '' as contact`;

/**
 * For a query on `memberships` with their units and wings: whether a search finds a member by their unit, name or number,
 * or by the row that shows them, as "A 302 Asha Rao". It doesn't match numbers that the viewer may not see.
 */
export const isFound = (viewer: Omit<Context, 'db'>, search: string) => sql`(
  unit_id in ${unitsNamed(viewer.society.id, search)} or ${isNamed(search)}
  ${when(showsNumbers(viewer), sql`or ${hasNumber(search)}`)}
  or instr(lower(concat_ws(' ', wings.name, units.number, first_name, last_name)), lower(${search})))`;

/** The unit with a posted id. Refuses a committee member who is limited to another wing. */
export function unitOf(call: Context, posted: unknown): UnitRow {
  const unit = own(call, Units, posted);
  checkWing(call.member, unit.wing_id);
  return unit;
}

/** The society's member of this role with a posted id. */
export function memberOf({ db, society }: Context, role: Role, posted: unknown): Membership {
  const found = db.find(Memberships, { id: id(posted), society_id: society.id, role });
  if (!found) throw outdated(memberIsGone);
  return found;
}

export type ResidentWithUnit = { resident: Membership; unit: UnitRow };

/** The owner or tenant with a posted id, and their unit. Residents find only active members. */
export function residentOf(call: Context, posted: unknown): ResidentWithUnit {
  const resident = memberOf(call, 'user', posted);
  if (call.member.role === 'user' && resident.status !== memberStatus.active) throw outdated(memberIsGone);
  return { resident, unit: unitOf(call, resident.unit_id) };
}

/** The ids of a resident's units, an owner's extra ones among them, as far as the caller may see them. */
export const unitIdsOf = ({ db, member }: Context, resident: Membership) =>
  db.all<{ id: number }>`
    select id from units where id in ${unitsOfResident(resident)} ${andInOwnWing(member)} order by id`.map(
    ({ id }) => id,
  );

/** A tenant for an owner, and the reverse. */
export const otherType = (type: number) => (type === memberType.tenant ? memberType.owner : memberType.tenant);

/**
 * Counts the active members and the people who live in their units: the tenant's household where there is one, else the
 * owner's. The `max` picks the tenant, because SQLite takes the other columns from the row that has the maximum.
 */
export const headCountOf = (db: ReadOnlyDatabase, society_id: number, wing_id = 0) =>
  db.one<{ members: number; adults: number; children: number }>`
    select coalesce(sum(members), 0) as members, coalesce(sum(member_count), 0) as adults,
      coalesce(sum(child_member_count), 0) as children
    from (
      select count(*) as members, max(unit_status_id), member_count, child_member_count
      from memberships
      where society_id = ${society_id} and ${isActiveResident} and unit_id is not null
        ${when(wing_id, sql`and (select wing_id from units where id = unit_id) = ${wing_id}`)}
      group by unit_id)`!;
