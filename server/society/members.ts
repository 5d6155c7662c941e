import type { Named } from '../../protocol/society/committee.ts';
import {
  MEMBER_DETAILES_URL,
  MEMBER_LIST_URL,
  type Member,
  type MemberCard,
  type MemberRow,
  type OtherPerson,
} from '../../protocol/society/members.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import type { Unit } from '../../protocol/units.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import type { Database } from '../core/database.ts';
import { rawJson } from '../core/json.ts';
import { memberLegend, memberTypeOf, memberTypes, unitLabel, unitLegend, wingTextsOf } from '../core/layout.ts';
import { occupancyToSend, occupantsOf } from '../core/occupancy.ts';
import { id, text, integer } from '../core/read.ts';
import { Memberships, Units, type UnitRow } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkWing, own } from '../core/rights.ts';
import { sql, when } from '../core/sql.ts';
import { memberOf } from './access.ts';
import { committeeSeatOf } from './holders.ts';

type Context = Pick<MemberCall, 'db' | 'society' | 'member'>;

/** The committee sees every number, residents only where the society doesn't hide them. */
const showsNumbers = ({ society, member }: Context) => member.role === 'admin' || society.contact_hide !== 0;

type Wanted = { wing_id?: number; statuses?: [min: number, max: number]; search?: string };

/**
 * Owners and tenants by unit. Residents get the active ones; a committee member who is limited to a wing gets only
 * those of it. Nobody finds a member by a number that they may not see.
 */
function rowsOf(call: Context, { wing_id = 0, statuses = [0, 1], search = '' }: Wanted) {
  const { db, society, member } = call;
  const isCommittee = member.role === 'admin';
  const wing = member.permission_wing_id || wing_id;
  const [min, max] = isCommittee ? statuses : [1, 1];
  const numbers = showsNumbers(call) ? 1 : 0;
  const [owner, tenant] = memberTypes;
  const searched = sql`concat_ws(' ', wings.name, units.number, first_name, last_name ${when(numbers, sql`, contact`)})`;
  const { total, json } = db.one<{ total: number; json: Uint8Array }>`
    select count(*) as total, cast(json_group_array(json_object(
      'id', memberships.id, 'unit_id', unit_id, 'flat_number', wings.name || ' ' || units.number,
      'unit_status_id', unit_status_id, 'status', memberships.status,
      'first_name', first_name, 'last_name', last_name, 'image', image, 'contact', iif(${numbers}, contact, ''),
      'house_type', iif(unit_status_id = 3, ${tenant.name}, ${owner.name}),
      'box_bg_color', iif(unit_status_id = 3, ${tenant.box_bg_color}, ${owner.box_bg_color}),
      'last_login', iif(${isCommittee ? 1 : 0}, last_login, '')
    ) order by wings.id, floor, position, unit_status_id) as blob) as json
    from memberships cross join units on units.id = unit_id cross join wings on wings.id = units.wing_id
    where memberships.society_id = ${society.id} and role = 'user'
      and memberships.status between ${min} and ${max}
      ${when(wing, sql`and units.wing_id = ${wing}`)}
      ${when(search, sql`and instr(lower(${searched}), lower(${search})) > 0`)}`!;
  return { total, users: rawJson<MemberRow[]>(json) };
}

/**
 * Active members, and who lives in their homes: the tenant's household where there is one, else the owner's. (Beside a
 * `max`, SQLite takes the other columns from the record that has it.)
 */
export function headCountOf(db: Database, society_id: number, wing_id = 0) {
  return db.one<{ members: number; adults: number; children: number }>`
    select coalesce(sum(members), 0) as members, coalesce(sum(adults), 0) as adults,
      coalesce(sum(children), 0) as children
    from (
      select count(*) as members, max(unit_status_id), max(member_count, 1) as adults, child_member_count as children
      from memberships
      where society_id = ${society_id} and role = 'user' and status = 1 and unit_id is not null
        ${when(wing_id, sql`and (select wing_id from units where id = unit_id) = ${wing_id}`)}
      group by unit_id)`!;
}

function totalsOf({ db, society, member }: Context) {
  const { members, adults, children } = headCountOf(db, society.id, member.permission_wing_id);
  return { total_member: members, total_family: adults + children };
}

const nobody = { total: 0, users: [] };

/** The active members of a wing, the first unless said. */
function wingOf(call: MemberCall<{ wing_id?: number }>, wings: Named[]) {
  if (!wings.length) return { ...nobody, message: 'No wings yet.' };
  const wing_id = id(call.body.wing_id) || wings[0].id;
  return { ...rowsOf(call, { wing_id, statuses: [1, 1] }), message: 'No members here yet.' };
}

function foundBy(call: MemberCall<{ search?: string }>) {
  const search = text(call.body.search, 'Search', 100).replace(/\s+/g, ' ');
  if (search) return { ...rowsOf(call, { search }), message: 'Nobody found.' };
  return {
    ...nobody,
    message: showsNumbers(call) ? 'Search by name, unit or mobile number.' : 'Search by name or unit.',
  };
}

