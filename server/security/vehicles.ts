import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  MY_VEHICLE_LIST_URL,
  VEHICLE_DELETE_URL,
  VEHICLE_LIST_URL,
  VEHICLE_REQUIRED_DROPDOWN_URL,
  VEHICLE_SAVE_URL,
  VEHICLE_SEARCH_URL,
  VEHICLE_UNIT_LIST_URL,
  type Vehicle,
  type VehicleFields,
  type VehicleOwner,
} from '../../protocol/security/vehicles.ts';
import { unitStatus } from '../../protocol/units.ts';
import { anyOf, sql } from '../core/database/sql.ts';
import { rawJson } from '../core/json.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, id, required, text } from '../core/requests/read.ts';
import { isDenied, own, ownRows } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { unitLabel, unitLegend, wingListsOf } from '../core/society/layout.ts';
import { householdOf } from '../core/society/occupancy.ts';
import { wingNamesOf } from '../core/society/societies.ts';
import { visitorTypeOf } from '../gatekeeper/visitor-options.ts';
import { findVisits, VisitorVehicles } from '../gatekeeper/visitor-records.ts';
import { showsNumbers, unitOf } from '../society/residents.ts';
import {
  chipOf,
  plateOf,
  vehicleOwnersOf,
  Vehicles,
  vehicleTotalsOf,
  vehicleTypeOf,
  vehicleTypes,
  type VehicleRow,
} from './vehicle-records.ts';

const residents = { permission: residentMay.seeVehicles };
const editing = { permission: adminMay.editVehicle };

const mostResults = 50;
const visitorsOfLast = '-30 days';

/** The newest entry of each visitor with such a vehicle, among the recent entries that the caller may see. */
function visitorsWith(call: MemberCall, plate: string): VehicleOwner[] {
  const { db, today, member } = call;
  if (member.role === 'admin' && isDenied(db, member, adminMay.seeVisitors)) return [];
  const from = db.value<string>`select date(${today}, ${visitorsOfLast})`;
  const found = new Map<string, VehicleOwner>();
  for (const visit of findVisits(call, { from, withPlate: plate }, { limit: mostResults })) {
    const { id, name: first_name, image, contact, flat_number: show_number } = visit;
    const vehicle = db.findAll(VisitorVehicles, { visitor_id: id }).map(chipOf);
    const visitor_color = visitorTypeOf(visit.type_id).box_bg_color;
    const key = JSON.stringify([first_name, contact, vehicle]);
    if (!found.has(key))
      found.set(key, {
        id,
        first_name,
        last_name: '',
        image,
        contact,
        show_number,
        vehicle,
        is_visitor: 1,
        visitor_color,
      });
  }
  return [...found.values()];
}

/** Finds by any part of the number, however it is spaced: members first, then visitors. */
function search(call: MemberCall<{ search?: string }>) {
  const { db, society, body } = call;
  const plate = plateOf(text(body.search, 'Search', 100));
  if (!plate) return { data: [], total_result: 0, message: 'Search by a vehicle number, or a part of it.' };
  const matches = db.all<{ unit_id: number }>`
    select unit_id from vehicles where society_id = ${society.id} and instr(plate, ${plate}) > 0
    group by unit_id order by min(length(plate)), unit_id limit ${mostResults}`;
  const members = vehicleOwnersOf(
    db,
    sql`units.id in ${anyOf(matches.map(({ unit_id }) => unit_id))}`,
    showsNumbers(call),
    plate,
  );
  const data: VehicleOwner[] = [...JSON.parse(Buffer.from(members.json).toString()), ...visitorsWith(call, plate)];
  return { data, total_result: data.length, message: 'No vehicle with this number.' };
}

/** Everybody may learn whose vehicle stands in the yard, so a committee member's wing limit does not narrow this list. */
function wingOrSearch(call: MemberCall<{ wing_id?: number; search?: string }>) {
  const { db, society, body } = call;
  if (body.search !== undefined) return search(call);
  const wings = wingNamesOf(db, society.id);
  const wing_id = id(body.wing_id) || (wings[0]?.id ?? 0);
  const { count, json } = vehicleOwnersOf(
    db,
    sql`wing_id = ${wing_id} and wings.society_id = ${society.id}`,
    showsNumbers(call),
  );
  const total = vehicleTotalsOf(db, society.id, wing_id);
  return {
    data: rawJson<VehicleOwner[]>(json),
    total_result: count,
    wings,
    total,
    message: 'No vehicles in this wing yet.',
  };
}

answer('admin', VEHICLE_LIST_URL, { permission: adminMay.seeVehicles }, wingOrSearch);
answer('user', VEHICLE_LIST_URL, residents, call => ({
  ...wingOrSearch(call),
  my_vehicle: 1,
  contact_hide: call.society.contact_hide,
}));
answer('visitor', VEHICLE_SEARCH_URL, {}, search);

const residentFields = ['number', 'vt_id'] as const;
const committeeFields = ['sticker_number', 'parking_allotment', 'note'] as const;

