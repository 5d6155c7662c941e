import { isDeepStrictEqual } from 'node:util';
import { adminMay } from '../../protocol/permissions.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { societyType } from '../../protocol/society/societies.ts';
import {
  WING_SETUP_AGAIN,
  WINGS_DD_URL,
  WINGS_LISTS_URL,
  WINGS_SAVE_URL,
  type WingSetUp,
} from '../../protocol/society/wings.ts';
import { numberFormat, numberUnits, unitName, unitStatus, type Wing } from '../../protocol/units.ts';
import type { Database } from '../core/database/database.ts';
import { sql, type Fragment } from '../core/database/sql.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { checkPassword } from '../core/requests/passwords.ts';
import { choice, flag, id, integer, list, record, required } from '../core/requests/read.ts';
import { checkWing, own } from '../core/requests/rights.ts';
import { edits, versionOf, withVersion } from '../core/requests/versions.ts';
import { sentWing, unitLegend, wingTextsOf } from '../core/society/layout.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Memberships, Units, Wings, type WingRow } from '../core/society/records.ts';
import { maxWings, mayFound, rememberSetUp, setUpForm, societyRecord, wingNamesOf } from '../core/society/societies.ts';
import { PastMembers } from './past-members.ts';

const rights = { permission: adminMay.setUpWings };

/** All of them are sent at once, and may be billed at once. */
const maxUnits = 10_000;

answer('admin', WINGS_LISTS_URL, rights, ({ db, society, member }) => {
  const wings = wingTextsOf(db, society.id, member.permission_wing_id).map(wing => ({
    ...withVersion(wing, ['name', 'number_format', 'total_floor', 'max_unit_per_floor']),
    is_reset: Number(wing.is_setup && !isWingInUse(db, wing.id)),
  }));
  const apartment = societyRecord(db, society);
  const version = versionOf(setUpForm(apartment), ['type', 'name', 'total_wings', 'address', 'place']);
  return {
    data: { wings, legend: unitLegend },
    apartment: { ...apartment, version, may_change: Number(mayFound(member)) },
  };
});

answer('admin', WINGS_DD_URL, {}, ({ db, society }) => {
  const data = wingNamesOf(db, society.id);
  return { total: data.length, data };
});

answer('admin', WINGS_SAVE_URL, rights, call => {
  const { body, db, society, member } = call;
  const formOnly = flag(body.step1);
  const unitsOnly = flag(body.step2);
  const stored = unitsOnly || id(body.id) ? own(call, Wings, body.id) : undefined;
  checkWing(member, stored?.id ?? 0);
  const wing_id = unitsOnly ? stored!.id : saveForm(call, stored);
  const wing = sentWing(db, society.id, wing_id);
  if (!wing.is_setup) checkSize(db, society.id, wing);
  const isRow = society.type === societyType.rowHouses;
  const statuses = formOnly ? [] : readStatuses(body.floor_info, isRow);
  const finishes = unitsOnly || statuses.length > 0;
  if (finishes && !wing.total_floor) throw new Refusal('This wing has no floors yet. Please enter them first.');

  if (finishes || wing.is_setup) {
    const confirmed = body.changed === undefined ? undefined : list(body.changed, readConfirmed, 'Units');
    const changed = withStatuses(db, wing, statuses, confirmed);
    const byFormat = numberUnits(changed, isRow ? 'row' : 'building');
    // The commercial set-up sends no step, and counts from the lowest floor. `is_custom` keeps those numbers in later saves.
    const numbered = formOnly || unitsOnly ? byFormat : numberUnits(changed, 'commercial');
    const is_custom = wing.is_custom || Number(!isDeepStrictEqual(numbered, byFormat));
    storeUnits(db, society.id, numbered);
    db.update(Wings, wing_id, { is_setup: 1, is_custom });
  }

  const completes = finishes && !wing.is_setup && societyRecord(db, society).is_setup;
  const route = completes ? 'AdminDashboard' : 'Wings';
  return { wing: { id: wing_id }, message: `Wing ${wing.name} is saved.`, route };
});

