import { randomUUID } from 'node:crypto';

/** Stands for a written value while the rest is written. Nobody outside can know it. */
const mark = randomUUID();
let waiting: (string | Uint8Array)[] | undefined;

/**
 * A value of an answer that the database wrote as JSON already. It is sent as it is, which for thousands of records is
 * several times faster than making objects of them; as a blob it is not even decoded. It can only be sent, not read.
 */
export const rawJson = <Value>(json: string | Uint8Array) =>
  ({ toJSON: () => (waiting?.push(json) ? mark : JSON.parse(Buffer.from(json).toString())) }) as Value;

/** The bytes of what `JSON.stringify` gives, without reading what is written already. */
export function toJsonBytes(response: unknown) {
  const values: typeof waiting = (waiting = []);
  try {
    const parts = JSON.stringify(response)
      .split(`"${mark}"`)
      .flatMap((text, at) => [text, values[at] ?? '']);
    return Buffer.concat(parts.map(part => (typeof part === 'string' ? Buffer.from(part) : part)));
  } finally {
    waiting = undefined;
  }
}
