import { randomUUID } from 'node:crypto';

/** Stands for a written value while the rest is written. Nobody outside can know it. */
const mark = randomUUID();
let waiting: string[] | undefined;

/**
 * A value of an answer that the database wrote as JSON already. It is sent as it is, which for thousands of records is
 * several times faster than making objects of them. It can only be sent, not read.
 */
export const written = <Value>(json: string) =>
  ({ toJSON: () => (waiting?.push(json) ? mark : JSON.parse(json)) }) as Value;

/** The same text as `JSON.stringify` gives, without reading what is written already. */
export function jsonOf(answer: unknown): string {
  const values: string[] = (waiting = []);
  try {
    return JSON.stringify(answer).replaceAll(`"${mark}"`, () => values.shift()!);
  } finally {
    waiting = undefined;
  }
}
