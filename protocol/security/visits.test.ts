import assert from 'node:assert/strict';
import { test } from 'node:test';
import { groupVisitorData } from './visits.ts';

test('a day that goes on in the next page stays one day', () => {
  const visit = (id: number, created_at: string) => ({ id, created_at });
  const first = [visit(1, '2019-03-06 10:00:00'), visit(2, '2019-03-05 18:30:00')];
  const next = [visit(3, '2019-03-05 09:00:00'), visit(4, '2019-03-06 08:00:00'), visit(5, '2019-03-04 12:00:00')];
  const days = groupVisitorData([...first, ...next]).map(({ day, data }) => [day, ...data.map(({ id }) => id)]);
  assert.deepEqual(days, [
    ['2019-03-06', 1, 4],
    ['2019-03-05', 2, 3],
    ['2019-03-04', 5],
  ]);
});
