import type { SQLInputValue } from 'node:sqlite';
import type { Table } from './schema.ts';

/**
 * SQLite doesn't know how large our tables are, and sometimes takes the longer way. Three signs in our queries keep it from
 * that. They never change what is found:
 * - `a cross join b on …` reads `a` first, and then what belongs to it in `b`. With `join`, SQLite chooses the order.
 * - `+unit_id = …` does not look for the rows in the index of `unit_id`, which leaves a better one.
 * - `unit_id = +${unit_id}` is planned once. Where a table has partial indexes, SQLite else plans anew for each value.
 *
 * Each stands only where it makes a large society quicker: without its own, a bill's grid takes 500 ms in place of 2.
 * Compare the times and `explain query plan` before you add one or remove one.
 */

/** What may stand in `${…}` of a query: a value, which is always bound and never part of the SQL, or a fragment. */
export type SqlPart = SQLInputValue | Fragment;

/** A piece of SQL with its bound values. Only `sql` makes one, so no text of a request can become one. */
class Fragment {
  readonly text: string;
  readonly values: SQLInputValue[];
  constructor(text: string, values: SQLInputValue[] = []) {
    this.text = text;
    this.values = values;
  }
}
export type { Fragment };

export function sql(texts: TemplateStringsArray, ...parts: SqlPart[]): Fragment {
  let text = texts[0];
  const values: SQLInputValue[] = [];
  parts.forEach((part, at) => {
    text += (part instanceof Fragment ? part.text : '?') + texts[at + 1];
    if (part instanceof Fragment) values.push(...part.values);
    else values.push(part);
  });
  return new Fragment(text, values);
}

const nothing = new Fragment('');

/**
 * An optional filter: ${when(wing_id, sql`and wing_id = ${wing_id}`)}. Unlike `(? = 0 or wing_id = ?)` it lets SQLite
 * use an index.
 */
export const when = (condition: unknown, fragment: Fragment) => (condition ? fragment : nothing);

/** For `id in ${anyOf(ids)}`, with any number of values. */
export const anyOf = (values: readonly (string | number)[]) =>
  sql`(select value from json_each(${JSON.stringify(values)}))`;

/**
 * A named status or type, written into the SQL itself: `status = ${constant(memberStatus.active)}`. Unlike a bound number
 * it stays an integer in JSON and matches a partial index. Not for values of a request: each one is a new statement.
 */
export const constant = (value: number) => new Fragment(String(Number(value)));

/** A table's name, for a query that serves several tables. */
export const nameOf = ({ name }: Table) => new Fragment(name);
