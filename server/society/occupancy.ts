import type { ByUnit } from '../../protocol/unitstatus.ts';
import type { Database } from '../core/database.ts';
import { table } from '../core/database.ts';
import { types, type UnitRow } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';

/** The units that an owner has beside the one they are registered on. */
table(
  'extra_units',
  { unit_id: 'integer primary key references units on delete cascade', membership_id: types.of('memberships') },
  'membership_id',
);

/** The membership ids of a unit's owner and tenant, 0 for none. */
export type Occupancy = { user_id: number; rent_user_id: number };

/**
 * Who has which unit, by "unit_" and its id; a unit without people has no entry. Only active members occupy, and
 * whoever is registered on a unit as its owner comes before somebody who has it as an extra one.
 */
export function occupancyOf(db: Database, society_id: number): ByUnit<Occupancy> {
  // Three lists as texts arrive several times faster than a record for each unit.
  const { units, members, kinds } = db.one`
    select json_group_array(unit_id) as units, json_group_array(id) as members, json_group_array(kind) as kinds
    from (
      select extra_units.unit_id, memberships.id, 1 as kind
      from extra_units join memberships on memberships.id = membership_id
      where society_id = ${society_id} and role = 'user' and status = 1 and unit_status_id = 1
      union all
      select unit_id, id, unit_status_id
      from memberships where society_id = ${society_id} and role = 'user' and status = 1 and unit_id is not null)`!;
  const [unitIds, memberIds, kindIds]: number[][] = [units, members, kinds].map(text => JSON.parse(text));
  const occupied: ByUnit<Occupancy> = {};
  unitIds.forEach((unit_id, at) => {
    const entry = (occupied[`unit_${unit_id}`] ??= { user_id: 0, rent_user_id: 0 });
    entry[kindIds[at] === 3 ? 'rent_user_id' : 'user_id'] = memberIds[at];
  });
  return occupied;
}

export const occupantsOf = (db: Database, { id, society_id }: UnitRow): Occupancy =>
  occupancyOf(db, society_id)[`unit_${id}`] ?? { user_id: 0, rent_user_id: 0 };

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
