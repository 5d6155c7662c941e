import type { DatabaseSync } from 'node:sqlite';
import { fingerprint } from '../secrets.ts';
import type { Database } from './database.ts';
import type { Schema, Table } from './schema.ts';

/** The database is not what the declarations describe. Nothing in it was changed. */
export class SchemaMismatch extends Error {
  constructor(differences: string[]) {
    const lines = differences.map(difference => `\n- ${difference}`).join('');
    super(`The database does not match this version of the server, and no migration covers it:${lines}`);
  }
}

/**
 * Brings a database in line with the declarations, all or nothing: adds new tables and columns, renews indexes and
 * triggers, runs the migrations that it has not had, and checks the result.
 */
export function migrate(sqlite: DatabaseSync, db: Database, schema: Schema) {
  const tables = [...schema.tables.values()];
  const derived = new Map(tables.flatMap(indexesAndTriggersOf));
  const stored = (type: string) =>
    db.all<{ name: string; sql: string }>`
      select name, sql from sqlite_schema where type = ${type} and name not like 'sqlite%' and name <> 'migrations'`;
  const drop = (type: string, isKept: (name: string, sql: string) => boolean) => {
    for (const { name, sql } of stored(type)) if (!isKept(name, sql)) sqlite.exec(`drop ${type} "${name}"`);
  };
  const columnsOf = (table: Table) =>
    db.all<{ name: string }>`select name from pragma_table_info(${table.name})`.map(({ name }) => name);

  function addMissing(table: Table, willBeRebuilt: boolean) {
    const present = columnsOf(table);
    if (!present.length) return sqlite.exec(createTable(table));
    for (const [name, { definition }] of Object.entries(table.columns)) {
      if (present.includes(name)) continue;
      const wanted = definition(name);
      const needsValues = /primary key|not null(?! default)/.test(wanted);
      // Such a column starts untyped and empty, for the migration to fill. Without a migration the check reports it.
      if (!needsValues || willBeRebuilt)
        sqlite.exec(`alter table ${table.name} add column ${name} ${needsValues ? 'any' : wanted}`);
    }
  }

  function rebuild(table: Table) {
    const { name } = table;
    const columns = Object.keys(table.columns).join();
    const hasIds = Object.entries(table.columns).some(([key, column]) =>
      column.definition(key).endsWith('autoincrement'),
    );
    const lastId = hasIds && db.value<number>`select seq from sqlite_sequence where name = ${name}`;
    sqlite.exec(`
      create temp table rebuilt as select ${columns} from ${name} order by rowid;
      drop table ${name};
      ${createTable(table)};
      insert into ${name} (${columns}) select ${columns} from rebuilt;
      drop table rebuilt`);
    if (!lastId) return;
    // The ids of deleted rows stay used.
    db.run`delete from sqlite_sequence where name = ${name}`;
    db.run`insert into sqlite_sequence (name, seq) values (${name}, cast(${lastId} as integer))`;
  }

  function missingDerived() {
    const present = new Set([...stored('index'), ...stored('trigger')].map(({ name }) => name));
    return [...derived].filter(([name]) => !present.has(name));
  }

  /** Without the triggers, a migration that changes amounts would leave their sums behind. */
  function addDerivedForMigrations() {
    for (const [, sql] of missingDerived())
      try {
        sqlite.exec(sql);
      } catch {
        // A unique index may have to wait for the migration that removes the duplicates. It is tried again at the end.
      }
  }

  function apply() {
    const isNew = stored('table').length === 0;
    sqlite.exec('create table if not exists migrations (name text primary key) strict');
    const done = db.all<{ name: string }>`select name from migrations`.map(({ name }) => name);
    const unknown = done.filter(name => !schema.migrations.has(name));
    if (unknown.length) throw new SchemaMismatch(unknown.map(name => `A newer server has applied "${name}".`));

    const names = [...schema.migrations.keys()].filter(name => !done.includes(name)).toSorted();
    // A new database is made as declared, so it has nothing to catch up on.
    const pending = isNew ? [] : names.map(name => ({ name, ...schema.migrations.get(name) }));
    const rebuilt = new Set(pending.flatMap(({ rebuild = [] }) => rebuild));

    for (const type of ['trigger', 'index']) drop(type, (name, sql) => derived.get(name) === sql);
    for (const table of tables) addMissing(table, rebuilt.has(table));
    if (pending.length) addDerivedForMigrations();
    for (const { name, run } of pending) explain(`The migration "${name}"`, () => db.transaction(() => run?.(db)));
    // Copying rows back must not set off the triggers that keep sums.
    if (rebuilt.size) drop('trigger', () => false);
    for (const table of rebuilt) explain(`Rebuilding ${table.name}`, () => rebuild(table));
    for (const name of names) db.run`insert into migrations (name) values (${name})`;

    const differences = stored('table').flatMap(({ name, sql }) => compare(name, sql, schema.tables.get(name)));
    if (pending.length)
      for (const { table } of db.all<{ table: string }>`select distinct "table" from pragma_foreign_key_check`)
        differences.push(`Rows of ${table} refer to rows that are gone.`);
    if (differences.length) throw new SchemaMismatch(differences);

    for (const [name, sql] of missingDerived()) explain(`Making ${name}`, () => sqlite.exec(sql));
  }

  // Otherwise dropping a table to rebuild it would delete the rows that refer to it.
  sqlite.exec('pragma foreign_keys = off');
  db.transaction(apply);
  sqlite.exec('pragma foreign_keys = on');
}

