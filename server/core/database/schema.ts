import type { SQLInputValue, SQLOutputValue } from 'node:sqlite';
import type { Database } from './database.ts';

/** How tables, SQL functions and migrations are declared. `migrate.ts` brings a database in line with them. */

type Column<Value = SQLInputValue, IsOptional extends boolean = boolean> = {
  /** The column's definition after its name. */
  definition: (name: string) => string;
  /** The name of the table that it refers to. */
  references?: string;
  /** Never set: it only carries the type of the values, and whether an insert may leave the column out. */
  types?: { value: Value; isOptional: IsOptional };
};
type Columns = Record<string, Column>;

type TableOptions = {
  /** Column lists, partial ones with their condition: "unit_id, due_date where paid < total". */
  indexes?: string[];
  unique?: string[];
  /** Conditions that every row must meet: "paid <= total". */
  checks?: string[];
  /** By name, each from its timing on: "after insert on allocations begin … end". */
  triggers?: Record<string, string>;
};

export type Table<Declared extends Columns = Columns> = TableOptions & { name: string; columns: Declared };

type TypesOf<T extends Table, Name extends keyof T['columns']> = NonNullable<T['columns'][Name]['types']>;
export type Row<T extends Table> = { [Name in keyof T['columns']]: TypesOf<T, Name>['value'] };
type RequiredColumn<T extends Table> = {
  [Name in keyof T['columns']]: TypesOf<T, Name>['isOptional'] extends true ? never : Name;
}[keyof T['columns']];
export type NewRow<T extends Table> = Partial<Row<T>> & Pick<Row<T>, RequiredColumn<T>>;

/** A table that has at least columns of these types. */
export type TableWith<Values extends Record<string, SQLInputValue>> = Table<{
  [Name in keyof Values]: Column<Values[Name]>;
}>;

const column = <Value, IsOptional extends boolean = true>(definition: string): Column<Value, IsOptional> => ({
  definition: () => definition,
});
const literal = (value: string | number) => (typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : value);

function oneOf<const Value extends string | number>(values: readonly Value[]): Column<Value, false>;
function oneOf<const Value extends string | number>(
  values: readonly Value[],
  initial: NoInfer<Value>,
): Column<Value, true>;
function oneOf(values: readonly (string | number)[], initial?: string | number): Column {
  const type = typeof values[0] === 'string' ? 'text' : 'integer';
  const fallback = initial === undefined ? '' : ` default ${literal(initial)}`;
  return { definition: name => `${type} not null${fallback} check (${name} in (${values.map(literal).join(', ')}))` };
}

function reference<Value, IsOptional extends boolean>(
  type: string,
  to: string,
  onDelete?: string,
): Column<Value, IsOptional> {
  const action = onDelete ? ` on delete ${onDelete}` : '';
  return { ...column<Value, IsOptional>(`${type} references ${to}${action}`), references: to };
}

type Referable = TableWith<{ id: number }>;

/** The kinds of columns. Tables are strict: a value of another kind is refused, never converted with a loss. */
export const types = {
  /** Never given twice, so a screen or a notification that names a deleted record can't reach a new one. */
  id: column<number>('integer primary key autoincrement'),
  key: column<string, false>('text primary key'),
  text: column<string>("text not null default ''"),
  textOr: (initial: string) => column<string>(`text not null default ${literal(initial)}`),
  integer: column<number>('integer not null default 0'),
  integerOr: (initial: number) => column<number>(`integer not null default ${initial}`),
  /** 0 or 1. */
  flag: oneOf<number>([0, 1], 0),
  /** Money, in whole paise. */
  amount: column<number>('integer not null default 0'),
  /** Areas, readings and prices, never amounts. */
  real: column<number>('real not null default 0'),
  /** For a number that may be missing although 0 is a value, such as a reading that was not taken yet. */
  realOrNull: column<number | null>('real'),
  json: column<string>("text not null default '{}'"),
  blob: column<Uint8Array, false>('blob not null'),
  /** One of a few fixed values. A new value needs a migration that rebuilds the table. */
  oneOf,
  /** The id of a row of another table. That row can't be deleted while it is referred to, unless `onDelete` says so. */
  of: (to: Referable, onDelete?: 'cascade') => reference<number, false>('integer not null', to.name, onDelete),
  /** The same, or null. */
  maybe: (to: Referable, onDelete?: 'cascade' | 'set null') =>
    reference<number | null, true>('integer', to.name, onDelete),
  /** The key of another row of the column's own table, or null. */
  parentKey: (ownTable: string, onDelete?: 'cascade') => reference<string | null, true>('text', ownTable, onDelete),
};

export type Migration = {
  /**
   * Changes the data. New tables and columns are there already, and those that are no longer declared still are. The
   * declared triggers run; deletions don't cascade.
   */
  run?: (db: Database) => void;
  /** Tables that are then made anew as declared, with their rows: for a dropped column, another type, a new check. */
  rebuild?: Table[];
};

type SqlFunction = (...values: never[]) => SQLOutputValue;

export function createSchema() {
  const tables = new Map<string, Table>();
  const functions = new Map<string, SqlFunction>();
  const migrations = new Map<string, Migration>();

  function add<Entry>(to: Map<string, unknown>, name: string, entry: Entry) {
    if (to.has(name)) throw new Error(`"${name}" is declared twice.`);
    to.set(name, entry);
    return entry;
  }

  return {
    tables,
    functions,
    migrations,
    /**
     * Declares a table and returns its handle, which gives `db.insert`, `db.find` and their like their types. New tables,
     * new columns with a default, indexes and triggers reach an existing database by themselves.
     */
    table: <Declared extends Columns>(name: string, columns: Declared, options: TableOptions = {}): Table<Declared> =>
      add(tables, name, { name, columns, ...options }),
    /** Makes a pure function callable in queries. Keep it out of triggers and indexes, or no other tool can write the file. */
    sqlFunction: (name: string, compute: SqlFunction) => void add(functions, name, compute),
    /** Any other change. Each runs once, in the order of the names: begin them with the date, "2027-01-15 …". */
    migration: (name: string, change: Migration) => void add(migrations, name, change),
  };
}
export type Schema = ReturnType<typeof createSchema>;

/** What the server's features declare. */
export const schema = createSchema();
export const { table, sqlFunction, migration } = schema;
