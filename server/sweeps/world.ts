import type { Role } from '../../protocol/endpoint.ts';
import { completeMap, permissionIds } from '../../protocol/permissions.ts';
import { memberStatus, memberType } from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { EventAnswers } from '../community/event-records.ts';
import { MeetingReplies } from '../community/meeting-records.ts';
import { PollVotes } from '../community/poll-records.ts';
import { schema, type Table } from '../core/database/schema.ts';
import { nameOf, sql } from '../core/database/sql.ts';
import { Notifications } from '../core/messages/notify.ts';
import {
  AdminRoles,
  MemberPermissions,
  Memberships,
  People,
  Units,
  Wings,
  type Membership,
  type UnitRow,
} from '../core/society/records.ts';
import type { Party } from '../scenarios/access.ts';
import { importFeatureFiles } from '../scenarios/find.ts';
import {
  fixtures,
  type Fixture,
  type HomeScope,
  type Scopes,
  type SocietyScope,
  type WingScope,
} from '../scenarios/fixtures.ts';
import { endMembership } from '../society/past-members.ts';
import { testServer } from '../testing.ts';

await importFeatureFiles('fixture.ts');

/**
 * In every table the ids of the caller's rows, of the other party's and of what a request inserts begin above these.
 * So an id says whose row it is, and trying the first few ids of a party reaches all of its tables.
 */
export const idsFrom = { own: 1_000_000, other: 2_000_000, inserted: 3_000_000 };

const wingRole = 'Wing admin';

export type World = ReturnType<typeof openWorld>;

