import type { Database } from '../database/database.ts';
import { kB, MB } from '../documents/files.ts';
import type { Work } from '../messages/work.ts';
import { Refusal } from '../refusal.ts';
import type { Person } from '../society/records.ts';

/** By so much may one person's requests enlarge the database in a day: that is some 10,000 photos. */
const dailyShare = 1024 * MB;
/** Whoever has used up the share with files can still let a visitor in, or enter a payment. */
const small = 32 * kB;

/** An account costs nothing until its number is verified, so until then it shares with the others at its address. */
const ownerOf = (address: string, person?: Person) =>
  person?.is_verified ? String(person.id) : `${person ? 'unverified' : 'nobody'} at ${address}`;

/**
 * Keeps one person from filling the disk, which would stop everybody. What counts is by how much the database has grown:
 * so it is whatever a request stores, and what was deleted is free again. A restart forgives the day.
 */
export function openDiskShares(db: Database, share = dailyShare) {
  const stored = new Map<string, number>();
  let day = '';

  const usedBytes = () =>
    db.value<number>`
      select (page_count - freelist_count) * page_size
      from pragma_page_count, pragma_freelist_count, pragma_page_size`!;

  /** Runs a request's work inside its transaction, which the Refusal undoes. */
  return function withinShare<Result>(
    { today }: Work,
    address: string,
    person: Person | undefined,
    work: () => Result,
  ) {
    if (today !== day) stored.clear();
    day = today;
    const before = usedBytes();
    const result = work();
    const growth = usedBytes() - before;
    const owner = ownerOf(address, person);
    const total = (stored.get(owner) ?? 0) + growth;
    if (growth > 0 && total > (growth > small ? share : 2 * share))
      throw new Refusal('You have stored as much as one person can in a day. Please add further files tomorrow.');
    if (growth) stored.set(owner, total);
    return result;
  };
}
