import { isDeepStrictEqual } from 'node:util';
import { adminMay } from '../../protocol/permissions.ts';
import { societyType } from '../../protocol/society/societies.ts';
import { numberUnits, readWing, unitName, type Wing } from '../../protocol/units.ts';
import {
  WING_SETUP_AGAIN,
  WINGS_DD_URL,
  WINGS_LISTS_URL,
  WINGS_SAVE_URL,
  type WingSetUp,
} from '../../protocol/society/wings.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import type { Database } from '../core/database.ts';
import { unitLegend, wingTextsOf } from '../core/layout.ts';
import { checkPassword } from '../core/passwords.ts';
import { choice, flag, id, list, required, record, integer } from '../core/read.ts';
import { Memberships, Units, Wings, type WingRow } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkWing, own } from '../core/rights.ts';
import { rememberSetUp, societyRecord } from '../core/societies.ts';

const rights = { permission: adminMay.setUpWings };
const closed = 4;

answer('admin', WINGS_LISTS_URL, rights, ({ db, society, member }) => {
  const wings = wingTextsOf(db, society.id, member.permission_wing_id).map(wing => ({
    ...wing,
    is_reset: Number(wing.is_setup && !isInUse(db, wing.id)),
  }));
  return { data: { wings, legend: unitLegend }, apartment: societyRecord(db, society) };
});

answer('admin', WINGS_DD_URL, {}, ({ db, society }) => {
  const data = db.all<{ id: number; name: string }>`
    select id, name from wings where society_id = ${society.id} order by id`;
  return { total: data.length, data };
});

answer('admin', WINGS_SAVE_URL, rights, call => {
  const { body, db, society, member } = call;
  const [formAlone, unitsAlone] = [flag(body.step1), flag(body.step2)];
  const stored = unitsAlone || id(body.id) ? own({ db, society }, Wings, body.id) : undefined;
  checkWing(member, stored?.id ?? 0);
  const wing_id = unitsAlone ? stored!.id : saveForm(call, stored);
  const wing = readWing(wingTextsOf(db, society.id, wing_id)[0]);
  const statuses = formAlone ? [] : list(body.floor_info, floor => list(floor, readStatus, 'Units'), 'Units');
  const finishes = unitsAlone || statuses.length > 0;
  if (finishes && !wing.total_floor) throw new Refusal('This wing has no floors yet. Please enter them first.');

  if (finishes || wing.is_setup) {
    const confirmed = body.changed === undefined ? undefined : list(body.changed, id, 'Units');
    const changed = withStatuses(db, wing, statuses, confirmed);
    const byFormat = numberUnits(changed, society.type === societyType.rowHouses ? 'row' : 'building');
    // What is saved at once is counted from the lowest floor. Where that differs, later changes must not number it anew.
    const numbered = formAlone || unitsAlone ? byFormat : numberUnits(changed, 'commercial');
    const is_custom = wing.is_custom || Number(!isDeepStrictEqual(numbered, byFormat));
    storeUnits(db, society.id, numbered);
    db.update(Wings, wing_id, { is_setup: 1, is_custom });
  }

  const completes = finishes && !wing.is_setup && societyRecord(db, society).is_setup;
  const route = completes ? 'AdminDashboard' : 'Wings';
  return { wing: { id: wing_id }, message: `Wing ${wing.name} is saved.`, route };
});

answer('admin', WING_SETUP_AGAIN, rights, call => checkPassword(call, () => emptyWing(call)));

function emptyWing({ body, db, society, member }: MemberCall<{ id: number }>) {
  const wing = own({ db, society }, Wings, body.id);
  checkWing(member, wing.id);
  if (isInUse(db, wing.id))
    throw new Refusal(`Wing ${wing.name} has members, bills or other entries. It can't be set up again.`);
  rememberSetUp(db, society);
  // Only declined requests are left.
  db.run`delete from memberships where unit_id in (select id from units where wing_id = ${wing.id})`;
  db.run`delete from units where wing_id = ${wing.id}`;
  db.update(Wings, wing.id, { total_floor: 0, max_unit_per_floor: 0, is_setup: 0, is_custom: 0 });
  return { message: `Wing ${wing.name} is empty now. Please set it up again.` };
}

