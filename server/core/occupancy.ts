import type { ByUnit } from '../../protocol/unit-status.ts';
import type { Database } from './database.ts';
import { rawJson } from './json.ts';
import { Memberships, Units, type UnitRow } from './records.ts';
import { Refusal } from './refusal.ts';
import { table, types } from './schema.ts';
import { sql, when } from './sql.ts';

/** The units that an active owner has beside the one they are registered on. */
export const ExtraUnits = table(
  'extra_units',
  { unit_id: types.of(Units), membership_id: types.of(Memberships, 'cascade') },
  { unique: ['unit_id'], indexes: ['membership_id'] },
);

/** The membership ids of a unit's owner and tenant, 0 for none. */
export type Occupancy = { user_id: number; rent_user_id: number };

/**
 * Who has which unit, by "unit_" and its id, as JSON; in one wing where one is given. A unit without people has
 * no entry, and only active members occupy.
 */
const occupancyJsonOf = (db: Database, society_id: number, wing_id: number): Uint8Array =>
  db.value<Uint8Array>`
    select cast('{' || coalesce(group_concat(
      concat('"unit_', unit_id, '":{"user_id":', owner, ',"rent_user_id":', tenant, '}')), '') || '}' as blob)
    from (
      select unit_id, max(iif(unit_status_id = 3, id, 0)) as tenant, coalesce(
        max(iif(unit_status_id = 3, null, id)),
        (select membership_id from extra_units where unit_id = memberships.unit_id), 0) as owner
      from memberships where society_id = ${society_id} and role = 'user' and status = 1 and unit_id is not null
      group by unit_id
      union all
      select extra_units.unit_id, 0, membership_id
      from extra_units cross join memberships on id = membership_id
      where society_id = ${society_id} and not exists (
        select 1 from memberships where unit_id = extra_units.unit_id and role = 'user' and status = 1))
    ${when(wing_id, sql`where unit_id in (select id from units where wing_id = ${wing_id})`)}`!;

export const occupancyOf = (db: Database, society_id: number, wing_id = 0): ByUnit<Occupancy> =>
  JSON.parse(Buffer.from(occupancyJsonOf(db, society_id, wing_id)).toString());

export const occupancyToSend = (db: Database, society_id: number, wing_id = 0) =>
  rawJson<ByUnit<Occupancy>>(occupancyJsonOf(db, society_id, wing_id));

/** The same for one unit. */
export const occupantsOf = (db: Database, { id }: Pick<UnitRow, 'id'>) =>
  db.one<Occupancy>`
    select
      coalesce(max(iif(unit_status_id = 3, null, id)), (select membership_id from extra_units where unit_id = ${id}), 0)
        as user_id,
      coalesce(max(iif(unit_status_id = 3, id, null)), 0) as rent_user_id
    from memberships where unit_id = ${id} and role = 'user' and status = 1`!;

/** Refuses another owner (1) or tenant (3) where a unit has no place for one: only a rented unit has two. */
export function checkPlace(db: Database, unit: UnitRow, unit_status_id: number) {
  const { user_id, rent_user_id } = occupantsOf(db, unit);
  const isRented = unit.status === 3;
  const isTenant = unit_status_id === 3;
  if (unit.status === 4) throw new Refusal('This unit is closed.');
  if (isTenant && !isRented) throw new Refusal('This unit takes no tenant: it is not marked as rented.');
  if (rent_user_id && (isTenant || !isRented)) throw new Refusal('Rented person already registered on this unit.');
  if (user_id && !isTenant) throw new Refusal('Owner person already registered on this unit.');
}
