import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { testServer } from '../../server/testing.ts';
import { addVisits, openBooks } from './history.ts';
import { fill, folder } from './shared.ts';

const original = join(folder, 'year-of-bills.db');

function seed() {
  const server = testServer({ file: original });
  server.db.run`pragma cache_size = -500000`;
  const { home, token } = fill(server, 5);
  const made = server.transaction(work => {
    const { billMonth, ...books } = openBooks(work, home);
    addVisits(work, 20, 365);
    return { ...books, bills: Array.from({ length: 12 }, (_, at) => billMonth(12 - at)) };
  });
  server.close();
  return { home, token, ...made };
}

let seeded: ReturnType<typeof seed> | undefined;

/**
 * A database file of the caller's own, with 5,000 units, a bill for each of the last twelve months, and 100,000 visits.
 * `token` is a committee member's.
 */
export function yearOfBills(name: string) {
  seeded ??= seed();
  const file = join(folder, `${name}.db`);
  // Flushed, or the machine would still be writing it while the first requests are timed.
  writeFileSync(file, readFileSync(original), { flush: true });
  return { ...seeded, file };
}
