import type { VisitorEntryMode } from '../../protocol/gatekeeper/entries.ts';
import { listMode, visitorStatus, type Visitor } from '../../protocol/security/visitors.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { constant, sql, when } from '../core/database/sql.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { hasNumber, unitsNamed } from '../core/society/finding.ts';
import { Memberships, Societies, Units } from '../core/society/records.ts';
import { GatePasses } from '../security/pass-records.ts';
import { nameIn, purposes, reasons, visitorTypeOf } from './visitor-options.ts';

const { waiting, approved, rejected } = visitorStatus;

/** One entry at the gate. */
export const Visitors = table(
  'visitors',
  {
    id: types.id,
    society_id: types.of(Societies),
    /** The unit that they have come to. */
    unit_id: types.maybe(Units),
    /** Who lived there at the time. No other resident sees the entry: neither a landlord nor a later occupant. */
    host_id: types.maybe(Memberships, 'set null'),
    /** The staff member or daily helper who has come. Every family that they work for sees the entry too. */
    worker_id: types.maybe(Memberships, 'set null'),
    gate_pass_id: types.maybe(GatePasses, 'set null'),
    name: types.text,
    contact: types.text,
    /** The picture's path in the storage, beginning with "/". */
    image: types.text,
    type_id: types.integer,
    purpose_id: types.integer,
    total_person: types.integerOr(1),
    address: types.text,
    /** A `VisitorEntryMode`. */
    page: types.textOr('new_visitor'),
    is_staff: types.flag,
    /** The names of the gate and the guard, which stay when these are gone. */
    gate_name: types.text,
    created_name: types.text,
    /** The guard, who is told what the host decides. */
    created_by: types.maybe(Memberships, 'set null'),
    /** Whether the host has to decide. */
    is_verify_unit: types.flag,
    status: types.integerOr(waiting),
    /** Who decided. The name stays when the membership is gone. */
    decided_by: types.maybe(Memberships, 'set null'),
    decided_by_name: types.text,
    decided_at: types.text,
    reason_id: types.integer,
    verification_note: types.text,
    created_at: types.text,
    out_time: types.text,
  },
  {
    indexes: [
      // Covers the searches and counts over a period, so that they read no rows.
      'society_id, created_at, id, is_staff, status, out_time, unit_id, name, contact',
      `society_id, created_at where status = ${waiting}`,
      "society_id, contact where out_time = ''",
      'host_id, created_at',
      'worker_id, created_at where worker_id is not null',
      'unit_id',
      'created_by',
      'decided_by',
      'gate_pass_id, created_at where gate_pass_id is not null',
    ],
  },
);
export type VisitorRow = Row<typeof Visitors>;

/** The vehicles that came with an entry. `vt_id` and `plate` are as in `Vehicles`. */
export const VisitorVehicles = table(
  'visitor_vehicles',
  {
    id: types.id,
    visitor_id: types.of(Visitors, 'cascade'),
    vt_id: types.integer,
    number: types.text,
    plate: types.text,
  },
  { indexes: ['visitor_id'] },
);

type Reader = Pick<MemberCall, 'society' | 'member'> & { db: ReadOnlyDatabase };

export type VisitFilter = {
  id?: number;
  gate_pass_id?: number;
  /** The first and the last day. */
  from?: string;
  to?: string;
  only?: 'inside' | 'waiting';
  is_staff?: number;
  /** Part of the visitor's name or number, or of the unit's name. */
  search?: string;
  /** Widens `search` to part of a vehicle's plate. */
  plate?: string;
  /** Only those who came with a vehicle whose plate contains this. */
  withPlate?: string;
};

const cameWith = (plate: string) =>
  sql`exists (select 1 from visitor_vehicles where visitor_id = visitors.id and instr(plate, ${plate}))`;

/** The visits to a resident, and those of their daily helpers since they work for them. */
const visitsTo = (id: number) => sql`(
  select id from visitors where host_id = ${id}
  union all
  select visitors.id from staff_links join visitors on worker_id = membership_id and created_at >= start_date
  where resident_id = ${id} and status <> ${constant(waiting)})`;

