import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openTurns } from './turns.ts';

test('whoever asks for much delays only themselves, and the server gets to its other work after each turn', async () => {
  const takeTurn = openTurns();
  const served: string[] = [];
  let rounds = 0;
  setImmediate(function count() {
    rounds++;
    if (served.length < 4) setImmediate(count);
  });
  const turns = ['greedy', 'greedy', 'greedy', 'modest'].map(async address => {
    await takeTurn(address);
    served.push(address);
    return rounds;
  });
  assert.equal(new Set(await Promise.all(turns)).size, 4);
  assert.deepEqual(served, ['greedy', 'modest', 'greedy', 'greedy']);
});
