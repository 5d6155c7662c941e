import type { Named } from '../../protocol/options.ts';
import { memberType } from '../../protocol/society/members.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { types } from '../core/database/schema.ts';
import { anyOf, sql, when, type Fragment } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { choice, list } from '../core/requests/read.ts';
import { checkWing, isDenied, reaches } from '../core/requests/rights.ts';
import { byUnit } from '../core/society/layout.ts';
import { isActiveResident, occupantsOf, unitsOfResident } from '../core/society/occupancy.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { wingNamesOf } from '../core/society/societies.ts';

/** Whom an announcement, a meeting, a poll or an event is for. An owner belongs to the wing of each of their units. */

type Context = Pick<MemberCall, 'society' | 'member'> & { db: ReadOnlyDatabase };

/** For the table of such items: the ids of the wings and of the member types, each as a JSON list. */
export const audienceColumns = { wing_ids: types.textOr('[]'), type_ids: types.textOr('[]') };

/** A row with `audienceColumns`. A list that is left out means all: `{ society_id }` is the whole society. */
export type Audience = { society_id: number; wing_ids?: string; type_ids?: string };

export const idsOf = (stored: string): number[] => JSON.parse(stored);

/** The member types as announcements and meetings name them. */
export const addressedTypes = [
  { id: memberType.owner, name: 'Owner' },
  { id: memberType.tenant, name: 'Rent' },
];

/** What an editor offers. A committee member who is limited to a wing addresses only that one. */
export const audienceChoices = ({ db, society, member: { permission_wing_id } }: Context) => ({
  wings: wingNamesOf(db, society.id, permission_wing_id),
  types: addressedTypes,
});

/** Validates a posted list of ids and returns it as it is stored. */
export function readChoices(posted: unknown, options: readonly Named[], label: string) {
  const ids = options.map(({ id }) => id);
  const chosen = list(posted, id => choice(id, ids, label), label);
  if (!chosen.length) throw new Refusal(`${label}: please choose at least one.`);
  return JSON.stringify(ids.filter(id => chosen.includes(id)));
}

/** Refuses a committee member with a wing limit the change of an item that is for other wings too. */
export const checkManages = (member: Membership, { wing_ids }: Pick<Audience, 'wing_ids'>) =>
  checkWing(member, ...idsOf(wing_ids ?? '[]'));

/** The same for the record that the app gets. */
export const markManaged = (member: Membership, { wing_ids }: Pick<Audience, 'wing_ids'>) => ({
  may_change: Number(reaches(member, idsOf(wing_ids ?? '[]'))),
});

/**
 * The condition on a table with `audienceColumns` for the rows that a member may see: a resident what is addressed to
 * them, a committee member what reaches their wing.
 */
export function isFor(member: Membership) {
  const { role, unit_status_id, permission_wing_id: limit } = member;
  if (role === 'admin') return limit ? concerns(limit) : sql`true`;
  return sql`${unit_status_id} in (select value from json_each(type_ids)) and ${concernsHomeOf(member)}`;
}

/** The condition on a table with `wing_ids` for the rows that name this wing, or one of a subquery's. */
export const concerns = (wings: Fragment | number) =>
  sql`exists (select 1 from json_each(wing_ids) where value in (${wings}))`;

export const concernsHomeOf = (resident: Membership) =>
  concerns(sql`select wing_id from units where ${isTheirs(resident)}`);

const isTheirs = (resident: Membership) => sql`units.id in ${unitsOfResident(resident)}`;

const isAmong = (column: Fragment, ids?: string) =>
  when(ids, sql`and ${column} in (select value from json_each(${ids ?? null}))`);

/** The ids of a resident's units in the addressed wings, the one that they are registered on first. */
export const addressedUnitsOf = (db: ReadOnlyDatabase, { wing_ids }: Audience, resident: Membership) =>
  db.all<{ id: number }>`
    select id from units where ${isTheirs(resident)} ${isAmong(sql`wing_id`, wing_ids)}
    order by id <> ${resident.unit_id}, id`.map(unit => unit.id);

/** A subquery with a row of `membership_id` and `unit_id` for each addressed resident and each of their addressed units. */
export const addressed = ({ society_id, wing_ids, type_ids }: Audience) => {
  const residents = sql`memberships.society_id = ${society_id} and ${isActiveResident}
    ${isAmong(sql`unit_status_id`, type_ids)} ${isAmong(sql`wing_id`, wing_ids)}`;
  return sql`(
    select memberships.id as membership_id, unit_id
    from memberships join units on units.id = unit_id where ${residents}
    union all
    select membership_id, extra_units.unit_id
    from memberships join extra_units on membership_id = memberships.id
      join units on units.id = extra_units.unit_id where ${residents})`;
};

/** The member types that an item is for, without those who lack the `permission` to see such items. */
export const typesFor = (db: ReadOnlyDatabase, { society_id, type_ids }: Audience, permission?: number): number[] =>
  (type_ids ? idsOf(type_ids) : Object.values(memberType)).filter(
    unit_status_id => !isDenied(db, { role: 'user', society_id, unit_status_id } as Membership, permission),
  );

/** Who speaks for a unit: its tenant where such items are for tenants, else its owner. */
export function speakerOf(db: ReadOnlyDatabase, audience: Audience, unit_id: number, permission: number) {
  const { user_id, rent_user_id } = occupantsOf(db, { id: unit_id });
  const isForTenants = typesFor(db, audience, permission).includes(memberType.tenant);
  return db.find(Memberships, { id: (isForTenants && rent_user_id) || user_id });
}

/**
 * The membership ids of the addressed residents, for `notify`. Owners or tenants who lack the `permission` to see such
 * items are left out, and so are the units in `answered`, for a reminder.
 */
export function residentsOf(
  db: ReadOnlyDatabase,
  audience: Audience,
  permission?: number,
  answered: readonly number[] = [],
) {
  const type_ids = JSON.stringify(typesFor(db, audience, permission));
  return db.all<{ membership_id: number }>`
    select distinct membership_id from ${addressed({ ...audience, type_ids })}
    where unit_id not in ${anyOf(answered)}`.map(({ membership_id }) => membership_id);
}

/** For the grids: the notified units, each read as soon as one of its members has read a notification of the record. */
export function readByUnit({ db, society, member }: Context, kind: number, record_id: number) {
  const wing_ids = member.permission_wing_id ? JSON.stringify([member.permission_wing_id]) : undefined;
  const units = db.all<{ unit_id: number; is_read: number }>`
    select unit_id, max(is_read) as is_read
    from ${addressed({ society_id: society.id, wing_ids })} cross join notifications using (membership_id)
    where record_id = ${record_id} and kind = ${kind} group by unit_id`;
  return byUnit(units);
}