/** A server with one society, wing and home, which are the caller's own. Its clock stands still. */
export function openWorld(setup: Parameters<typeof testServer>[0] = {}) {
  const start = new Date();
  const server = testServer({ ...setup, clock: () => start });
  const { db } = server;
  const tables = [...schema.tables.values()];
  const lastRowids = () => tables.map(table => db.value<number>`select coalesce(max(rowid), 0) from ${nameOf(table)}`!);

  function continueIdsAt(id: number) {
    db.run`delete from sqlite_sequence`;
    for (const { name } of tables) db.run`insert into sqlite_sequence (name, seq) values (${name}, ${id})`;
  }

  /** Adds the core's records to a scope and runs its fixtures. Those of wider scopes have run already. */
  function fill<Name extends keyof Scopes>(name: Name, records: Omit<Scopes[Name], 'get'>, wider?: SocietyScope) {
    const made = new Map<Fixture, unknown>();
    function get<Made>(fixture: Fixture<Made>): Made {
      if (fixture.scope !== name && !wider) throw new Error(`A ${fixture.scope}'s fixture is needed in a wider scope.`);
      if (fixture.scope !== name) return wider!.get(fixture);
      if (!made.has(fixture)) made.set(fixture, fixture.make(scope as never));
      return made.get(fixture) as Made;
    }
    const scope = { ...records, get } as Scopes[Name];
    for (const fixture of fixtures) if (fixture.scope === name) get(fixture);
    return scope;
  }

  /** A member with a login, a session and an unread notification. */
  function member(
    { society, tag }: Pick<SocietyScope, 'society' | 'tag'>,
    role: Role,
    given: Partial<Membership> = {},
  ) {
    const person = server.person({ first_name: tag, last_name: role, email: `${tag}.${role}@example.com` });
    const fields = { person, last_login: server.now(), ...given };
    const made = role === 'admin' ? server.admin(society, fields) : server.member(society, role, fields);
    server.enter(made);
    db.insert(Notifications, { membership_id: made.id, subject: tag, message: tag, created_at: server.now() });
    return made;
  }

  function seedSociety(tag: string): SocietyScope {
    const society = server.society({ name: `${tag} society` });
    const society_id = society.id;
    db.insert(MemberPermissions, { society_id, unit_status_id: memberType.owner, data: mapOf('user', []) });
    db.insert(AdminRoles, { society_id, name: wingRole, data: mapOf('admin', permissionIds.admin) });
    const people = { admin: member({ society, tag }, 'admin'), guard: member({ society, tag }, 'visitor') };
    const { transaction } = server;
    return transaction(work => fill('society', { ...work, transaction, make: server, tag, society, ...people }));
  }

  function seedWing(wider: SocietyScope, tag: string): WingScope {
    const society_id = wider.society.id;
    const wing = db.get(Wings, db.insert(Wings, { society_id, name: tag, max_unit_per_floor: 4, is_setup: 1 }));
    const permission_id = db.find(AdminRoles, { society_id, name: wingRole })!.id;
    const wingAdmin = member({ ...wider, tag }, 'admin', { permission_id, permission_wing_id: wing.id });
    return fill('wing', { ...wider, tag, wing, wingAdmin }, wider);
  }

  /** Each home takes a floor of its own. With `sharing` its resident is of another home's unit, as this type of member. */
  function seedHome(wider: WingScope, tag: string, sharing?: { unit: UnitRow; type: number }): HomeScope {
    const { id: wing_id, society_id, total_floor: floor } = db.get(Wings, wider.wing.id);
    db.update(Wings, wing_id, { total_floor: floor + 1 });
    const { owner, rented } = unitStatus;
    const [ownUnit, rentedUnit, extraUnit, emptyUnit] = [owner, rented, owner, owner].map((status, position) => {
      const number = `${floor + 1}0${position + 1}`;
      return db.get(Units, db.insert(Units, { society_id, wing_id, floor, position, number, status }));
    });
    const place = { ...wider, tag };
    const resident = (unit_id: number, unit_status_id: number, status: number = memberStatus.active) =>
      member(place, 'user', { unit_id, unit_status_id, status, member_count: 2, child_member_count: 1 });
    const unit = sharing?.unit ?? ownUnit;
    const people = {
      resident: resident(unit.id, sharing?.type ?? memberType.owner),
      landlord: resident(rentedUnit.id, memberType.owner),
      tenant: resident(rentedUnit.id, memberType.tenant),
      applicant: resident(emptyUnit.id, memberType.owner, memberStatus.waiting),
      worker: member(place, 'worker'),
      vendor: member(place, 'vendor'),
    };
    return fill('home', { ...place, unit, rentedUnit, extraUnit, emptyUnit, ...people }, wider);
  }

  continueIdsAt(idsFrom.own);
  const ownSociety = seedSociety('Own');
  const ownWing = seedWing(ownSociety, 'Own');
  const own = seedHome(ownWing, 'Own');
  continueIdsAt(idsFrom.inserted);

  /** Gives the own home's resident, or its wing's admin, these permissions and no others. */
  function grant(role: Role, ids: readonly number[]) {
    const data = mapOf(role, ids);
    if (role === 'admin') db.update(AdminRoles, own.wingAdmin.permission_id, { data });
    if (role === 'user') db.run`update member_permissions set data = ${data} where society_id = ${own.society.id}`;
  }
  grant('user', permissionIds.user);

  /** Makes room for another person's reply and vote, of which a unit has only one, and if need be for a tenant. */
  function shareUnit(isLet: boolean) {
    if (isLet) db.update(Units, own.unit.id, { status: unitStatus.rented });
    for (const table of [MeetingReplies, EventAnswers, PollVotes])
      db.run`delete from ${nameOf(table)} where unit_id = ${own.unit.id}`;
  }

  /** The own unit's owner before the own home's resident, who has left by now. Their records are made as its household. */
  function seedPredecessor() {
    const { resident, society, admin: member } = own;
    db.update(Memberships, resident.id, { status: memberStatus.waiting });
    const home = seedHome(ownWing, 'Other', { unit: own.unit, type: memberType.owner });
    server.transaction(work => endMembership({ ...work, society, member }, home.resident));
    db.update(Memberships, resident.id, { status: memberStatus.active });
    return home;
  }

  const others: Record<Party, () => HomeScope> = {
    otherSociety: () => seedHome(seedWing(seedSociety('Other'), 'Other'), 'Other'),
    otherWing: () => seedHome(seedWing(ownSociety, 'Other'), 'Other'),
    neighbour: () => seedHome(ownWing, 'Other'),
    household: () => seedHome(ownWing, 'Other', { unit: own.unit, type: memberType.tenant }),
    predecessor: seedPredecessor,
  };

  function seedOther(party: Party) {
    const before = lastRowids();
    continueIdsAt(idsFrom.other);
    const home = others[party]();
    continueIdsAt(idsFrom.inserted);
    const after = lastRowids();
    const filters = tables.map((table, at) =>
      referencesOf(table).reduce(
        (others, column) => sql`${others} or +${column} between ${idsFrom.other} and ${idsFrom.inserted}`,
        sql`rowid between ${before[at] + 1} and ${after[at]}`,
      ),
    );
    /** By table: the party's rows, and every row that refers to one of them. */
    const rows = () =>
      new Map(
        tables.map((table, at) => [table, db.all`select * from ${nameOf(table)} where ${filters[at]} order by rowid`]),
      );
    return { home, rows };
  }

  /** Runs `work` and takes back whatever it has stored. */
  async function temporarily<Result>(work: () => Promise<Result>) {
    db.run`savepoint sweep`;
    try {
      return await work();
    } finally {
      db.run`rollback to sweep`;
      db.run`release sweep`;
    }
  }

  return { server, own, grant, shareUnit, seedOther, temporarily };
}

const mapOf = (role: Role, allowed: readonly number[]) =>
  JSON.stringify({ ...completeMap(permissionIds[role], 0), ...completeMap(allowed, 1) });

/** The columns that hold an id, also where no reference is declared. Any society may enter any person's number. */
const referencesOf = ({ columns }: Table) =>
  Object.entries(columns)
    .filter(([name, { references }]) => (references ? references !== People.name : name.endsWith('_id')))
    .map(([name]) => nameOf({ name, columns: {} }));
