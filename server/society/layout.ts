import type { Unit, UnitLegend, Wing } from '../../protocol/units.ts';
import type { Database } from '../core/database.ts';
import type { UnitRow, WingRow } from '../core/records.ts';

const entry = (id: number, name: string, box_bg_color: string, box_depth_color: string): UnitLegend => ({
  id,
  name,
  box_bg_color,
  box_depth_color,
});

/** What a unit can be. The set-up of a wing goes through exactly these, in this order. */
export const unitLegend = [
  entry(1, 'Owner', '#3F9D63', '#2F7D4D'),
  entry(2, 'Unsold', '#7C8299', '#646A80'),
  entry(3, 'Rented', '#CF7A1C', '#A86115'),
  entry(4, 'Closed', '#B4B8C6', '#979CAD'),
];

/** Where units are chosen for somebody, those that have their people are marked. */
export const memberLegend = [...unitLegend, entry(14, 'Registered', '#5A6BD8', '#4553B0')];

/** The wings of a society with their grids, in the order in which they were made; one alone where an id is given. */
export function wingsOf(db: Database, society_id: number, wing_id = 0): Wing[] {
  const wings = db.all<WingRow>`
    select * from wings where society_id = ${society_id} and (${wing_id} = 0 or id = ${wing_id}) order by id`;
  const units = db.all<UnitRow>`
    select * from units where society_id = ${society_id} and (${wing_id} = 0 or wing_id = ${wing_id})`;
  const taken = new Set(
    db.all`
      select distinct wing_id from units join memberships on memberships.unit_id = units.id
      where units.society_id = ${society_id}`.map(found => found.wing_id),
  );
  const grids = new Map(
    wings.map(({ id, total_floor }) => [id, Array.from({ length: total_floor }, (): Unit[] => [])]),
  );
  for (const { id, wing_id, floor, position, number, status } of units) {
    const row = grids.get(wing_id)?.[floor];
    if (row) row[position] = { id, number, floor: floor + 1, status };
  }
  return wings.map(wing => ({
    ...wing,
    floor_info: grids.get(wing.id)!,
    is_reset: wing.is_setup && !taken.has(wing.id) ? 1 : 0,
  }));
}

/** The unit's name as everybody says it: "A 101". */
export const unitLabel = (db: Database, unit_id: number | null): string =>
  db.one`
    select wings.name || ' ' || units.number as label from units join wings on wings.id = wing_id
    where units.id = ${unit_id}`?.label ?? '';
