import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nextBill } from './schedule-dates.ts';

// Start, months, due rule, billed until, today; then the bill's date, the end of its period and its due date.
// prettier-ignore
const cases: Record<string, [string, number, number, string, string, string]> = {
  'the first bill': ['2027-04-01', 1, 10, '', '2027-04-01', '2027-04-01 2027-04-30 2027-04-11'],
  'the 31st in February': ['2027-01-31', 1, 31, '2027-02-27', '2027-02-28', '2027-02-28 2027-03-30 2027-02-28'],
  'the 31st returns': ['2027-01-31', 1, 60, '2027-03-30', '2027-03-31', '2027-03-31 2027-04-29 2027-04-30'],
  'a leap year': ['2027-11-30', 3, 5, '2028-02-28', '2028-02-29', '2028-02-29 2028-05-29 2028-03-05'],
  'the end of next month is next year': ['2027-12-15', 12, 60, '', '2027-12-15', '2027-12-15 2028-12-14 2028-01-31'],
  'a day late keeps its due date': ['2027-04-01', 1, 10, '', '2027-04-02', '2027-04-01 2027-04-30 2027-04-11'],
  'two months late is not overdue': ['2027-04-01', 1, 10, '', '2027-06-05', '2027-04-01 2027-04-30 2027-06-15'],
  'quarterly turned monthly repeats nothing': ['2027-04-01', 1, 10, '2027-06-30', '2027-05-10', '2027-07-01 2027-07-31 2027-07-11'],
  'monthly turned quarterly skips nothing': ['2027-04-01', 3, 10, '2027-05-31', '2027-05-10', '2027-06-01 2027-08-31 2027-06-11'],
};

for (const [name, [start, months, dueRule, billedUntil, today, expected]] of Object.entries(cases))
  test(`schedule dates: ${name}`, () => {
    const { invoice_date, end_date, due_date } = nextBill({ start, months, dueRule }, billedUntil, today);
    assert.equal([invoice_date, end_date, due_date].join(' '), expected);
  });