/** Stores what the first step asks for. A finished wing keeps its dimensions. */
function saveForm({ body, db, society }: MemberCall<WingSetUp>, wing?: WingRow): number {
  const name = required(body.name, 'Name', 30);
  const twin = db.one`
    select id from wings where society_id = ${society.id} and name = ${name} collate nocase and id <> ${wing?.id ?? 0}`;
  if (twin) throw new Refusal(`There is a wing ${name} already. Please choose another name.`);
  const isRow = society.type === societyType.rowHouses;
  const number_format = choice(body.number_format, isRow ? [1, 2] : [1, 2, 3, 4, 5], 'Number Format');
  const form = { name, number_format };
  if (wing?.is_setup) {
    db.update(Wings, wing.id, form);
    return wing.id;
  }
  // More than 99 floors or places on a floor would give two units the same number.
  const total_floor = isRow ? 1 : integer(body.total_floor, 'Total Floor', 1, 99);
  const max_unit_per_floor = isRow
    ? integer(body.max_unit_per_floor, 'Total Unit', 1, 500)
    : integer(body.max_unit_per_floor, 'Maximum Unit Per Floor', 1, 99);
  const shape = { ...form, total_floor, max_unit_per_floor };
  if (!wing) {
    rememberSetUp(db, society);
    return db.insert(Wings, { society_id: society.id, ...shape });
  }
  db.update(Wings, wing.id, shape);
  return wing.id;
}

/** A unit whose status was not sent keeps the one that it has. 0 stands for a place without a unit. */
function readStatus(unit: unknown) {
  const { status } = record(unit, 'Units');
  if (status === undefined) return;
  return choice(status, [...unitLegend.map(({ id }) => id), 0], 'Status') || closed;
}

/** The wing with the statuses posted for its places; where units were `confirmed`, with theirs alone. */
function withStatuses(db: Database, wing: Wing, statuses: (number | undefined)[][], confirmed?: number[]): Wing {
  const only = confirmed && new Set(confirmed);
  if (only && wing.floor_info.flat().filter(unit => only.has(unit.id!)).length < only.size)
    throw new Refusal(`Wing ${wing.name} was set up again in the meantime. Please open it anew.`);
  const floor_info = wing.floor_info.map((units, floor) =>
    units.map((unit, position) => {
      if (only && !only.has(unit.id!)) return unit;
      const status = statuses[floor]?.[position] ?? unit.status;
      if (status === closed && unit.status !== closed && unit.id && isTaken(db, unit.id))
        throw new Refusal(`${unitName(wing, unit)} has a member or a join request, so it can't be closed.`);
      return { ...unit, status };
    }),
  );
  return { ...wing, floor_info };
}

/** Somebody has the unit or has asked for it. */
const isTaken = (db: Database, unit_id: number) =>
  db.one`
    select unit_id from memberships where unit_id = ${unit_id} and status <> 3
    union select unit_id from extra_units where unit_id = ${unit_id}` !== undefined;

/** What stands at a place keeps its id, whatever becomes of its number and status. */
function storeUnits(db: Database, society_id: number, wing: Wing) {
  for (const [floor, units] of wing.floor_info.entries())
    for (const [position, { number, status }] of units.entries())
      db.run`
        insert into units (society_id, wing_id, floor, position, number, status)
        values (${society_id}, ${wing.id}, ${floor}, ${position}, ${String(number ?? '')}, ${status})
        on conflict (wing_id, floor, position) do update set number = excluded.number, status = excluded.status`;
}

/**
 * Whatever any feature keeps for a unit (members, bills, vehicles …) would go with the unit. Only somebody who was
 * declined has no part in it.
 */
function isInUse(db: Database, wing_id: number) {
  const hasMember = db.one`
    select memberships.id from units join memberships on unit_id = units.id
    where wing_id = ${wing_id} and memberships.status <> 3`;
  if (hasMember) return true;
  const units = db.all<{ id: number }>`select id from units where wing_id = ${wing_id}`.map(({ id }) => id);
  return db.referrers(Units, units).some(table => table !== Memberships);
}