answer('admin', WING_SETUP_AGAIN, rights, call => checkPassword(call, () => emptyWing(call)));

function emptyWing(call: MemberCall<{ id: number }>) {
  const { body, db, society, member } = call;
  const wing = own(call, Wings, body.id);
  checkWing(member, wing.id);
  if (isWingInUse(db, wing.id))
    throw new Refusal(`Wing ${wing.name} has members, bills or other entries. It can't be set up again.`);
  rememberSetUp(db, society);
  // Only declined requests and former members are left.
  db.run`delete from memberships where unit_id in (select id from units where wing_id = ${wing.id})`;
  db.run`delete from past_members where unit_id in (select id from units where wing_id = ${wing.id})`;
  db.run`delete from units where wing_id = ${wing.id}`;
  db.update(Wings, wing.id, { total_floor: 0, max_unit_per_floor: 0, is_setup: 0, is_custom: 0 });
  return { message: `Wing ${wing.name} is empty now. Please set it up again.` };
}

/** Stores the form of the first step. A finished wing keeps its dimensions. */
function saveForm(call: MemberCall<WingSetUp>, wing?: WingRow): number {
  const { db, society } = call;
  const posted = readForm(call, !wing?.is_setup);
  const changes = wing ? edits(call, wing, posted) : posted;
  const { name } = { ...posted, ...wing, ...changes };
  const namesake = db.one`
    select id from wings where society_id = ${society.id} and name = ${name} collate nocase and id <> ${wing?.id ?? 0}`;
  if (namesake) throw new Refusal(`There is a wing ${name} already. Please choose another name.`);
  if (wing) {
    db.update(Wings, wing.id, changes);
    return wing.id;
  }
  if (db.findAll(Wings, { society_id: society.id }).length >= maxWings)
    throw new Refusal(`A society can have at most ${maxWings} wings.`);
  rememberSetUp(db, society);
  return db.insert(Wings, { society_id: society.id, ...posted });
}

/** Only an unfinished wing still gets units. */
function checkSize(db: Database, society_id: number, { name, total_floor, max_unit_per_floor }: Wing) {
  const left = maxUnits - db.value<number>`select count(*) from units where society_id = ${society_id}`!;
  if (total_floor * max_unit_per_floor > left)
    throw new Refusal(
      `A society can have at most ${maxUnits.toLocaleString('en-IN')} units, so wing ${name} can have at most ${left.toLocaleString('en-IN')}. Please enter fewer floors, or fewer units on a floor.`,
    );
}

function readForm({ body, society }: MemberCall<WingSetUp>, withDimensions: boolean) {
  const isRow = society.type === societyType.rowHouses;
  const name = required(body.name, 'Name', 30);
  const number_format = choice(
    body.number_format,
    isRow ? [numberFormat.byFloor, numberFormat.running] : Object.values(numberFormat),
    'Number Format',
  );
  if (!withDimensions) return { name, number_format };
  // More than 99 floors or units on a floor would give two units the same number.
  const total_floor = isRow ? 1 : integer(body.total_floor, 'Total Floor', 1, 99);
  const max_unit_per_floor = isRow
    ? integer(body.max_unit_per_floor, 'Total Unit', 1, 500)
    : integer(body.max_unit_per_floor, 'Maximum Unit Per Floor', 1, 99);
  return { name, number_format, total_floor, max_unit_per_floor };
}

/** By floor and position; undefined where none was posted. A row of houses has no gaps. */
function readStatuses(floor_info: unknown, isRow: boolean) {
  const allowed = Object.values(unitStatus).filter(status => !isRow || status !== unitStatus.noUnit);
  const readStatus = (unit: unknown) => {
    const { status } = record(unit, 'Units');
    return status === undefined ? undefined : choice(status, allowed, 'Status');
  };
  return list(floor_info, floor => list(floor, readStatus, 'Units'), 'Units');
}

