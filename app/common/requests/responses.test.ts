import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ListResponse } from '../../../protocol/endpoint.ts';
import { Refused, rowsOf, Unreachable, withRetries } from './responses.ts';

const lost = new Error('The connection was lost');
const refused = 'refused';
const ended = 'session ended';
const unreachable = 'unreachable';

test('a response is sorted by what it says, and only a missing one is requested again', async () => {
  const cases: [responses: unknown[], outcome: unknown, sent: number][] = [
    [[{ data: 1 }], { data: 1 }, 1],
    [[{ error: false }], { error: false }, 1],
    [[{ error: '' }], { error: '' }, 1],
    [[{ message: { name: ['Too long.', 'Taken.'] } }], { message: 'Too long.\nTaken.' }, 1],
    [[{ error: '0' }], refused, 1],
    [[{ error: true }], refused, 1],
    [[{ error: false, token_not_found: 1 }], ended, 1],
    [[{ token_not_found: '1' }], ended, 1],
    [[lost, null, lost, { data: 1 }], { data: 1 }, 4],
    [[lost, { error: true }], refused, 2],
    [[lost, lost, null, lost, { data: 1 }], unreachable, 4],
  ];
  for (const [responses, outcome, expected] of cases) {
    let sent = 0;
    const send = async () => {
      const response = responses[sent++];
      if (response instanceof Error) throw response;
      return response as {};
    };
    const response = await withRetries(send).catch(failure => {
      if (failure instanceof Refused) return failure.sessionEnded ? ended : refused;
      return failure instanceof Unreachable ? unreachable : failure;
    });
    assert.deepEqual([response, sent], [outcome, expected], JSON.stringify(responses));
  }
});

test('a page has no rows when its total is 0, whatever its data holds', () => {
  const pages = [
    { total: 2, data: [1, 2] },
    { total: '0', data: [1] },
    { total: [], data: [1] },
    { total: 2, data: {} },
    {},
  ];
  assert.deepEqual(
    pages.map(page => rowsOf(page as ListResponse<number>)),
    [[1, 2], [], [1], [], []],
  );
});
