import assert from 'node:assert/strict';
import { test } from 'node:test';
import { handlers } from '../core/requests/answer.ts';
import { bodiesOf } from './attacks.ts';
import { linesOf, probe, tokensOf, type Body } from './probe.ts';
import { openWorld } from './world.ts';

/** Forms carry lists and records as JSON text, so each is tried as that text too. */
const asJson = ['{"toString":1}', '{"__proto__":{"id":1}}', '['.repeat(500) + ']'.repeat(500), '{"a":1}', '[null]'];
const oddValues = [...asJson, ...asJson.map((text): unknown => JSON.parse(text)), '__proto__', true, null, 1e300];

/** The value with `odd` in its place, and in the place of each thing inside it. The first entries stand for the rest. */
function variantsOf(value: unknown, odd: unknown): unknown[] {
  if (!value || typeof value !== 'object') return [odd];
  if (Array.isArray(value)) return [odd, ...variantsOf(value[0], odd).map(first => [first, ...value.slice(1)])];
  const entries = Object.entries(value).slice(0, 5);
  return [odd, ...entries.flatMap(([key, item]) => variantsOf(item, odd).map(other => ({ ...value, [key]: other })))];
}

test('no value in any field makes a handler fail', async () => {
  // A real server takes JSON at every address, and only JSON can carry all of these values.
  const world = openWorld({ strictEncoding: false });
  const tokens = tokensOf(world);
  const faults = new Set<string>();

  for (const handler of handlers) {
    const { role, session, endpoint } = handler;
    const inJson = { ...handler, endpoint: { ...endpoint, as: 'json' as const } };
    const rightToken = session === 'member' ? tokens[role].member : tokens.user.person;
    const send = ({ token = rightToken, ...body }: Body) =>
      world.temporarily(() => probe(world, inJson, body, token as string));

    for (const body of await bodiesOf(linesOf(handler), world.own, send))
      for (const field of ['token', ...(await send(body)).read])
        for (const value of oddValues.flatMap(odd => variantsOf(body[field], odd)))
          if ((await send({ ...body, [field]: value })).status === 500) faults.add(`${handler.path}: ${field}`);
  }
  assert.deepEqual([...faults], []);
});
