import type { Named } from '../../protocol/options.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  MEMBER_DETAILES_URL,
  MEMBER_LIST_URL,
  memberStatus,
  memberType,
  type Member,
  type MemberCard,
  type MemberRow,
  type OtherPerson,
} from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { sql, when } from '../core/database/sql.ts';
import { rawJson } from '../core/json.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { id, integer, text } from '../core/requests/read.ts';
import { versionOf } from '../core/requests/versions.ts';
import { memberLegend, memberTypeOf, memberTypes, unitLabel, unitLegend, wingListsOf } from '../core/society/layout.ts';
import { isTenant, occupancyToSend, occupantsOf } from '../core/society/occupancy.ts';
import { Memberships, type UnitRow } from '../core/society/records.ts';
import { wingNamesOf } from '../core/society/societies.ts';
import { vehiclesOf } from '../security/vehicle-records.ts';
import { committeeSeatOf } from './holders.ts';
import { fields } from './member-fields.ts';
import {
  headCountOf,
  isFound,
  otherType,
  residentOf,
  showsNumbers,
  unitIdsOf,
  unitOf,
  type ResidentWithUnit,
} from './residents.ts';

type Context = Pick<MemberCall, 'db' | 'society' | 'member'>;

type Filter = {
  wing_id?: number;
  /** Without it, active members and waiting requests. */
  status?: number;
  search?: string;
};

/**
 * Owners and tenants in the order of their units. Residents get only active members, and a committee member who is
 * limited to a wing only those of that wing.
 */
function rowsOf(call: Context, filter: Filter) {
  const { db, society, member } = call;
  const { wing_id = 0, search = '' } = filter;
  const isCommittee = member.role === 'admin';
  const wing = member.permission_wing_id || wing_id;
  const status = isCommittee ? filter.status : memberStatus.active;
  const numbers = showsNumbers(call) ? 1 : 0;
  const [owner, tenant] = memberTypes;
  const { total, json } = db.one<{ total: number; json: Uint8Array }>`
    select count(*) as total, cast(json_group_array(json_object(
      'id', memberships.id, 'unit_id', unit_id, 'flat_number', wings.name || ' ' || units.number,
      'unit_status_id', unit_status_id, 'status', memberships.status,
      'first_name', first_name, 'last_name', last_name, 'image', image,
      'country_code_1', iif(${numbers}, country_code_1, ''), 'contact', iif(${numbers}, contact, ''),
      'house_type', iif(${isTenant}, ${tenant.name}, ${owner.name}),
      'box_bg_color', iif(${isTenant}, ${tenant.box_bg_color}, ${owner.box_bg_color}),
      'last_login', iif(${isCommittee ? 1 : 0}, last_login, '')
    ) order by wings.id, floor, position, unit_status_id) as blob) as json
    from memberships join units on units.id = unit_id join wings on wings.id = units.wing_id
    where memberships.society_id = ${society.id} and role = 'user'
      and memberships.status between ${status ?? memberStatus.waiting} and ${status ?? memberStatus.active}
      ${when(wing, sql`and units.wing_id = ${wing}`)}
      ${when(search, sql`and ${isFound(call, search)}`)}`!;
  return { total, users: rawJson<MemberRow[]>(json) };
}

function totalsOf({ db, society, member }: Context) {
  const { members, adults, children } = headCountOf(db, society.id, member.permission_wing_id);
  return { total_member: members, total_family: adults + children };
}

const nobody = { total: 0, users: [] };

/** The active members of the posted wing, or of the first one. */
function membersOfWing(call: MemberCall<{ wing_id?: number }>, wings: Named[]) {
  if (!wings.length) return { ...nobody, message: 'No wings yet.' };
  const wing_id = id(call.body.wing_id) || wings[0].id;
  return { ...rowsOf(call, { wing_id, status: memberStatus.active }), message: 'No members here yet.' };
}

function searchResults(call: MemberCall<{ search?: string }>) {
  const search = text(call.body.search, 'Search', 100).replace(/\s+/g, ' ');
  if (search) return { ...rowsOf(call, { search }), message: 'Nobody found.' };
  return {
    ...nobody,
    message: showsNumbers(call) ? 'Search by name, unit or mobile number.' : 'Search by name or unit.',
  };
}

answer('admin', MEMBER_LIST_URL, { permission: adminMay.seeMembers }, call => {
  const { body, db, society, member } = call;
  if (body.search !== undefined) return { data: searchResults(call) };
  const grids = wingListsOf(db, society.id, member.permission_wing_id);
  const wings = grids.map(({ id, name }) => ({ id, name }));
  return {
    data: {
      ...membersOfWing(call, wings),
      wings,
      wings_data: grids,
      legend: memberLegend,
      selected_unit: occupancyToSend(db, society.id, member.permission_wing_id),
    },
    inactive_users: rowsOf(call, { status: memberStatus.waiting }).users,
    ...totalsOf(call),
  };
});

