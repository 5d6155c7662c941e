import assert from 'node:assert/strict';
import { test } from 'node:test';
import { handlers } from '../core/requests/answer.ts';
import { callersOf, linesOf, probe, tokensOf } from './probe.ts';
import { openWorld } from './world.ts';

/** The keys under which a record has one of these numbers without the country's code beside it. */
function bareNumbers(value: unknown, numbers: ReadonlySet<unknown>): string[] {
  if (value === null || typeof value !== 'object') return [];
  const hasCode = Object.entries(value).some(([key, code]) => key.includes('country_code') && code === '971');
  return Object.entries(value).flatMap(([key, inner]) =>
    numbers.has(inner) && !hasCode ? [key] : bareNumbers(inner, numbers),
  );
}

test("wherever a member's number is sent, their country's code goes with it", async () => {
  const world = openWorld();
  const { db } = world.server;
  const tokens = tokensOf(world);
  const numbers = new Set(db.all<{ contact: string }>`select contact from memberships`.map(({ contact }) => contact));
  db.run`update people set country_code_1 = '971'`;
  db.run`update memberships set country_code_1 = '971'`;
  const faults = new Set<string>();
  for (const handler of handlers.filter(({ method }) => method === 'POST'))
    for (const line of linesOf(handler))
      for (const token of callersOf(handler, tokens)) {
        const body = line.sample?.(world.own) ?? {};
        const { response } = await world.temporarily(() => probe(world, handler, body, token));
        for (const key of bareNumbers(response, numbers)) faults.add(`${handler.path}: ${key}`);
      }
  assert.deepEqual([...faults], []);
});
