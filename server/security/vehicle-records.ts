import { palette } from '../../protocol/palette.ts';
import type { VehicleChip } from '../../protocol/security/vehicles.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { sql, when, type Fragment } from '../core/database/sql.ts';
import { memberTypes } from '../core/society/layout.ts';
import { joinHolder } from '../core/society/occupancy.ts';
import { Memberships, Societies, Units } from '../core/society/records.ts';

/** The first is the default of the forms. Stored vehicles refer to the ids, so an entry is never removed. */
export const vehicleTypes = [
  { id: 1, name: 'Car', icon: 'car', vcolor: palette.blue },
  { id: 2, name: 'Bike', icon: 'motorcycle', vcolor: palette.amber },
  { id: 3, name: 'Scooter', icon: 'scooter', vcolor: palette.green },
  { id: 4, name: 'Rickshaw', icon: 'rickshaw', vcolor: palette.purple },
  { id: 5, name: 'Truck', icon: 'truck', vcolor: palette.grey },
];
export const vehicleTypeOf = (id: number) => vehicleTypes.find(type => type.id === id) ?? vehicleTypes[0];

/** The register shows a unit's vehicles together, but each belongs to one household, and leaves with it. */
export const Vehicles = table(
  'vehicles',
  {
    id: types.id,
    society_id: types.of(Societies),
    unit_id: types.of(Units),
    resident_id: types.maybe(Memberships, 'cascade'),
    vt_id: types.integerOr(vehicleTypes[0].id),
    number: types.text,
    /** `plateOf(number)`, which searches compare. */
    plate: types.text,
    sticker_number: types.text,
    parking_allotment: types.text,
    note: types.text,
  },
  { unique: ['unit_id, plate'], indexes: ['society_id, vt_id, plate, unit_id', 'resident_id'] },
);
export type VehicleRow = Row<typeof Vehicles>;

/** A registration number without what people write differently: "mh 12-ab 1234" is "MH12AB1234". */
export const plateOf = (number: string) => number.toUpperCase().replace(/[^\p{L}\p{N}]/gu, '');

export function chipOf({ vt_id, number }: { vt_id: number; number: string }): VehicleChip {
  const { icon, vcolor } = vehicleTypeOf(vt_id);
  return { number, icon, vcolor };
}

/** A unit's vehicles, oldest first. */
export const vehiclesOf = (db: ReadOnlyDatabase, unit_id: number | null) =>
  db.all<{
    vt_id: number;
    number: string;
  }>`select vt_id, number from vehicles where unit_id = ${unit_id} order by id`.map(chipOf);

/** How many vehicles a society, or one of its wings, has of each type that it has at all. */
export const vehicleTotalsOf = (db: ReadOnlyDatabase, society_id: number, wing_id = 0) =>
  db.all<{ vt_id: number; total: number }>`
    select vt_id, count(*) as total from vehicles
    where society_id = ${society_id} ${when(wing_id, sql`and unit_id in (select id from units where wing_id = ${wing_id})`)}
    group by vt_id order by vt_id`.map(({ vt_id, total }) => {
    const { name, icon } = vehicleTypeOf(vt_id);
    return { name, icon, total };
  });

const chips = JSON.stringify(
  Object.fromEntries(vehicleTypes.map(({ id, icon, vcolor }) => [`t${id}`, { icon, vcolor }])),
);

/** Joins to `units` and `vehicles` whose vehicle it is. One that is nobody's counts as that of who lives there. */
export const joinVehicleOwner = sql`
  ${joinHolder} left join memberships as owner on owner.id = coalesce(vehicles.resident_id, holder.id)`;

/**
 * The people with vehicles in the units that meet a condition on `units`, in the order of the grid. Landlord and tenant
 * have a row each. With a `plate`, only who has a vehicle that contains it. The rows come as the JSON text of
 * `VehicleOwner[]`, which is much faster to send for a large wing.
 */
export function vehicleOwnersOf(db: ReadOnlyDatabase, units: Fragment, showsNumbers: boolean, plate = '') {
  const [owner, tenant] = memberTypes;
  return db.one<{ count: number; json: Uint8Array }>`
    select count(*) as count, cast(json_group_array(json(row) order by wing_id, floor, position, id) as blob) as json
    from (
      select wing_id, floor, position, min(vehicles.id) as id, json_object(
        'id', min(vehicles.id), 'unit_id', units.id, 'wing_id', wing_id, 'show_number', wings.name || ' ' || units.number,
        'first_name', coalesce(owner.first_name, ''), 'last_name', coalesce(owner.last_name, ''),
        'image', coalesce(owner.image, ''),
        'country_code_1', ${showsNumbers ? sql`coalesce(owner.country_code_1, '')` : sql`''`},
        'contact', ${showsNumbers ? sql`coalesce(owner.contact, '')` : sql`''`},
        'box_bg_color', iif(owner.unit_status_id = ${tenant.id}, ${tenant.box_bg_color}, ${owner.box_bg_color}),
        'vehicle', json_group_array(
          json_set(${chips} -> ('t' || vt_id), '$.number', vehicles.number) order by vehicles.id)) as row
      from units cross join wings on wings.id = wing_id cross join vehicles on vehicles.unit_id = units.id
        ${joinVehicleOwner}
      where ${units} group by units.id, owner.id having max(instr(plate, ${plate})) > 0)`!;
}