function explain(step: string, work: () => void) {
  try {
    work();
  } catch (error) {
    throw new SchemaMismatch([`${step} failed: ${(error as Error).message}`]);
  }
}

const definitionsOf = ({ columns, checks = [] }: Table) => [
  ...Object.entries(columns).map(([name, { definition }]) => `${name} ${definition(name)}`),
  ...checks.map(check => `check (${check})`),
];

const createTable = (table: Table) => `CREATE TABLE ${table.name} (${definitionsOf(table).join(', ')}) strict`;

/** By name, each statement spelt as SQLite stores it. */
function indexesAndTriggersOf({ name, indexes = [], unique = [], triggers = {} }: Table): [string, string][] {
  const index = (kind: string) => (declaration: string) => {
    const [columns, condition] = declaration.split(' where ');
    // The words alone would give "where paid < total" and "where paid = total" the same name.
    const label = `${name}_${declaration}_${fingerprint(kind + declaration).slice(0, 6)}`.replace(/\W+/g, '_');
    const partial = condition ? ` where ${condition}` : '';
    return [label, `CREATE ${kind} ${label} on ${name} (${columns})${partial}`] as [string, string];
  };
  return [
    ...indexes.map(index('INDEX')),
    ...unique.map(index('UNIQUE INDEX')),
    ...Object.entries(triggers).map(([key, text]): [string, string] => [
      `${name}_${key}`,
      `CREATE TRIGGER ${name}_${key} ${text.trim()}`,
    ]),
  ];
}

/** How a stored table differs from its declaration. The order of the columns does not count. */
function compare(name: string, sql: string, table?: Table): string[] {
  if (!table) return [`The table ${name} is not declared.`];
  if (!/\)\s*strict$/i.test(sql)) return [`The table ${name} is not strict.`];
  const has = new Set(splitAtCommas(sql.slice(sql.indexOf('(') + 1, sql.lastIndexOf(')'))));
  const wanted = new Set(splitAtCommas(definitionsOf(table).join()));
  return [
    ...[...has.difference(wanted)].map(definition => `${name} has "${definition}", which is not declared.`),
    ...[...wanted.difference(has)].map(definition => `${name} lacks "${definition}".`),
  ];
}

/** Commas inside brackets and quotes don't count. */
function splitAtCommas(list: string): string[] {
  const parts = [''];
  let depth = 0;
  for (const [token] of list.matchAll(/'[^']*'|[(),]|[^'(),]+/g)) {
    if (token === '(') depth++;
    if (token === ')') depth--;
    if (token === ',' && depth === 0) parts.push('');
    else parts[parts.length - 1] += token;
  }
  return parts.map(part => part.trim().replace(/\s+/g, ' '));
}
