import {
  MY_VEHICLE_LIST_URL,
  VEHICLE_DELETE_URL,
  VEHICLE_LIST_URL,
  VEHICLE_REQUIRED_DROPDOWN_URL,
  VEHICLE_SAVE_URL,
  VEHICLE_SEARCH_URL,
  VEHICLE_UNIT_LIST_URL,
} from '../../protocol/security/vehicles.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { plateOf, Vehicles } from './vehicle-records.ts';

export const vehicle = fixture('home', ({ db, society, unit, resident, tag }) =>
  db.insert(Vehicles, {
    society_id: society.id,
    unit_id: unit.id,
    resident_id: resident.id,
    number: `${tag} 12`,
    plate: plateOf(`${tag} 12`),
  }),
);

/** What the register shows of anybody's unit: no parking, sticker or note. */
const register = {
  shows: [
    'id',
    'unit_id',
    'wing_id',
    'show_number',
    'first_name',
    'last_name',
    'image',
    'country_code_1',
    'contact',
    'box_bg_color',
    'vehicle',
    'wings',
    'total',
    'total_result',
  ],
};
const search = () => ({ search: '12' });
const add = ({ unit }: HomeScope) => ({ unit_id: unit.id, number: 'KA01AB7777', vehicle_type: 1 });
const change = ({ get }: HomeScope) => ({ id: get(vehicle), number: 'KA01AB8888', vehicle_type: 2 });

for (const sample of [({ wing }: HomeScope) => ({ wing_id: wing.id }), search]) {
  access('admin', VEHICLE_LIST_URL, 75, { sample, otherWing: register });
  access('user', VEHICLE_LIST_URL, 2, { sample, neighbour: register });
}
access('visitor', VEHICLE_SEARCH_URL, 'none', { sample: search });
access('admin', VEHICLE_UNIT_LIST_URL, 76, { sample: ({ unit }) => ({ unit_id: unit.id }) });
access('user', MY_VEHICLE_LIST_URL, 2);
for (const [role, permission] of [
  ['admin', 74],
  ['user', 2],
] as const) {
  access(role, VEHICLE_REQUIRED_DROPDOWN_URL, permission);
  access(role, VEHICLE_SAVE_URL, permission, { sample: add });
  access(role, VEHICLE_SAVE_URL, permission, { sample: change });
  access(role, VEHICLE_DELETE_URL, permission, { sample: ({ get }) => ({ id: get(vehicle) }) });
}
