import { palette } from '../../protocol/palette.ts';
import type { VehicleChip } from '../../protocol/security/vehicles.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { memberTypes } from '../core/society/layout.ts';
import { joinHolder } from '../core/society/occupancy.ts';
import { Memberships, Societies, Units } from '../core/society/records.ts';
import { table, types } from '../core/database/schema.ts';
import { sql, when, type Fragment } from '../core/database/sql.ts';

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

/**
 * The units that meet a condition on `units` and have vehicles, each with its resident, in the order of the grid. They
 * come as the JSON text of `VehicleOwner[]`, which is much faster to send for a large wing.
 */
export function vehicleOwnersOf(db: ReadOnlyDatabase, units: Fragment, showsNumbers: boolean) {
  const [owner, tenant] = memberTypes;
  return db.one<{ count: number; json: Uint8Array }>`
    select count(*) as count, cast(json_group_array(json_object(
      'id', units.id, 'unit_id', units.id, 'wing_id', wing_id, 'show_number', wings.name || ' ' || units.number,
      'first_name', coalesce(first_name, ''), 'last_name', coalesce(last_name, ''), 'image', coalesce(image, ''),
      'contact', ${showsNumbers ? sql`coalesce(contact, '')` : sql`''`},
      'box_bg_color', iif(unit_status_id = ${tenant.id}, ${tenant.box_bg_color}, ${owner.box_bg_color}),
      'vehicle', json((
        select json_group_array(json_set(${chips} -> ('t' || vt_id), '$.number', number) order by id)
        from vehicles where unit_id = units.id))
    ) order by wing_id, floor, position) as blob) as json
    from units cross join wings on wings.id = wing_id ${joinHolder}
    where ${units} and exists (select 1 from vehicles where unit_id = units.id)`!;
}