answer('user', MEMBER_LIST_URL, { permission: residentMay.seeMembers }, call => {
  const { body, db, society } = call;
  const wings = wingNamesOf(db, society.id);
  const { users: data, ...list } = body.search === undefined ? membersOfWing(call, wings) : searchResults(call);
  return { ...list, data, wings, contact_hide: society.contact_hide, ...totalsOf(call) };
});

const noNumbers = { country_code_1: '', contact: '', country_code_2: '', contact2: '' };

/** What everybody may see of a member. */
function cardOf(call: Context, { resident, unit }: ResidentWithUnit): MemberCard {
  const { id, unit_status_id, status, first_name, last_name, image, email, business_type, work } = resident;
  const card = { id, unit_status_id, status, first_name, last_name, image, email, business_type, work };
  const { country_code_1, contact, country_code_2, contact2 } = showsNumbers(call) ? resident : noNumbers;
  const { name, box_bg_color } = unitLegend.find(entry => entry.id === unit.status)!;
  return {
    ...card,
    country_code_1,
    contact,
    country_code_2,
    contact2,
    unit_id: unit.id,
    flat_number: unitLabel(call.db, unit.id),
    house_type_id: unit.status,
    house_type: name,
    box_bg_color,
    vehicle: vehiclesOf(call.db, unit.id),
    ...(unit.status === unitStatus.rented && { extra_details: otherPerson(call, unit, otherType(unit_status_id)) }),
  };
}

function otherPerson(call: Context, unit: UnitRow, unit_status_id: number): OtherPerson {
  const found = occupantOf(call, unit, unit_status_id);
  const type = { unit_status_id, house_type: memberTypeOf(unit_status_id).name };
  if (!found) return type;
  const { id, unit_id, first_name, last_name } = found;
  const { country_code_1, contact } = showsNumbers(call) ? found : noNumbers;
  return { ...type, id, unit_id: unit_id!, first_name, last_name, country_code_1, contact };
}

const occupantOf = ({ db }: Context, unit: UnitRow, unit_status_id: number) => {
  const { user_id, rent_user_id } = occupantsOf(db, unit);
  return db.find(Memberships, { id: unit_status_id === memberType.tenant ? rent_user_id : user_id });
};

/** What the committee sees of a member. The fields are named, so that `person_id` can't show who has registered. */
function detailsOf(call: Context, found: ResidentWithUnit): Member {
  const { resident, unit } = found;
  const card = cardOf(call, found);
  const seat = committeeSeatOf(call.db, resident.society_id, resident);
  const type = memberTypeOf(resident.unit_status_id);
  const { country_code_1, country_code_2, address, member_count, child_member_count, last_login } = resident;
  const { billing_name, billing_email, country_code_billing, billing_mobile, billing_address, gst_number } = resident;
  const personal = { country_code_1, country_code_2, address, member_count, child_member_count, last_login };
  const billing = { billing_name, billing_email, country_code_billing, billing_mobile, billing_address, gst_number };
  return {
    ...card,
    ...personal,
    ...billing,
    wing_id: unit.wing_id,
    sq_feet: unit.sq_feet,
    consumer_id: unit.consumer_id,
    invoice_prefix: card.flat_number,
    personal_house_type: type.name,
    personal_box_bg_color: type.box_bg_color,
    is_admin: seat ? 1 : 0,
    permission_id: seat?.permission_id ?? 0,
    permission_wing_id: seat?.permission_wing_id ?? 0,
    version: versionOf({ ...resident, sq_feet: unit.sq_feet, unit_ids: unitIdsOf(call, resident) }, [
      ...fields,
      'unit_ids',
    ]),
  };
}

answer('admin', MEMBER_DETAILES_URL, { permission: adminMay.seeMembers }, call => {
  const { body } = call;
  if (id(body.id)) return { data: detailsOf(call, residentOf(call, body.id)) };
  const occupant = occupantOf(call, unitOf(call, body.unit_id), integer(body.unit_status_id));
  return { data: occupant ? detailsOf(call, residentOf(call, occupant.id)) : (404 as const) };
});

answer('user', MEMBER_DETAILES_URL, { permission: residentMay.seeMembers }, call => ({
  data: cardOf(call, residentOf(call, call.body.id)),
  contact_hide: call.society.contact_hide,
}));