/** A confirmed unit's id, and the status that it had when the wing was opened. */
const readConfirmed = (unit: unknown) => {
  const [unit_id, before] = list(unit, id, 'Units');
  return [unit_id, before] as const;
};

/**
 * The wing with the posted statuses. Where `confirmed` units were posted, only those change, and none that somebody else
 * has changed meanwhile. This does without `edits`: a `version` of 5,000 units would slow down the list of wings.
 */
function withStatuses(
  db: Database,
  wing: Wing,
  statuses: (number | undefined)[][],
  confirmed?: (readonly [id: number, before: number])[],
): Wing {
  const only = confirmed && new Map(confirmed);
  const asOpened = wing.floor_info.flatMap((units, floor) =>
    units.filter(
      ({ id, status }, position) => only?.has(id!) && [only.get(id!), statuses[floor]?.[position]].includes(status),
    ),
  );
  if (only && asOpened.length < only.size)
    throw outdated(`Wing ${wing.name} was changed in the meantime. Please open it anew.`);
  const gaps = new Set(db.findAll(Units, { wing_id: Number(wing.id), status: unitStatus.noUnit }).map(({ id }) => id));
  const floor_info = wing.floor_info.map((units, floor) =>
    units.map((unit, position) => {
      const stored = gaps.has(unit.id!) ? unitStatus.noUnit : unit.status;
      const posted = only && !only.has(unit.id!) ? undefined : statuses[floor]?.[position];
      // A gap is sent as closed, and stays a gap when it comes back so.
      const status = posted === undefined || posted === unit.status ? stored : posted;
      if (unit.id && status !== stored) checkNewStatus(db, unit.id, unitName(wing, unit), status);
      return { ...unit, status };
    }),
  );
  return { ...wing, floor_info };
}

function checkNewStatus(db: Database, unit_id: number, name: string, status: number) {
  if (status === unitStatus.noUnit && areInUse(db, sql`units.id = ${unit_id}`))
    throw new Refusal(`${name} has members, bills or other entries, so it can't be removed.`);
  const members = db.findAll(Memberships, { unit_id }).filter(member => member.status !== memberStatus.declined);
  if (status === unitStatus.closed && (members.length || db.find(ExtraUnits, { unit_id })))
    throw new Refusal(`${name} has a member or a join request, so it can't be closed.`);
  if (status !== unitStatus.rented && members.some(member => member.unit_status_id === memberType.tenant))
    throw new Refusal(`${name} has a tenant or a tenant's join request, so it must stay rented.`);
}

/** A cell keeps its id, whatever becomes of its number and status. */
function storeUnits(db: Database, society_id: number, wing: Wing) {
  for (const [floor, units] of wing.floor_info.entries())
    for (const [position, { number, status }] of units.entries())
      db.run`
        insert into units (society_id, wing_id, floor, position, number, status)
        values (${society_id}, ${wing.id}, ${floor}, ${position}, ${String(number ?? '')}, ${status})
        on conflict (wing_id, floor, position) do update set number = excluded.number, status = excluded.status`;
}

const isWingInUse = (db: Database, wing_id: number) => areInUse(db, sql`wing_id = ${wing_id}`);

/**
 * Whether any feature's record (a member, a bill, a vehicle) refers to one of these units. Declined requests and former
 * members don't count: they may have been entered by mistake.
 */
function areInUse(db: Database, units: Fragment) {
  // Members are the usual case, and much quicker to find.
  const hasMember = db.one`
    select memberships.id from units join memberships on unit_id = units.id
    where ${units} and memberships.status <> ${memberStatus.declined}`;
  if (hasMember) return true;
  const ids = db.all<{ id: number }>`select id from units where ${units}`.map(({ id }) => id);
  return db.referrers(Units, ids).some(table => table !== Memberships && table !== PastMembers);
}
