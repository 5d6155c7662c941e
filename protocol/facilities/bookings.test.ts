import assert from 'node:assert/strict';
import { test } from 'node:test';
import { noDays, pressDay, selectionMarks } from './bookings.ts';

const day = (number: number) => (number ? `2027-03-${number}` : '');

test('presses on the calendar choose a run of free days', () => {
  const booked = { [day(20)]: {} };
  const cases: [presses: number[], first: number, last: number, isBooked: boolean][] = [
    [[12], 12, 12, false],
    [[12, 15], 12, 15, false],
    [[12, 15, 13], 12, 13, false],
    [[12, 15, 12], 12, 15, false],
    [[12, 15, 10], 10, 15, false],
    [[12, 15, 20], 12, 15, true],
    [[12, 22], 0, 0, true],
    [[22, 12], 0, 0, true],
    [[12, 22, 25], 25, 25, false],
  ];
  for (const [presses, first, last, isBooked] of cases)
    assert.deepEqual(
      presses.reduce(({ chosen }, next) => pressDay(chosen, day(next), booked), { chosen: noDays, isBooked: false }),
      { chosen: { start_date: day(first), end_date: day(last) }, isBooked },
      `${presses}`,
    );
});

test('the marks name the first day, the last, then those between, also across a leap day', () => {
  const mark = { selected: true, color: 'green' };
  assert.deepEqual(Object.entries(selectionMarks({ start_date: '2028-02-28', end_date: '2028-03-01' })), [
    ['2028-02-28', { ...mark, startingDay: true }],
    ['2028-03-01', { ...mark, endingDay: true }],
    ['2028-02-29', mark],
  ]);
  assert.deepEqual(selectionMarks({ start_date: day(12), end_date: day(12) }), {
    [day(12)]: { ...mark, endingDay: true },
  });
});
