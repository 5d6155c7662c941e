import { chmodSync } from 'node:fs';
import { DatabaseSync, type SQLInputValue, type SQLOutputValue, type StatementSync } from 'node:sqlite';
import { Refusal } from '../refusal.ts';
import { SetupError } from '../settings.ts';
import { migrate } from './migrate.ts';
import { schema as declared, type NewRow, type Row, type Schema, type Table, type TableWith } from './schema.ts';
import { sql, type SqlPart } from './sql.ts';

type Query = [texts: TemplateStringsArray, ...parts: SqlPart[]];
/** Makes an unknown column a type error also where the values are not written out in the call. */
type OnlyColumns<T extends Table, Values> = Values & Record<Exclude<keyof Values, keyof Row<T>>, never>;
/** The values that a row must have. As in SQL, null matches nothing. */
type Filter<T extends Table> = { [Name in keyof Row<T>]?: Row<T>[Name] | null };
type WithId = TableWith<{ id: number }>;

export type Database = ReturnType<typeof wrap>;
export type ReadOnlyDatabase = Pick<Database, 'all' | 'one' | 'value' | 'find' | 'findAll' | 'get'>;

/** Opens a database file, or makes it, and brings it in line with the declarations. Throws where it can't. */
export function openDatabase(file: string, schema: Schema = declared): Database {
  // Another process, such as a backup, may hold the file for a moment.
  const sqlite = new DatabaseSync(file, { timeout: 5000 });
  try {
    if (file !== ':memory:') keepPrivate(file);
    // What the server has confirmed must survive a crash and a power cut.
    sqlite.exec('pragma journal_mode = wal; pragma synchronous = full');
    // What undoes a single statement is needed only until it ends, and a large bill has thousands of them.
    sqlite.exec('pragma temp_store = memory');
    // Up to 64 MB. With the default of 2 MB, a long list reads most of its pages from the file again.
    sqlite.exec('pragma cache_size = -64000');
    // Pages that are not in that cache yet are read without being copied.
    sqlite.exec('pragma mmap_size = 1000000000');
    for (const [name, compute] of schema.functions)
      sqlite.function(name, { deterministic: true }, compute as (...values: SQLOutputValue[]) => SQLInputValue);
    const db = wrap(sqlite, schema);
    // Copied without the log beside it, or put beside another's, a file opens and then loses what is saved in it. Once
    // brought up to date, it would not open in the version before either.
    if (db.value`pragma quick_check(1)` !== 'ok')
      throw new SetupError(`${file} is damaged. Please copy it anew, or restore a backup, as OPERATING.md says.`);
    migrate(sqlite, db, schema);
    return db;
  } catch (error) {
    sqlite.close();
    throw error;
  }
}

/** People's papers lie in it. SQLite gives the files that it makes beside it the same rights. */
function keepPrivate(file: string) {
  for (const suffix of ['', '-wal', '-shm'])
    try {
      chmodSync(file + suffix, 0o600);
    } catch {
      // It is not there, or another user's.
    }
}

const foreignKeyFailed = 787;

