import type { Change } from './storage.ts';

/**
 * Each tab reads this once and ignores later changes by other tabs: a tab that shows one society must not switch to
 * the token of a society that was entered in another.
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
