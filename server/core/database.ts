import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';

type Columns = Record<string, string>;
const tables = new Map<string, { columns: Columns; indexes: string[] }>();

/**
 * Declares a table: its columns with their SQL types, and what it is looked up by. Opening a database makes what is
 * missing; a column that joins an existing table needs a default.
 */
export function table(name: string, columns: Columns, ...indexes: string[]) {
  tables.set(name, { columns, indexes });
}

type Row = Record<string, SQLInputValue>;
type Query<Result> = (text: TemplateStringsArray, ...values: SQLInputValue[]) => Result;

export type Database = ReturnType<typeof openDatabase>;

/** Values in the template texts are always bound, never part of the SQL: db.one`select * from gates where id = ${id}`. */
export function openDatabase(file: string) {
  const sqlite = new DatabaseSync(file);
  // Whatever was answered must outlive the process and the power.
  sqlite.exec('pragma journal_mode = wal; pragma synchronous = full; pragma foreign_keys = on');
  const prepared = new Map<string, StatementSync>();
  const prepare = (sql: string) => {
    const known = prepared.get(sql) ?? sqlite.prepare(sql);
    prepared.set(sql, known);
    return known;
  };
  for (const [name, { columns, indexes }] of tables) makeTable(sqlite, name, columns, indexes);

  const insert = (into: string, row: Row) => {
    const keys = Object.keys(row).map(column);
    const sql = `insert into ${column(into)} (${keys}) values (${keys.map(() => '?')})`;
    return Number(prepare(sql).run(...Object.values(row)).lastInsertRowid);
  };
  const update = (into: string, id: SQLInputValue, row: Row) => {
    const changes = Object.keys(row).map(key => `${column(key)} = ?`);
    if (changes.length) prepare(`update ${column(into)} set ${changes} where id = ?`).run(...Object.values(row), id);
  };
  const find = <Found = any>(from: string, by: Row) => {
    const where = Object.keys(by).map(key => `${column(key)} = ?`);
    return prepare(`select * from ${column(from)} where ${where.join(' and ')}`).get(...Object.values(by)) as
      Found | undefined;
  };
  /** The tables that keep something for any of these rows of `to`. */
  const referrers = (to: string, ids: readonly number[]) =>
    [...tables]
      .filter(([name, { columns }]) =>
        Object.entries(columns).some(
          ([key, type]) =>
            `${type} `.includes(`references ${to} `) &&
            prepare(`select 1 from ${name} where ${key} in (select value from json_each(?))`).get(JSON.stringify(ids)),
        ),
      )
      .map(([name]) => name);
  let depth = 0;

  return {
    all: ((text, ...values) => prepare(text.join('?')).all(...values)) as <Found = any>(
      ...query: Parameters<Query<Found[]>>
    ) => Found[],
    one: ((text, ...values) => prepare(text.join('?')).get(...values)) as <Found = any>(
      ...query: Parameters<Query<Found | undefined>>
    ) => Found | undefined,
    /** Answers how many rows changed. */
    run: ((text, ...values) => Number(prepare(text.join('?')).run(...values).changes)) as Query<number>,
    find,
    referrers,
    insert,
    update,
    /** All or nothing. Inside another transaction it is a part of that one. */
    transaction<Result>(work: () => Result): Result {
      if (depth > 0) return work();
      sqlite.exec('begin immediate');
      depth++;
      try {
        const result = work();
        sqlite.exec('commit');
        return result;
      } catch (failure) {
        sqlite.exec('rollback');
        throw failure;
      } finally {
        depth--;
      }
    },
    close: () => sqlite.close(),
  };
}

function makeTable(sqlite: DatabaseSync, name: string, columns: Columns, indexes: string[]) {
  const definitions = Object.entries(columns).map(([key, type]) => `${key} ${type}`);
  sqlite.exec(`create table if not exists ${name} (${definitions.join(', ')})`);
  const present = new Set(
    sqlite
      .prepare(`pragma table_info(${name})`)
      .all()
      .map(found => found.name),
  );
  for (const [key, type] of Object.entries(columns)) {
    if (!present.has(key)) sqlite.exec(`alter table ${name} add column ${key} ${type}`);
  }
  for (const on of indexes) {
    const unique = on.startsWith('unique ') ? 'unique ' : '';
    const what = on.slice(unique.length);
    const label = `${name}_${what.replace(/\W+/g, '_')}`;
    sqlite.exec(`create ${unique}index if not exists ${label} on ${name} ${what.startsWith('(') ? what : `(${what})`}`);
  }
}

/** Names of tables and columns come from our own code; this keeps a stray key of a request out of the SQL. */
function column(name: string) {
  if (!/^[a-z_0-9]+$/.test(name)) throw new Error(`Not a column: ${name}`);
  return name;
}
