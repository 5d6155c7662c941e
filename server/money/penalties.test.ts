import assert from 'node:assert/strict';
import { test } from 'node:test';
import { priceType } from '../../protocol/money/kinds.ts';
import { issueBill } from './bills.ts';
import { moneyDays } from './money.testing.ts';
import { makePaid, receive } from './payments.ts';
import { openInvoicesOf } from './standing.ts';

/** The payments for the bill of a month: the day, a month's number and a day of it, and the rupees. */
type Payments = (month: number) => [month: number, day: number, rupees: number][];

/** What is owed after a year's bills of 1,000, each due on the 10th, with a penalty of 50 once. */
function owedAfterYear(payments: Payments, { isForOldest = false } = {}) {
  const { a, account, bills, line, on, cell } = moneyDays();
  const lines = [line('Maintenance', priceType.fixed, 1000_00)];
  const dayOf = (month: number, day: number) => [month, day].map(part => String(part).padStart(2, '0')).join('-');
  const pay = (day: string, rupees: number) =>
    on(day, work => {
      const received = { amount: rupees * 100, date: work.today, accountId: account.Bank };
      const oldest = openInvoicesOf(work, a.id)
        .slice(0, 1)
        .map(({ id }) => id);
      if (isForOldest && oldest.length) makePaid(work, a, oldest, { date: work.today, receipt: received });
      else receive(work, a, received);
    });
  const steps = Array.from({ length: 12 }, (_, at) => at + 1).flatMap(month => {
    const [invoice_date, due_date] = [1, 10].map(day => `2027-${dayOf(month, day)}`);
    const bill = { ...bills.april, penalty_days: 0, invoice_date, due_date, lines };
    const issue = () => on(dayOf(month, 1), work => issueBill(work, bill, [a.id]));
    return [
      { day: dayOf(month, 1), run: issue },
      ...payments(month).map(([paidIn, on, rupees]) => {
        const day = dayOf(paidIn, on);
        return { day, run: () => pay(day, rupees) };
      }),
    ];
  });
  for (const { run } of steps.toSorted((one, other) => one.day.localeCompare(other.day))) run();
  return on('12-31', () => cell(a)).split(';')[0];
}

test('each late payment costs one penalty, and no penalty causes another', () => {
  const late =
    (...lateMonths: number[]) =>
    (otherwise: (month: number) => [number, number]): Payments =>
    month => [lateMonths.includes(month) ? [month, 12, 1000] : [...otherwise(month), 1000]];
  const onThe5th = (month: number): [number, number] => [month, 5];
  const onThe28thBefore = (month: number): [number, number] => [month - 1, 28];
  const stories: [what: string, owed: string, ...Parameters<typeof owedAfterYear>][] = [
    ['late once, then on the 5th', '50/0', late(1)(onThe5th)],
    ['late once, then on the 28th before', '50/0', late(1)(onThe28thBefore)],
    ['the same, each time with "Make Paid" on the oldest bill', '50/0', late(1)(onThe5th), { isForOldest: true }],
    ['late twice, else on the 5th', '100/0', late(1, 6)(onThe5th)],
    ['late twice, else on the 28th before', '100/0', late(1, 6)(onThe28thBefore)],
    ['always 18 days late', '600/0', month => [[month, 28, 1000]]],
    [
      'every second bill late, its penalty paid with the next, and then always 200 too little',
      '500/0',
      month => [month > 10 ? [month, 5, 800] : month % 2 ? [month, 12, 1000] : [month, 5, 1050]],
    ],
  ];
  for (const [what, owed, ...story] of stories) assert.equal(owedAfterYear(...story), owed, what);
});

test('a part of a bill that is paid on its due date is in time', () => {
  const { c, issue, pay, cell } = moneyDays();
  issue('may');
  pay('05-10', c, 200_00);
  pay('05-11', c, 300_00);
  assert.equal(cell(c), '6/0; 1');
});