/** A resident does not learn for which other unit their helper was let in, nor by whom. */
const isOwnVisit = ({ role, id }: Reader['member']) => (role === 'user' ? sql`host_id = ${id}` : sql`1`);

/**
 * The one selection behind every list, count and PDF. A resident gets their own visitors, a committee member who is
 * limited to a wing those of that wing and those who came for no unit.
 */
function selection(
  { society, member }: Reader,
  { id, gate_pass_id, from, to, only, is_staff, search = '', plate = '', withPlate = '' }: VisitFilter,
) {
  const wing = member.permission_wing_id;
  return sql`
    from visitors
    where ${member.role === 'user' ? sql`id in ${visitsTo(member.id)}` : sql`society_id = ${society.id}`}
      ${when(wing, sql`and (unit_id is null or unit_id in (select id from units where wing_id = ${wing}))`)}
      ${when(id !== undefined, sql`and id = ${id ?? 0}`)}
      ${when(gate_pass_id, sql`and gate_pass_id = ${gate_pass_id ?? 0}`)}
      ${when(from, sql`and created_at >= ${from ?? ''}`)}
      ${when(to, sql`and created_at <= ${`${to} 23:59:59`}`)}
      ${when(only === 'inside', sql`and status = ${constant(approved)} and out_time = ''`)}
      ${when(only === 'waiting', sql`and status = ${constant(waiting)}`)}
      ${when(withPlate, sql`and ${cameWith(withPlate)}`)}
      ${when(is_staff !== undefined, sql`and is_staff = ${is_staff ?? 0}`)}
      ${when(
        search,
        sql`and (instr(lower(name), lower(${search})) or ${hasNumber(search)}
          or (${isOwnVisit(member)} and unit_id in ${unitsNamed(society.id, search)})
          ${when(plate, sql`or ${cameWith(plate)}`)})`,
      )}`;
}

export const countVisits = (reader: Reader, filter: VisitFilter) =>
  reader.db.value<number>`select count(*) ${selection(reader, filter)}`!;

export type Visit = VisitorRow & { flat_number: string };

/** The entries that the caller may see, newest first. Without a `limit`, all of them. */
export const findVisits = (reader: Reader, filter: VisitFilter, { limit = -1, offset = 0 } = {}) =>
  reader.db.all<Visit>`
    select visitors.*, coalesce(wings.name || ' ' || units.number, '') as flat_number,
      iif(${isOwnVisit(reader.member)}, decided_by_name, '') as decided_by_name
    from visitors
      left join units on units.id = unit_id and ${isOwnVisit(reader.member)}
      left join wings on wings.id = wing_id
    where visitors.id in (
      select id ${selection(reader, filter)} order by created_at desc, id desc limit ${limit} offset ${offset})
    order by created_at desc, visitors.id desc`;

const statusNames: Record<number, string> = { [waiting]: 'Waiting', [approved]: 'Approved', [rejected]: 'Rejected' };

const entryTypes: Record<VisitorEntryMode, string> = {
  new_visitor: 'Visitor',
  search_member: 'Visitor',
  staff: 'Society Staff',
  unit_gate_pass_validate: 'Gate Pass',
  society_gate_pass_validate: 'Society Gate Pass',
  ID_card_validate: 'Identity Card',
  society_visitor: 'Society Work',
};

/** An entry as the app gets it. */
export function visitorOf(visit: Visit): Visitor {
  const {
    society_id: _society,
    unit_id: _unit,
    host_id: _host,
    worker_id: _worker,
    created_by: _guard,
    decided_by: _decider,
    ...shown
  } = visit;
  const { type_id, purpose_id, status, reason_id, created_at, out_time } = visit;
  const { name: type_name, box_bg_color } = visitorTypeOf(type_id);
  return {
    ...shown,
    type_name,
    box_bg_color,
    purpose: nameIn(purposes, purpose_id),
    total_person: String(visit.total_person),
    entry_type: [entryTypes[visit.page as VisitorEntryMode], visit.gate_name].filter(Boolean).join(', '),
    in_time: created_at,
    current_mode: status === approved && !out_time ? listMode.inside : listMode.all,
    status_name: statusNames[status],
    decision_name: visit.decided_by_name,
    reason: nameIn(reasons, reason_id),
  };
}
