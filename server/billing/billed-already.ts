import { endOfMonth } from 'date-fns/endOfMonth';
import { daysBetween, format, format_date, localDate, serverDate } from '../../protocol/dates.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { listOf } from '../core/database/sql.ts';
import { earliest, latest } from '../money/amounts.ts';
import type { BillFields } from '../money/bills.ts';
import { periodOf } from '../money/invoice-records.ts';
import type { Bill } from '../money/tables.ts';

/** "-01-01" and so on. */
const months = Array.from({ length: 12 }, (_, at) => `-${String(at + 1).padStart(2, '0')}-01`);
const monthName = (month: string) => format(`2027${month}`, 'MMMM').toLowerCase();

/** A schedule adds the month to its bills' names: "Maintenance January 2027" is the "Maintenance" of that month. */
function readName(name: string) {
  const [, title, word, year] = /^(.+?)[\s,-]+([a-z]{3,}) (\d{4})$/i.exec(name) ?? [];
  const month = word && months.find(month => monthName(month).startsWith(word.toLowerCase()));
  return month ? { title, month: year + month } : { title: name, month: '' };
}

type Dated = Pick<BillFields, 'name' | 'invoice_date' | 'start_date' | 'end_date' | 'is_regular'>;

const monthOf = (day: string) => [`${day.slice(0, 8)}01`, serverDate(endOfMonth(localDate(day)!))];

/** From and To, or else the month in the name. */
function periodIn({ name, start_date, end_date }: Dated) {
  if (start_date && end_date) return [start_date, end_date];
  const day = start_date || end_date || readName(name).month;
  return day ? monthOf(day) : undefined;
}

const daysIn = ([from, to]: readonly string[]) => daysBetween(from, to) + 1;

/**
 * Whether they share more than half of the shorter one's days: a schedule need not start where the bills by hand have
 * ended. A regular bill without a period is for the month of its invoice date, but a fine can come twice in a month.
 */
function areForSameTime(one: Dated, other: Dated) {
  const periods = [one, other].map(periodIn);
  if (periods.includes(undefined) && one.invoice_date === other.invoice_date) return true;
  const [dates, others] = [one, other].map(
    (bill, at) => periods[at] ?? (bill.is_regular ? monthOf(bill.invoice_date) : undefined),
  );
  if (!dates || !others) return false;
  const shared = [latest(dates[0], others[0]), earliest(dates[1], others[1])];
  return daysIn(shared) * 2 > Math.min(daysIn(dates), daysIn(others));
}

/** Those of the units that have a bill of this name for this time, each with that bill. */
export function billedAlready(db: ReadOnlyDatabase, bill: BillFields, unitIds: readonly number[]) {
  const { title } = readName(bill.name);
  const isSameTitle = (other: string) => other.toLowerCase() === title.toLowerCase();
  const earlier = db.all<Bill>`
    select * from bills where society_id = ${bill.society_id} and instr(lower(name), lower(${title})) = 1`;
  const same = new Map(
    earlier
      .filter(other => isSameTitle(readName(other.name).title) && areForSameTime(bill, other))
      .map(other => [other.id, other]),
  );
  const billed = db.all<{ unit_id: number; bill_id: number }>`
    select unit_id, bill_id from invoices
    where bill_id in ${listOf([...same.keys()])} and unit_id in ${listOf(unitIds)}`;
  return new Map(billed.map(({ unit_id, bill_id }) => [unit_id, same.get(bill_id)!]));
}

/** "Maintenance" of 01 Jan 2027, for 01 Jan 2027 - 31 Jan 2027 */
export const inWords = (bill: Bill) =>
  [`"${bill.name}" of ${format_date(bill.invoice_date)}`, periodOf(bill)].filter(Boolean).join(', for ');
