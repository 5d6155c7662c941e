import { memberStatus, memberType } from '../../../protocol/society/members.ts';
import type { ByUnit } from '../../../protocol/unit-status.ts';
import { unitStatus } from '../../../protocol/units.ts';
import type { Database, ReadOnlyDatabase } from '../database/database.ts';
import { migration, table, types } from '../database/schema.ts';
import { constant, sql, when } from '../database/sql.ts';
import { rawJson } from '../json.ts';
import { Refusal } from '../refusal.ts';
import { Memberships, Units, type Membership, type UnitRow } from './records.ts';

/** The units that an active owner has beside the one they are registered on. */
export const ExtraUnits = table(
  'extra_units',
  { unit_id: types.of(Units), membership_id: types.of(Memberships, 'cascade') },
  { unique: ['unit_id'], indexes: ['membership_id'] },
);

/** Conditions on the table `memberships`, for queries that don't give it another name. */
export const isActive = sql`memberships.status = ${constant(memberStatus.active)}`;
export const isActiveResident = sql`memberships.role = 'user' and ${isActive}`;
export const isTenant = sql`memberships.unit_status_id = ${constant(memberType.tenant)}`;

/** For `unit_id in …`: the unit that a resident is registered on, and an owner's extra ones. */
export const unitsOfResident = ({ id, unit_id }: Pick<Membership, 'id' | 'unit_id'>) =>
  sql`(select ${unit_id} union all select unit_id from extra_units where membership_id = ${id})`;

export const isUnitOf = (db: ReadOnlyDatabase, resident: Membership, unit_id: number) =>
  !!db.value`select ${unit_id} in ${unitsOfResident(resident)}`;

/** For a query that joins `units`: keeps a committee member who is limited to a wing to its units. */
export const andInOwnWing = ({ permission_wing_id }: Membership) =>
  when(permission_wing_id, sql`and units.wing_id = ${permission_wing_id}`);

/** The membership ids of a unit's owner and tenant, 0 for none. */
export type Occupancy = { user_id: number; rent_user_id: number };

/**
 * The active owner and tenant of each unit, as JSON keyed by "unit_" and the unit's id. A unit without members has no
 * entry. A `wing_id` other than 0 limits the result to that wing.
 */
export function occupancyToSend(db: ReadOnlyDatabase, society_id: number, wing_id = 0) {
  const json = db.value<Uint8Array>`
    select cast('{' || coalesce(group_concat(
      concat('"unit_', unit_id, '":{"user_id":', owner, ',"rent_user_id":', tenant, '}')), '') || '}' as blob)
    from (
      select unit_id, max(iif(${isTenant}, id, 0)) as tenant, coalesce(
        max(iif(${isTenant}, null, id)),
        (select membership_id from extra_units where unit_id = memberships.unit_id), 0) as owner
      from memberships where society_id = ${society_id} and ${isActiveResident} and unit_id is not null
      group by unit_id
      union all
      select extra_units.unit_id, 0, membership_id
      from units join extra_units on unit_id = units.id
      where society_id = ${society_id} and not exists (
        select 1 from memberships where unit_id = extra_units.unit_id and ${isActiveResident}))
    ${when(wing_id, sql`where unit_id in (select id from units where wing_id = ${wing_id})`)}`!;
  return rawJson<ByUnit<Occupancy>>(json);
}

/** The active owner and tenant of one unit. The owner may be registered on another unit. */
export const occupantsOf = (db: ReadOnlyDatabase, { id }: Pick<UnitRow, 'id'>) =>
  db.one<Occupancy>`
    select
      coalesce(max(iif(${isTenant}, null, id)), (select membership_id from extra_units where unit_id = ${id}), 0)
        as user_id,
      coalesce(max(iif(${isTenant}, id, null)), 0) as rent_user_id
    from memberships where unit_id = ${id} and ${isActiveResident}`!;

/** The household that lives in a unit: its tenant, else its owner. What the committee enters for the unit is theirs. */
export function householdOf(db: ReadOnlyDatabase, unit_id: number | null): Membership | undefined {
  if (!unit_id) return undefined;
  const { user_id, rent_user_id } = occupantsOf(db, { id: unit_id });
  return db.find(Memberships, { id: rent_user_id || user_id });
}

/** Refuses a new owner or tenant where the unit has no room for one. Only a rented unit has both. */
export function checkVacancy(db: ReadOnlyDatabase, unit: UnitRow, type: number) {
  const { user_id, rent_user_id } = occupantsOf(db, unit);
  if (unit.status === unitStatus.noUnit) throw new Refusal('There is no unit at this place.');
  if (unit.status === unitStatus.closed) throw new Refusal('This unit is closed.');
  if (type === memberType.tenant) {
    if (unit.status !== unitStatus.rented) throw new Refusal('This unit takes no tenant: it is not marked as rented.');
    if (rent_user_id) throw new Refusal('Rented person already registered on this unit.');
  } else if (user_id) throw new Refusal('Owner person already registered on this unit.');
}

/** The same, and the unit is theirs: an unsold one is sold once it has an owner. */
export function moveIn(db: Database, unit: UnitRow, type: number) {
  checkVacancy(db, unit, type);
  if (unit.status === unitStatus.unsold) db.update(Units, unit.id, { status: unitStatus.owner });
}

migration('2026-12-27 sold units', {
  run: db => db.run`
    update units set status = ${unitStatus.owner}
    where status = ${unitStatus.unsold} and id in (
      select unit_id from memberships where ${isActiveResident} union select unit_id from extra_units)`,
});

/** Joins to `units` who lives there: the tenant, else the owner, who may be registered on another unit. */
export const joinHolder = sql`
  left join memberships as holder on holder.id = coalesce(
    (select id from memberships where unit_id = units.id and ${isActiveResident} order by ${isTenant} desc limit 1),
    (select membership_id from extra_units where unit_id = units.id))`;
