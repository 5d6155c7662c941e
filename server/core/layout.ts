import { memberType } from '../../protocol/society/members.ts';
import { gridStatus, type ByUnit } from '../../protocol/unit-status.ts';
import { unitStatus, type UnitLegend } from '../../protocol/units.ts';
import type { ReadOnlyDatabase } from './database.ts';
import type { WingRow } from './records.ts';
import { constant, sql, when } from './sql.ts';

export const legendEntry = (id: number, name: string, box_bg_color: string, box_depth_color: string): UnitLegend => ({
  id,
  name,
  box_bg_color,
  box_depth_color,
});

/** The statuses that a tap cycles through in a wing's set-up, in this order. */
export const unitLegend = [
  legendEntry(unitStatus.owner, 'Owner', '#2A7F4B', '#1F6139'),
  legendEntry(unitStatus.unsold, 'Unsold', '#6B7189', '#54596D'),
  legendEntry(unitStatus.rented, 'Rented', '#B05F0C', '#884909'),
  legendEntry(unitStatus.closed, 'Closed', '#3B4054', '#282C3C'),
];

/** For grids that choose a unit for a member: units without a vacancy show as registered. */
export const memberLegend = [...unitLegend, legendEntry(gridStatus.registered, 'Registered', '#5A6BD8', '#4553B0')];

export const memberTypes = [
  { id: memberType.owner, name: 'Owner', box_bg_color: unitLegend[0].box_bg_color },
  { id: memberType.tenant, name: 'Tenant', box_bg_color: unitLegend[2].box_bg_color },
];
export const memberTypeOf = (unit_status_id: number) => memberTypes.find(type => type.id === unit_status_id)!;

/** Rows as the grids take them, keyed by "unit_" and the unit's id. */
export const byUnit = <Entry extends { unit_id: number }>(rows: readonly Entry[]): ByUnit<Omit<Entry, 'unit_id'>> =>
  Object.fromEntries(rows.map(({ unit_id, ...entry }) => [`unit_${unit_id}`, entry]));

/** The app's grids draw only closed units as gaps, so that is how a cell without a unit is sent. */
const sentStatus = sql`iif(status = ${constant(unitStatus.noUnit)}, ${constant(unitStatus.closed)}, status)`;

/**
 * A society's wings as the app gets them, oldest first; only one where `wing_id` is given. Each grid is JSON text, which
 * is much faster to send for a large society. `readWing` parses it.
 */
export function wingTextsOf(db: ReadOnlyDatabase, society_id: number, wing_id = 0, shownStatus = sentStatus) {
  const wanted = sql`from wings where society_id = ${society_id} ${when(wing_id, sql`and id = ${wing_id}`)}`;
  const wings = db.all<Omit<WingRow, 'society_id'>>`
    select id, name, total_floor, max_unit_per_floor, number_format, is_setup, is_custom ${wanted} order by id`;
  const floors = db.all<{ wing_id: number; floor: number; units: string }>`
    select wing_id, floor, json_group_array(
      json_object('id', id, 'number', number, 'floor', floor + 1, 'status', ${shownStatus})) as units
    from (
      select id, wing_id, floor, number, status from units
      where wing_id in (select id ${wanted})
      order by wing_id, floor, position) as units
    group by wing_id, floor`;
  const grids = new Map(wings.map(({ id, total_floor }) => [id, Array.from({ length: total_floor }, () => '[]')]));
  for (const { wing_id, floor, units } of floors) {
    const grid = grids.get(wing_id)!;
    if (grid[floor]) grid[floor] = units;
  }
  return wings.map(wing => ({ ...wing, floor_info: `[${grids.get(wing.id)!.join()}]` }));
}

/**
 * The unit's name, "A 101", which is also its invoice prefix. It is unique in a society, as wing names and a wing's unit
 * numbers are. It changes when the wing is renamed or renumbered.
 */
export const unitLabel = (db: ReadOnlyDatabase, unit_id: number | null): string =>
  db.value<string>`
    select wings.name || ' ' || units.number from units join wings on wings.id = wing_id
    where units.id = ${unit_id}` ?? '';
