import type { UnitLegend } from '../../protocol/units.ts';
import type { Database } from './database.ts';
import type { WingRow } from './records.ts';
import { sql, when } from './sql.ts';

const entry = (id: number, name: string, box_bg_color: string, box_depth_color: string): UnitLegend => ({
  id,
  name,
  box_bg_color,
  box_depth_color,
});

/** What a unit can be. The set-up of a wing goes through exactly these, in this order. */
export const unitLegend = [
  entry(1, 'Owner', '#2A7F4B', '#1F6139'),
  entry(2, 'Unsold', '#6B7189', '#54596D'),
  entry(3, 'Rented', '#B05F0C', '#884909'),
  entry(4, 'Closed', '#3B4054', '#282C3C'),
];

/** Where units are chosen for somebody, those that have their people are marked. */
export const memberLegend = [...unitLegend, entry(14, 'Registered', '#5A6BD8', '#4553B0')];

/** What somebody can be on a unit; a rented one has both. */
export const memberTypes = [
  { id: 1, name: 'Owner', box_bg_color: unitLegend[0].box_bg_color },
  { id: 3, name: 'Tenant', box_bg_color: unitLegend[2].box_bg_color },
];
export const memberTypeOf = (unit_status_id: number) => memberTypes.find(type => type.id === unit_status_id)!;

/**
 * The wings of a society in the order in which they were made; one alone where an id is given. Each grid is the JSON
 * text that `readWing` takes: the quick way to send a large society.
 */
export function wingTextsOf(db: Database, society_id: number, wing_id = 0) {
  const wanted = sql`from wings where society_id = ${society_id} ${when(wing_id, sql`and id = ${wing_id}`)}`;
  const wings = db.all<WingRow>`select * ${wanted} order by id`;
  const floors = db.all<{ wing_id: number; floor: number; units: string }>`
    select wing_id, floor, json_group_array(
      json_object('id', id, 'number', number, 'floor', floor + 1, 'status', status)) as units
    from (
      select id, wing_id, floor, number, status from units
      where wing_id in (select id ${wanted})
      order by wing_id, floor, position)
    group by wing_id, floor`;
  const grids = new Map(wings.map(({ id, total_floor }) => [id, Array.from({ length: total_floor }, () => '[]')]));
  for (const { wing_id, floor, units } of floors) {
    const grid = grids.get(wing_id)!;
    if (grid[floor]) grid[floor] = units;
  }
  return wings.map(wing => ({ ...wing, floor_info: `[${grids.get(wing.id)!.join()}]` }));
}

/** The unit's name as everybody says it: "A 101". */
export const unitLabel = (db: Database, unit_id: number | null): string =>
  db.value<string>`
    select wings.name || ' ' || units.number from units join wings on wings.id = wing_id
    where units.id = ${unit_id}` ?? '';
