import assert from 'node:assert/strict';
import { test } from 'node:test';
import { schema } from '../core/database/schema.ts';
import { nameOf } from '../core/database/sql.ts';
import { Societies } from '../core/society/records.ts';
import { testServer } from '../testing.ts';

test('a deletion finds the rows that refer to its row by an index, not by reading those of all societies', () => {
  const { db } = testServer();
  // A society is never deleted.
  const deletable = [...schema.tables.values()].filter(table => table !== Societies);
  const scans = deletable.flatMap(table =>
    db.all<{ detail: string }>`explain query plan delete from ${nameOf(table)} where rowid = 1`
      .filter(({ detail }) => detail.startsWith('SCAN'))
      .map(({ detail }) => `${table.name}: ${detail}`),
  );
  assert.deepEqual(scans, []);
});
