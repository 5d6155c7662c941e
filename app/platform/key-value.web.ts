import type { Change } from './storage.ts';

/**
 * Read once for each tab, and changes of other tabs are left alone: a tab that shows one society must not go on with
 * the token of another one that was entered beside it.
 */
export async function load(): Promise<Change[]> {
  try {
    return Object.entries(localStorage);
  } catch {
    return [];
  }
}

export async function save(changes: Change[]) {
  for (const [key, text] of changes) {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
  }
}
