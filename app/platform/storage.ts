import { load, save } from './key-value';

export type Change = readonly [key: string, text: string | null];

const texts = new Map<string, string>();
const listeners = new Set<() => void>();
let opening: Promise<void> | undefined;
let saving = Promise.resolve();

/** Reads everything that is stored into memory. Await it before the first `read`. */
export const openStorage = () => (opening ??= load().then(remember));

export const read = (key: string) => texts.get(key) ?? null;

/** Resolves once all of the values are stored. They can be read at once. */
export const write = (values: Record<string, string>) => change(Object.entries(values));

export const remove = (...keys: string[]) => change(keys.map(key => [key, null]));

/** Calls `listener` after every change, until the returned function is called. */
export function onChange(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Changes are stored in the order in which they were made. If storing fails, the app goes on from memory. */
function change(changes: Change[]): Promise<void> {
  remember(changes);
  return (saving = saving.then(() => save(changes)).catch(() => console.warn('A change could not be stored.')));
}

function remember(changes: readonly Change[]) {
  for (const [key, text] of changes) {
    if (text === null) texts.delete(key);
    else texts.set(key, text);
  }
  for (const listener of listeners) listener();
}
