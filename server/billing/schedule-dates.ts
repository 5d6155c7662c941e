import { addMonths } from 'date-fns/addMonths';
import { endOfMonth } from 'date-fns/endOfMonth';
import { ScheduleDueRule } from '../../protocol/billing/bill-forms.ts';
import { addDays, localDate, serverDate } from '../../protocol/dates.ts';

export const periods = [
  { id: 1, name: 'Monthly' },
  { id: 2, name: 'Every 2 months' },
  { id: 3, name: 'Quarterly' },
  { id: 6, name: 'Half-yearly' },
  { id: 12, name: 'Yearly' },
];

export const dueRules = [
  ...[5, 7, 10, 15, 20, 25, 30].map(id => ({ id, name: `${id} days` })),
  { id: ScheduleDueRule.endOfMonth, name: 'End of the month' },
  { id: ScheduleDueRule.endOfNextMonth, name: 'End of the next month' },
];

export type Timing = { start: string; months: number; dueRule: number };

const monthsAfter = (day: string, months: number) => addMonths(localDate(day)!, months);

function dueAfter(day: string, rule: number) {
  if (rule === ScheduleDueRule.endOfMonth) return serverDate(endOfMonth(monthsAfter(day, 0)));
  if (rule === ScheduleDueRule.endOfNextMonth) return serverDate(endOfMonth(monthsAfter(day, 1)));
  return addDays(day, rule);
}

/**
 * The dates of a schedule's first bill after `billedUntil`. Every date counts from the start, so the 31st returns after a
 * short month, and a changed period neither skips nor repeats a month. A bill that goes out only after its due date
 * gets its time to pay from `today`.
 */
export function nextBill({ start, months, dueRule }: Timing, billedUntil: string, today: string) {
  const dayAt = (offset: number) => serverDate(monthsAfter(start, offset));
  let offset = 0;
  while (dayAt(offset) <= billedUntil) offset++;
  const invoice_date = dayAt(offset);
  const due_date = dueAfter(invoice_date, dueRule);
  return {
    invoice_date,
    start_date: invoice_date,
    end_date: addDays(dayAt(offset + months), -1),
    due_date: due_date < today ? dueAfter(today, dueRule) : due_date,
  };
}
