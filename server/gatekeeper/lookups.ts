import {
  MEMEBER_DETAILS_URL,
  VISITOR_ADD_REQUIRED_INFO_URL,
  VISITOR_MEMBER_SEARCH,
} from '../../protocol/gatekeeper/entries.ts';
import { palette } from '../../protocol/palette.ts';
import { gridStatus } from '../../protocol/unit-status.ts';
import { unitStatus } from '../../protocol/units.ts';
import { anyOf, constant, sql } from '../core/database/sql.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { text } from '../core/requests/read.ts';
import { hasNumber, isNamed, unitsNamed } from '../core/society/finding.ts';
import { legendEntry, wingTextsOf } from '../core/society/layout.ts';
import { householdOf, isActiveResident } from '../core/society/occupancy.ts';
import { gateOf } from '../security/gate-records.ts';
import { vehicleTypes } from '../security/vehicle-records.ts';
import { unitOf } from '../society/residents.ts';
import { hostRecordOf } from './hosts.ts';
import { purposes, visitorTypes } from './visitor-options.ts';

/** What a guard looks up before an entry: units, their hosts, and the lists of the form. */

const legend = [
  legendEntry(unitStatus.owner, 'Open', palette.green),
  legendEntry(gridStatus.host, 'No visitors', palette.red),
];

const isHome = sql`units.status not in (${constant(unitStatus.noUnit)}, ${constant(unitStatus.closed)})`;
/** Every home is sent with one status: that of an unsold one would read as closed for visitors. */
const gridStatusOfUnit = sql`iif(${isHome}, ${constant(unitStatus.owner)}, ${constant(unitStatus.closed)})`;

/** The units whose host wants no visitors. An owner's wish doesn't close the unit that they let. */
function closedUnits({ db, society }: MemberCall) {
  const held = db.all<{ id: number; unit_id: number }>`
    with closed as (
      select memberships.id, unit_id from memberships join gate_settings on membership_id = memberships.id
      where is_closed = 1 and society_id = ${society.id})
    select id, unit_id from closed
    union all select id, extra_units.unit_id from closed join extra_units on membership_id = id`;
  const closed = held.filter(({ id, unit_id }) => householdOf(db, unit_id)?.id === id);
  return Object.fromEntries(closed.map(({ unit_id }) => [`unit_${unit_id}`, { unit_id }]));
}

answer('visitor', VISITOR_ADD_REQUIRED_INFO_URL, {}, call => {
  const { db, society, member, body } = call;
  if (body.type === 'unit')
    return {
      data: { wings: wingTextsOf(db, society.id, 0, gridStatusOfUnit), legend },
      closed_unit: closedUnits(call),
    };
  return {
    type: visitorTypes,
    purpose: purposes,
    vehicle_type: vehicleTypes,
    gate_number: gateOf(db, member.id)?.id ?? 0,
  };
});

const mostFound = 30;

// Finds hosts only. A landlord's name would lead the guard to a unit where somebody else is asked.
answer('visitor', VISITOR_MEMBER_SEARCH, {}, ({ db, society, body }) => {
  const search = text(body.search, 'Search', 100);
  if (!search) return { total: 0, data: [] };
  const people = db.all<{ id: number }>`
    select id from memberships
    where society_id = ${society.id} and ${isActiveResident} and (${isNamed(search)} or ${hasNumber(search)})`;
  const found = new Set(people.map(({ id }) => id));
  const units = db.all<{ id: number; is_named: number }>`
    with named as ${unitsNamed(society.id, search)}, people as (
      select id, unit_id from memberships where id in ${anyOf([...found])})
    select id, id in named as is_named from units
    where ${isHome} and id in (
      select id from named union select unit_id from people
      union select extra_units.unit_id from people join extra_units on membership_id = id)
    order by is_named desc, wing_id, floor, position limit ${mostFound}`;
  const data = units
    .filter(({ id, is_named }) => is_named || found.has(householdOf(db, id)?.id ?? 0))
    .map(({ id }) => hostRecordOf(db, id));
  return { total: data.length, data, message: 'Nobody found. Try the flat number.' };
});

answer('visitor', MEMEBER_DETAILS_URL, {}, call => ({ data: hostRecordOf(call.db, unitOf(call, call.body.id).id) }));
