import { id } from '../core/requests/read.ts';

type Line = Record<string, unknown>;

const nameOf = (key: string, line: Line) => `${key}_${id(line.id)}`;

/** For the `version` of a bill, whose form posts its lines back as they were sent: each key of each stored line. */
export const lineValues = (lines: readonly Line[], keys: readonly string[]): Line =>
  Object.fromEntries(
    lines.filter(line => id(line.id)).flatMap(line => keys.map(key => [nameOf(key, line), line[key]])),
  );

/** The lines with these values in place of their own. */
export const withValues = (lines: readonly Line[], keys: readonly string[], values: Line): Line[] =>
  lines.map(line => {
    const known = keys.filter(key => nameOf(key, line) in values);
    return { ...line, ...Object.fromEntries(known.map(key => [key, values[nameOf(key, line)]])) };
  });