function wrap(sqlite: DatabaseSync, schema: Schema) {
  const statements = new Map<string, StatementSync>();
  function prepare(text: string) {
    const statement = statements.get(text) ?? sqlite.prepare(text);
    statements.set(text, statement);
    return statement;
  }

  function run(text: string, values: SQLInputValue[]) {
    try {
      return prepare(text).run(...values);
    } catch (error) {
      const isInUse = (error as { errcode?: number }).errcode === foreignKeyFailed && /^\s*delete\b/.test(text);
      throw isInUse ? new Refusal("This can't be deleted: other entries refer to it.") : error;
    }
  }

  /** Checking the names keeps a stray key of a request out of the SQL. */
  function split(table: Table, entries: [string, unknown][]) {
    const stray = entries.find(([name]) => !Object.hasOwn(table.columns, name));
    if (stray) throw new Error(`${table.name} has no column ${stray[0]}.`);
    return { names: entries.map(([name]) => name), values: entries.map(([, value]) => value as SQLInputValue) };
  }
  const given = (row: object) => Object.entries(row).filter(([, value]) => value !== undefined);

  function select(table: Table, filter: object) {
    const { names, values } = split(table, Object.entries(filter));
    const where = names.map(name => `${name} = ?`).join(' and ') || 'true';
    return { text: `select * from ${table.name} where ${where}`, values };
  }

  function one<Found = unknown>(...query: Query) {
    const { text, values } = sql(...query);
    return prepare(text).get(...values) as Found | undefined;
  }

  function find<T extends Table>(table: T, filter: Filter<T>) {
    const { text, values } = select(table, filter);
    return prepare(text).get(...values) as Row<T> | undefined;
  }

  return {
    /** db.all<Gate>`select id, name from gates where society_id = ${society.id}` */
    all<Found = unknown>(...query: Query) {
      const { text, values } = sql(...query);
      return prepare(text).all(...values) as Found[];
    },
    one,
    /** The first column of the first row. */
    value: <Value = unknown>(...query: Query) => Object.values(one<object>(...query) ?? {})[0] as Value | undefined,
    /** Returns how many rows changed. */
    run(...query: Query) {
      const { text, values } = sql(...query);
      return Number(run(text, values).changes);
    },

    find,
    /** In the order in which the rows were stored. */
    findAll<T extends Table>(table: T, filter: Filter<T>) {
      const { text, values } = select(table, filter);
      return prepare(`${text} order by rowid`).all(...values) as Row<T>[];
    },
    /** A row that is known to exist, because another refers to it. For an id from a request, use `own`. */
    get<T extends WithId>(table: T, id: number): Row<T> {
      const row = find<WithId>(table, { id });
      if (!row) throw new Error(`${table.name} has no row ${id}.`);
      return row as Row<T>;
    },
    /** Returns the new row's id. */
    insert<T extends Table, Values extends NewRow<T>>(table: T, row: OnlyColumns<T, Values>) {
      const { names, values } = split(table, given(row));
      const columns = names.length ? `(${names}) values (${names.map(() => '?')})` : 'default values';
      return Number(run(`insert into ${table.name} ${columns}`, values).lastInsertRowid);
    },
    /** Columns whose value is undefined stay as they are. */
    update<T extends WithId, Values extends Partial<Row<T>>>(table: T, id: number, changes: OnlyColumns<T, Values>) {
      const { names, values } = split(table, given(changes));
      if (names.length)
        run(`update ${table.name} set ${names.map(name => `${name} = ?`)} where id = ?`, [...values, id]);
    },
    /** Throws a Refusal while another row refers to this one. */
    delete: (table: WithId, id: number) => void run(`delete from ${table.name} where id = ?`, [id]),

    /** The tables with a row that refers to any of these rows of `to`. */
    referrers(to: WithId, ids: readonly number[]) {
      const refers = (table: Table, name: string) =>
        prepare(`select 1 from ${table.name} where ${name} in (select value from json_each(?))`).get(
          JSON.stringify(ids),
        );
      return [...schema.tables.values()].filter(table =>
        Object.entries(table.columns).some(([name, { references }]) => references === to.name && refers(table, name)),
      );
    },

    /** All or nothing. Inside another transaction a failure undoes only this one's own work. */
    transaction<Result>(work: () => Result & NotAwaited): Result {
      const isInner = sqlite.isTransaction;
      sqlite.exec(isInner ? 'savepoint inner_work' : 'begin immediate');
      try {
        const result = work();
        if (result instanceof Promise) {
          result.catch(() => {});
          throw new Error('A transaction must not await anything: it would end before its work has.');
        }
        sqlite.exec(isInner ? 'release inner_work' : 'commit');
        return result;
      } catch (error) {
        // Some errors, such as a full disk, have ended the transaction already.
        if (sqlite.isTransaction) sqlite.exec(isInner ? 'rollback to inner_work; release inner_work' : 'rollback');
        throw error;
      }
    },
    close: () => sqlite.close(),
  };
}

/** Anything but a promise. */
export type NotAwaited = (object & { then?: never }) | string | number | boolean | null | undefined | void;
