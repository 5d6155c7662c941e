import { palette } from '../../../protocol/palette.ts';
import { memberType } from '../../../protocol/society/members.ts';
import { gridStatus, type ByUnit } from '../../../protocol/unit-status.ts';
import { readWing, unitStatus, type Unit, type UnitLegend } from '../../../protocol/units.ts';
import type { ReadOnlyDatabase } from '../database/database.ts';
import { constant, sql, when, type Fragment } from '../database/sql.ts';
import { rawJson } from '../json.ts';
import type { WingRow } from './records.ts';

/** A quarter darker: the edge under a unit's box. */
const shadeOf = (color: string) =>
  color.replace(/\w\w/g, channel =>
    Math.round(parseInt(channel, 16) * 0.75)
      .toString(16)
      .padStart(2, '0'),
  );

export const legendEntry = (id: number, name: string, color: string): UnitLegend => ({
  id,
  name,
  box_bg_color: color,
  box_depth_color: shadeOf(color),
});

/** The statuses that a tap cycles through in a wing's set-up, in this order. */
export const unitLegend = [
  legendEntry(unitStatus.owner, 'Owner', palette.green),
  legendEntry(unitStatus.unsold, 'Unsold', palette.grey),
  legendEntry(unitStatus.rented, 'Rented', palette.amber),
  legendEntry(unitStatus.closed, 'Closed', palette.dark),
];

/** For grids that choose a unit for a member: units without a vacancy show as registered. */
export const memberLegend = [...unitLegend, legendEntry(gridStatus.registered, 'Registered', palette.indigo)];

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

/** The JSON of a wing's units by floor, as a column of a query on `wings`. A wing has none until it is set up. */
const floorsOf = (shownStatus: Fragment) => sql`(
  select '[' || coalesce(group_concat(floor_json), '') || ']' from (
    select json_group_array(
      json_object('id', id, 'number', number, 'floor', floor + 1, 'status', ${shownStatus})) as floor_json
    from (select id, floor, number, status from units where wing_id = wings.id order by floor, position) as units
    group by floor))`;

/** The database serializes the units: passing 5,000 of them through JavaScript takes several times as long. */
const wingsOf = <Floors>(db: ReadOnlyDatabase, society_id: number, wing_id: number, floors: Fragment) =>
  db.all<Omit<WingRow, 'society_id'> & { floor_info: Uint8Array }>`
    select id, name, total_floor, max_unit_per_floor, number_format, is_setup, is_custom, cast(${floors} as blob) as floor_info
    from wings where society_id = ${society_id} ${when(wing_id, sql`and id = ${wing_id}`)} order by id`.map(wing => ({
    ...wing,
    floor_info: rawJson<Floors>(wing.floor_info),
  }));

/** A society's wings to be sent, oldest first, with `floor_info` as JSON text; only one where `wing_id` is given. */
export const wingTextsOf = (db: ReadOnlyDatabase, society_id: number, wing_id = 0, shownStatus = sentStatus) =>
  wingsOf<string>(db, society_id, wing_id, sql`json_quote(${floorsOf(shownStatus)})`);

/** The same, for the responses that have `floor_info` as lists. */
export const wingListsOf = (db: ReadOnlyDatabase, society_id: number, wing_id = 0) =>
  wingsOf<Unit[][]>(db, society_id, wing_id, floorsOf(sentStatus));

/** A wing as the app reads it from a response. */
export const sentWing = (db: ReadOnlyDatabase, society_id: number, wing_id: number) =>
  readWing(JSON.parse(JSON.stringify(wingListsOf(db, society_id, wing_id)[0])));

/**
 * The unit's name, "A 101", which is also its invoice prefix. It is unique in a society, as wing names and a wing's unit
 * numbers are. It changes when the wing is renamed or renumbered.
 */
export const unitLabel = (db: ReadOnlyDatabase, unit_id: number | null): string =>
  db.value<string>`
    select wings.name || ' ' || units.number from units join wings on wings.id = wing_id
    where units.id = ${unit_id}` ?? '';
