import { randomUUID } from 'node:crypto';
import { Refusal } from './refusal.ts';

const maxDepth = 16;

/** "toString", "__proto__" and their like. An object with such a key breaks the code that converts or copies it. */
export const isReservedName = (name: string) => name in Object.prototype;

/** Parses JSON from a client. What it returns is safe to convert to a text or a number, to copy and to walk through. */
export function parseJson(text: string, label: string, maxValues = 100_000): unknown {
  const { depth, values } = measure(text);
  if (values > maxValues) throw new Refusal(`${label} is too large.`);
  try {
    const value: unknown = depth > maxDepth ? undefined : JSON.parse(text);
    if (value !== undefined && !hasReservedName(value)) return value;
  } catch {
    // Refused below.
  }
  throw new Refusal(`${label} can't be read.`);
}

/** Much cheaper than parsing, which allocates every value. */
function measure(text: string) {
  let level = 0;
  let depth = 0;
  let values = 0;
  let isInString = false;
  for (let at = 0; at < text.length; at++) {
    const char = text[at];
    if (char === '"') isInString = !isInString;
    else if (isInString) {
      // An escaped quote does not end it.
      if (char === '\\') at++;
    } else if (char === ']' || char === '}') level--;
    else if (char === ',') values++;
    else if (char === '[' || char === '{') {
      values++;
      level++;
      depth = Math.max(depth, level);
    }
  }
  return { depth, values };
}

function hasReservedName(value: unknown): boolean {
  if (!value || typeof value !== 'object') return false;
  if (Array.isArray(value)) return value.some(hasReservedName);
  return Object.keys(value).some(name => isReservedName(name) || hasReservedName(value[name as keyof object]));
}

/** Holds the place of each raw value while the rest is serialized. Clients can't know it. */
const placeholder = randomUUID();
type Chunk = string | Uint8Array;
let rawValues: Chunk[][] | undefined;

const joined = (chunks: Chunk[]) =>
  Buffer.concat(chunks.map(chunk => (typeof chunk === 'string' ? Buffer.from(chunk) : chunk)));

/**
 * A value of a response that the database has serialized already, whole or in chunks. It is sent as it is, which for
 * thousands of records is several times faster than making objects of them; as a blob it is not even decoded. It can only
 * be sent, not read.
 */
export function rawJson<Value>(json: Chunk | Chunk[]) {
  const chunks = Array.isArray(json) ? json : [json];
  function toJSON() {
    // Outside of `toJsonBytes` it is serialized like any other value.
    if (!rawValues) return JSON.parse(joined(chunks).toString());
    rawValues.push(chunks);
    return placeholder;
  }
  return { toJSON } as Value;
}

/** `JSON.stringify` as bytes, with the values of `rawJson` copied in unparsed. */
export function toJsonBytes(response: unknown) {
  const values: Chunk[][] = [];
  rawValues = values;
  try {
    const texts = JSON.stringify(response).split(`"${placeholder}"`);
    return joined(texts.flatMap((text, at) => [text, ...(values[at] ?? [])]));
  } finally {
    rawValues = undefined;
  }
}
