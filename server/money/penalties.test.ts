import assert from 'node:assert/strict';
import { test } from 'node:test';
import { priceType } from '../../protocol/money/kinds.ts';
import type { MoneyWork } from './amounts.ts';
import { issueBill } from './bills.ts';
import { moneyDays } from './money.testing.ts';
import { makePaid, receive } from './payments.ts';
import { openInvoicesOf } from './standing.ts';

/** Of the payment for a month's bills: the month and day, and the rupees. */
type Payment = (month: number) => [month: number, day: number, rupees: number];
type Options = { bills?: number[]; isForOldest?: boolean };

/** What is owed after a year's `bills`, each due on the 10th, with a penalty of 50 once. */
function owedAfterYear(paymentFor: Payment, { bills = [1000], isForOldest }: Options = {}) {
  const { a, account, bills: terms, line, on, cell } = moneyDays();
  const dayOf = (month: number, day: number) => [month, day].map(part => String(part).padStart(2, '0')).join('-');
  const steps = Array.from({ length: 12 }, (_, at) => at + 1).flatMap(month => {
    const [invoice_date, due_date] = [1, 10].map(day => `2027-${dayOf(month, day)}`);
    const issue = (work: MoneyWork) => {
      for (const rupees of bills) {
        const lines = [line('Maintenance', priceType.fixed, rupees * 100)];
        issueBill(work, { ...terms.april, penalty_days: 0, invoice_date, due_date, lines }, [a.id]);
      }
    };
    const [paidIn, day, rupees] = paymentFor(month);
    const pay = (work: MoneyWork) => {
      const receipt = { amount: rupees * 100, date: work.today, accountId: account.Bank };
      const oldest = openInvoicesOf(work, a.id)
        .slice(0, 1)
        .map(({ id }) => id);
      if (isForOldest && oldest.length) makePaid(work, a, oldest, { date: work.today, receipt });
      else receive(work, a, receipt);
    };
    return [
      { day: dayOf(month, 1), step: issue },
      { day: dayOf(paidIn, day), step: pay },
    ];
  });
  for (const { day, step } of steps.toSorted((one, other) => one.day.localeCompare(other.day))) on(day, step);
  return on('12-31', () => cell(a)).split(';')[0];
}

test('each late payment costs one penalty, and no penalty causes another', () => {
  const late =
    (lateMonths: number[], rupees = 1000) =>
    (otherwise: (month: number) => [number, number]): Payment =>
    month => [...(lateMonths.includes(month) ? ([month, 12] as const) : otherwise(month)), rupees];
  const onThe5th = (month: number): [number, number] => [month, 5];
  const onThe28thBefore = (month: number): [number, number] => [month - 1, 28];
  const stories: [what: string, owed: string, ...Parameters<typeof owedAfterYear>][] = [
    ['late once, then on the 5th', '50/0', late([1])(onThe5th)],
    ['late once, then on the 28th before', '50/0', late([1])(onThe28thBefore)],
    ['late twice, else on the 5th', '100/0', late([1, 6])(onThe5th)],
    ['late twice, else on the 28th before', '100/0', late([1, 6])(onThe28thBefore)],
    ['each time with "Make Paid" on the oldest bill', '50/0', late([1])(onThe5th), { isForOldest: true }],
    ['a second bill, which penalties eat up', '100/0', late([1], 1080)(onThe28thBefore), { bills: [1000, 80] }],
    ['always 18 days late', '600/0', month => [month, 28, 1000]],
    ['late once, then 100 too little', '1800/0', late([1], 900)(onThe28thBefore)],
    [
      'two penalties that were paid since excuse no later arrears of 100',
      '450/0',
      month =>
        month < 5 ? [month, month % 2 ? 12 : 5, month % 2 ? 1000 : 1050] : [month, 5, month === 6 ? 900 : 1000],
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
