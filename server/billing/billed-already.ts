import { endOfMonth } from 'date-fns/endOfMonth';
import { daysBetween, format_date, localDate, serverDate } from '../../protocol/dates.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf } from '../core/database/sql.ts';
import { unitLabel } from '../core/society/layout.ts';
import { earliest, latest } from '../money/amounts.ts';
import { planBill, type BillFields } from '../money/bills.ts';
import { periodOf } from '../money/invoice-records.ts';
import { Bills, type Bill } from '../money/tables.ts';
import { counted } from './issuing.ts';

type Dated = Pick<BillFields, 'name' | 'invoice_date' | 'start_date' | 'end_date' | 'is_regular'>;

/**
 * A schedule calls its bill "Maintenance January 2027". People also write "January Maintenance" or "Maintenance for Jan".
 */
const monthInName =
  /[\s\p{P}]*(?:\bfor )?\b(Jan(?:uary)?|Feb(?:ruary)?|Mar(?:ch)?|Apr(?:il)?|May|June?|July?|Aug(?:ust)?|Sept?(?:ember)?|Oct(?:ober)?|Nov(?:ember)?|Dec(?:ember)?)\b(?:[\s\p{P}]+(\d{4}))?[\s\p{P}]*/giu;

/** Both days count. */
type Period = { from: string; to: string };

const monthOf = (day: string): Period => ({
  from: `${day.slice(0, 8)}01`,
  to: serverDate(endOfMonth(localDate(day)!)),
});

/** What a bill is for, without its month, and the periods that it may be for. */
function readBill({ name, invoice_date, start_date, end_date, is_regular }: Dated) {
  const [named] = name.matchAll(monthInName);
  const [, month, year] = named ?? [];
  const day = start_date || end_date || (year && serverDate(new Date(`${month} 1, ${year}`)));
  // Without any period "Dues Jan" and "Dues Feb" of the same day must stay two bills.
  if (!day) {
    const periods = [{ from: invoice_date, to: invoice_date }];
    if (is_regular) periods.push(monthOf(invoice_date));
    return { title: name.toLowerCase(), periods };
  }
  const title = name.replace(monthInName, ' ').trim().toLowerCase();
  const period = start_date && end_date ? { from: start_date, to: end_date } : monthOf(day);
  return { title, periods: [period] };
}

const daysIn = ({ from, to }: Period) => daysBetween(from, to) + 1;

/** More than half of the shorter one's days: a schedule need not start where the bills by hand have ended. */
function overlaps(one: Period, other: Period) {
  const common = { from: latest(one.from, other.from), to: earliest(one.to, other.to) };
  return daysIn(common) * 2 > Math.min(daysIn(one), daysIn(other));
}

/** "Maintenance" of 01 Jan 2027, for 01 Jan 2027 - 31 Jan 2027 */
const inWords = (bill: Bill) =>
  [`"${bill.name}" of ${format_date(bill.invoice_date)}`, periodOf(bill)].filter(Boolean).join(', for ');

/**
 * Those of the units that have no bill of this name for this time, and a sentence about the others. None are left if none
 * of them would get the bill. Refuses a bill that could not be issued to anybody.
 */
export function notYetBilled(db: ReadOnlyDatabase, bill: BillFields, unitIds: readonly number[]) {
  const { billed } = planBill(db, bill, unitIds);
  const { title, periods } = readBill(bill);
  const same = db.findAll(Bills, { society_id: bill.society_id }).filter(earlier => {
    const read = readBill(earlier);
    return read.title === title && periods.some(one => read.periods.some(other => overlaps(one, other)));
  });
  const done = db.all<{ unit_id: number; bill_id: number }>`
    select unit_id, bill_id from invoices
    where bill_id in ${anyOf(same.map(({ id }) => id))} and unit_id in ${anyOf(unitIds)} group by unit_id`;
  const [first] = done;
  if (!first) return { unitIds, already: '' };
  const left = new Set(unitIds).difference(new Set(done.map(({ unit_id }) => unit_id)));
  const others = done.length > 1 ? ` and ${counted(done.length - 1, 'other unit')}` : '';
  const earlier = same.find(({ id }) => id === first.bill_id)!;
  return {
    unitIds: billed.some(({ unit_id }) => left.has(unit_id)) ? [...left] : [],
    already: `${unitLabel(db, first.unit_id)}${others} had this bill already, as ${inWords(earlier)}.`,
  };
}
