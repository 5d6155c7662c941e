import { Refusal } from '../refusal.ts';
import { fingerprint } from '../secrets.ts';

/**
 * Whose change holds? Forms post whole records back, however old. A record that a form edits is sent with a `version`,
 * which comes back with the form. It tells what the form was opened with, so that a save stores only what its user has
 * changed. Two people who change different fields both keep their change.
 */

type Values = Record<string, unknown>;

const short = (text: string) => fingerprint(text).slice(0, 6);
/** Most values of a large table are empty when it is opened. */
const ofEmpty = short('');

/** A missing value is the same as an empty one, a number the same as its text, and CRLF, as browsers send it, as LF. */
function digestOf(value: unknown) {
  if (value === null || value === undefined || value === '') return ofEmpty;
  return short(typeof value === 'object' ? JSON.stringify(value) : String(value).replaceAll('\r\n', '\n'));
}

const written = (digests: Iterable<[string, string]>) => [...digests].map(pair => pair.join(':')).join(' ');

/**
 * The `version` of a record, from its stored columns that the form edits. Short values can be guessed from it, so only
 * those may get it who may see them all.
 */
export const versionOf = <Row extends object, Column extends keyof Row & string>(
  row: Row,
  columns: readonly Column[] = Object.keys(row) as Column[],
): string => written(columns.map(column => [column, digestOf(row[column])]));

/** Adds the `version` to a record that is sent as it is stored. */
export const withVersion = <Row extends object, Column extends keyof Row & string>(
  row: Row,
  columns: readonly Column[],
): Row & { version: string } => ({ ...row, version: versionOf(row, columns) });

/**
 * What the user has changed of `posted`, which holds columns as the readers have read them. Refused once where somebody
 * else has changed the same column since the form was opened: the refusal brings the `version` with which the next save
 * replaces it. Without a `version` everything that was posted is stored.
 *
 * In a table of many rows, `nameOf` tells which row a column belongs to, so that the refusal can name it.
 */
export function edits<Row extends object, Posted extends Partial<Row>>(
  { body }: { body: object },
  before: Row,
  posted: Posted,
  nameOf: (column: string) => string = () => 'This',
): Partial<Posted> {
  const { version } = body as { version?: unknown };
  const opened = new Map(
    String(version ?? '')
      .split(' ')
      .map(pair => pair.split(':') as [string, string]),
  );
  const stored = before as Values;
  const changed = Object.entries(posted).filter(
    ([column, value]) => value !== undefined && opened.get(column) !== digestOf(value),
  );
  const replaced = changed.filter(([column, value]) => {
    const present = digestOf(stored[column]);
    return opened.has(column) && present !== opened.get(column) && present !== digestOf(value);
  });
  if (replaced.length) {
    for (const [column] of replaced) opened.set(column, digestOf(stored[column]));
    const names = [...new Set(replaced.map(([column]) => nameOf(column)))].join(', ');
    throw new Refusal(
      `${names} has been changed since you opened it. Save again to replace that with yours, or go back to keep it.`,
      { version: written(opened), is_outdated: 1 },
    );
  }
  return Object.fromEntries(changed) as Partial<Posted>;
}

/**
 * The same for a save that goes on with all values of its form: what the user has left alone is as it is stored by now.
 * A new record has no `before`.
 */
export function merged<Row extends object, Posted extends Partial<Row>>(
  call: Parameters<typeof edits>[0],
  before: Row | undefined,
  posted: Posted,
  nameOf?: (column: string) => string,
): Posted {
  if (!before) return posted;
  const stored = Object.fromEntries(Object.keys(posted).map(column => [column, (before as Values)[column]]));
  return { ...(stored as Posted), ...edits(call, before, posted, nameOf) };
}
