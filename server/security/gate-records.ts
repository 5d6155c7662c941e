import type { GatekeeperAccount } from '../../protocol/security/gatekeepers.ts';
import type { Gate } from '../../protocol/security/gates.ts';
import type { Database, ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { sql } from '../core/database/sql.ts';
import { Memberships, Societies } from '../core/society/records.ts';

export const Gates = table(
  'gates',
  { id: types.id, society_id: types.of(Societies), name: types.text, image: types.text },
  { indexes: ['society_id'] },
);

/** What a gatekeeper membership has besides its name and number. The row is made when there is something to store. */
export const Guards = table(
  'guards',
  { membership_id: types.of(Memberships, 'cascade'), gate_id: types.maybe(Gates, 'set null'), notes: types.text },
  { unique: ['membership_id'], indexes: ['gate_id'] },
);

export const gatesOf = (db: ReadOnlyDatabase, society_id: number) =>
  db.all<Gate>`select id, name, image from gates where society_id = ${society_id} order by name`;

/** The gate at which a guard stands, if any. */
export const gateOf = (db: ReadOnlyDatabase, membership_id: number) =>
  db.one<Gate>`select id, name, image from guards join gates on id = gate_id where membership_id = ${membership_id}`;

/** The caller checks that the gate is the society's own. */
export const chooseGate = (db: Database, membership_id: number, gate_id: number | null) => db.run`
  insert into guards (membership_id, gate_id) values (${membership_id}, ${gate_id})
  on conflict (membership_id) do update set gate_id = excluded.gate_id`;

const accounts = sql`
  select id, first_name, last_name, country_code_1, contact, email, image, status,
    coalesce(notes, '') as notes, coalesce(gate_id, 0) as gate_number
  from memberships left join guards on membership_id = id where role = 'visitor'`;

export const guardAccount = (db: ReadOnlyDatabase, membership_id: number) =>
  db.one<GatekeeperAccount>`${accounts} and id = ${membership_id}`!;

export const guardsOf = (db: ReadOnlyDatabase, society_id: number) =>
  db.all<GatekeeperAccount>`${accounts} and society_id = ${society_id} order by first_name collate nocase, last_name, id`;