/** All vehicles of a unit for the committee, and the household's own for a resident. */
function vehiclesOfUnit(call: MemberCall, unit_id: number | null) {
  const { db, member } = call;
  const isCommittee = member.role === 'admin';
  const show_number = unitLabel(db, unit_id);
  const data = db.all<Omit<Vehicle, 'icon' | 'show_number'>>`
    select id, unit_id, number, vt_id, sticker_number, parking_allotment, ${isCommittee ? sql`note` : sql`''`} as note
    from vehicles where unit_id = ${unit_id} and ${ownRows(call, Vehicles)} order by id`.map(vehicle => ({
    ...withVersion(vehicle, isCommittee ? [...residentFields, ...committeeFields] : residentFields),
    show_number,
    icon: vehicleTypeOf(vehicle.vt_id).icon,
  }));
  return { data, total: data.length, message: 'No vehicles yet. Add the first one.' };
}

answer('admin', VEHICLE_UNIT_LIST_URL, { permission: adminMay.seeUnitVehicles }, call =>
  vehiclesOfUnit(call, unitOf(call, call.body.unit_id).id),
);
answer('user', MY_VEHICLE_LIST_URL, residents, call => vehiclesOfUnit(call, call.member.unit_id));

const vehicle_type = vehicleTypes.map(({ id, name }) => ({ id, name }));

answer('user', VEHICLE_REQUIRED_DROPDOWN_URL, residents, () => ({ data: { vehicle_type } }));
answer('admin', VEHICLE_REQUIRED_DROPDOWN_URL, editing, ({ db, society, member }) => {
  const wings = wingListsOf(db, society.id, member.permission_wing_id);
  return { data: { vehicle_type, wings, legend: unitLegend } };
});

/** The vehicle with the posted id, if the caller may change it. */
function vehicleOf(call: MemberCall<{ id: unknown }>) {
  const vehicle = own(call, Vehicles, call.body.id);
  unitOf(call, vehicle.unit_id);
  return vehicle;
}

function unitForNew(call: MemberCall<VehicleFields>) {
  const unit = unitOf(call, call.member.role === 'admin' ? call.body.unit_id : call.member.unit_id);
  if (unit.status === unitStatus.closed || unit.status === unitStatus.noUnit) throw new Refusal('This unit is closed.');
  return unit;
}

/** A field that the body lacks stays as it is, and only the committee changes sticker, parking and note. */
const readFields = ({ member, body }: MemberCall<VehicleFields>, before?: VehicleRow) => ({
  number: required(body.number ?? before?.number, 'Vehicle Number', 20).toUpperCase(),
  vt_id: choice(body.vehicle_type ?? before?.vt_id, vehicleTypes, 'Type'),
  ...(member.role === 'admin' && {
    sticker_number: text(body.sticker_number ?? before?.sticker_number, 'Sticker Number', 30),
    parking_allotment: text(body.parking_allotment ?? before?.parking_allotment, 'Parking Allotment', 60),
    note: text(body.note ?? before?.note, 'Note', 200),
  }),
});

function fullPlateOf(number: string) {
  const plate = plateOf(number);
  if (plate.length < 4 || !/\d/.test(plate)) throw new Refusal('Kindly enter full vehicle number. ex AB12CD1234');
  return plate;
}

function alreadyThere({ member }: MemberCall, twin: VehicleRow) {
  // A resident doesn't find the vehicles of the unit's other people among their own.
  const isTheirs = member.role === 'user' && twin.resident_id !== member.id;
  const advice = isTheirs ? ' It is not among yours: please ask the committee to delete it.' : '';
  return new Refusal(`This unit already has a vehicle with this number.${advice}`);
}

function add(call: MemberCall<VehicleFields>) {
  const { db, society, member } = call;
  const unit_id = unitForNew(call).id;
  const fields = readFields(call);
  const plate = fullPlateOf(fields.number);
  const isResident = member.role === 'user';
  const twin = db.find(Vehicles, { unit_id, plate });
  if (!twin) {
    const resident_id = isResident ? member.id : householdOf(db, unit_id)?.id;
    db.insert(Vehicles, { ...fields, plate, society_id: society.id, unit_id, resident_id });
  } else if (isResident && !twin.resident_id) {
    // The committee has entered it while nobody lived there.
    db.update(Vehicles, twin.id, { ...fields, resident_id: member.id });
  } else throw alreadyThere(call, twin);
  return { message: 'Vehicle added.' };
}

function edit(call: MemberCall<VehicleFields>) {
  const { db } = call;
  const before = vehicleOf(call);
  const changes = edits(call, before, readFields(call, before));
  const plate = fullPlateOf({ ...before, ...changes }.number);
  const twin = db.find(Vehicles, { unit_id: before.unit_id, plate });
  if (twin && twin.id !== before.id) throw alreadyThere(call, twin);
  db.update(Vehicles, before.id, { ...changes, plate });
  return { message: 'Vehicle saved.' };
}

const save = (call: MemberCall<VehicleFields>) => (id(call.body.id) ? edit(call) : add(call));

function remove(call: MemberCall<{ id: number }>) {
  call.db.delete(Vehicles, vehicleOf(call).id);
  return { message: 'Vehicle deleted.' };
}

answer('admin', VEHICLE_SAVE_URL, editing, save);
answer('user', VEHICLE_SAVE_URL, residents, save);
answer('admin', VEHICLE_DELETE_URL, editing, remove);
answer('user', VEHICLE_DELETE_URL, residents, remove);
