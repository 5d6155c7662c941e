import assert from 'node:assert/strict';
import { test } from 'node:test';
import { roles } from '../../protocol/endpoint.ts';
import { schema, type Table } from '../core/database/schema.ts';
import { Societies } from '../core/society/records.ts';
import { sweep } from './isolation.ts';
import { openWorld } from './world.ts';

function belongsToSociety(table: Table, visited: Table[] = []): boolean {
  if (table === Societies || 'society_id' in table.columns) return true;
  return Object.values(table.columns).some(({ references }) => {
    const parent = schema.tables.get(references ?? '');
    return parent && !visited.includes(parent) && belongsToSociety(parent, [...visited, parent]);
  });
}

test('every table that belongs to a society gets a row from a fixture', () => {
  const tables = [...openWorld().seedOther('otherSociety').rows()];
  const empty = tables.filter(([table, rows]) => belongsToSociety(table) && !rows.length);
  assert.deepEqual(
    empty.map(([{ name }]) => name),
    [],
  );
});

test('nobody sees or changes anything of another society', async () => {
  assert.deepEqual(await sweep('otherSociety', [...roles]), []);
});

test('an admin who is limited to a wing sees and changes only what is declared of another wing', async () => {
  assert.deepEqual(await sweep('otherWing', ['wingAdmin']), []);
});

test("residents, workers and vendors see and change only what is declared of a neighbour's records", async () => {
  for (const party of ['neighbour', 'otherWing'] as const)
    assert.deepEqual(await sweep(party, ['user', 'worker', 'vendor'], 'neighbour'), []);
});

test("a resident sees and changes of the unit's other people only what is declared to be the unit's", async () => {
  for (const party of ['household', 'predecessor'] as const)
    assert.deepEqual(await sweep(party, ['user'], 'household'), []);
});