answer('admin', MEMBER_LIST_URL, { permission: adminMay.seeMembers }, call => {
  const { body, db, society, member } = call;
  if (body.search !== undefined) return { data: foundBy(call) };
  const grids = wingTextsOf(db, society.id, member.permission_wing_id);
  const wings = grids.map(({ id, name }) => ({ id, name }));
  return {
    data: {
      ...wingOf(call, wings),
      wings,
      wings_data: grids.map(wing => ({ ...wing, floor_info: rawJson<Unit[][]>(wing.floor_info) })),
      legend: memberLegend,
      selected_unit: occupancyToSend(db, society.id, member.permission_wing_id),
    },
    inactive_users: rowsOf(call, { statuses: [0, 0] }).users,
    ...totalsOf(call),
  };
});

answer('user', MEMBER_LIST_URL, { permission: residentMay.seeMembers }, call => {
  const { body, db, society } = call;
  const wings = db.all<Named>`select id, name from wings where society_id = ${society.id} order by id`;
  const { users: data, ...list } = body.search === undefined ? wingOf(call, wings) : foundBy(call);
  return { ...list, data, wings, contact_hide: society.contact_hide, ...totalsOf(call) };
});

/** A unit with a posted id. A committee member who is limited to a wing reaches only those of it. */
export function unitOf({ db, society, member }: Context, posted: unknown) {
  const unit = own({ db, society }, Units, posted);
  checkWing(member, unit.wing_id);
  return unit;
}

/** An owner or tenant with a posted id, and their unit. For residents only active members exist. */
export function residentOf(call: Context, posted: unknown) {
  const resident = memberOf(call, 'user', posted);
  if (call.member.role === 'user' && resident.status !== 1) throw new Refusal('This member no longer exists.');
  return { resident, unit: unitOf(call, resident.unit_id) };
}

type Found = ReturnType<typeof residentOf>;

/** What everybody may see of a member. */
function cardOf(call: Context, { resident, unit }: Found): MemberCard {
  const { id, unit_status_id, status, first_name, last_name, image, email, business_type, work } = resident;
  const card = { id, unit_status_id, status, first_name, last_name, image, email, business_type, work };
  const { contact, contact2 } = showsNumbers(call) ? resident : { contact: '', contact2: '' };
  const { name, box_bg_color } = unitLegend.find(entry => entry.id === unit.status)!;
  return {
    ...card,
    contact,
    contact2,
    unit_id: unit.id,
    flat_number: unitLabel(call.db, unit.id),
    house_type_id: unit.status,
    house_type: name,
    box_bg_color,
    vehicle: [],
    ...(unit.status === 3 && { extra_details: otherPerson(call, unit, unit_status_id === 3 ? 1 : 3) }),
  };
}

function otherPerson(call: Context, unit: UnitRow, unit_status_id: number): OtherPerson {
  const found = occupantOf(call, unit, unit_status_id);
  const type = { unit_status_id, house_type: memberTypeOf(unit_status_id).name };
  if (!found) return type;
  const { id, unit_id, first_name, last_name, contact } = found;
  return { ...type, id, unit_id: unit_id!, first_name, last_name, contact: showsNumbers(call) ? contact : '' };
}

const occupantOf = ({ db }: Context, unit: UnitRow, unit_status_id: number) => {
  const { user_id, rent_user_id } = occupantsOf(db, unit);
  return db.find(Memberships, { id: unit_status_id === 3 ? rent_user_id : user_id });
};

/** What the committee keeps of a member. */
function detailsOf(call: Context, found: Found): Member {
  const { resident } = found;
  const card = cardOf(call, found);
  const place = committeeSeatOf(call.db, resident.society_id, resident);
  const { name: personal_house_type, box_bg_color: personal_box_bg_color } = memberTypeOf(resident.unit_status_id);
  return {
    ...resident,
    ...card,
    wing_id: found.unit.wing_id,
    invoice_prefix: resident.invoice_prefix || card.flat_number,
    personal_house_type,
    personal_box_bg_color,
    is_admin: place ? 1 : 0,
    permission_id: place?.permission_id ?? 0,
    permission_wing_id: place?.permission_wing_id ?? 0,
  };
}

answer('admin', MEMBER_DETAILES_URL, { permission: adminMay.seeMembers }, call => {
  const { body } = call;
  if (id(body.id)) return { data: detailsOf(call, residentOf(call, body.id)) };
  const person = occupantOf(call, unitOf(call, body.unit_id), integer(body.unit_status_id));
  return { data: person ? detailsOf(call, residentOf(call, person.id)) : (404 as const) };
});

answer('user', MEMBER_DETAILES_URL, { permission: residentMay.seeMembers }, call => ({
  data: cardOf(call, residentOf(call, call.body.id)),
  contact_hide: call.society.contact_hide,
}));
