import { exact } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { Refusal } from '../core/refusal.ts';
import { number, text } from '../core/requests/read.ts';
import { isReadAfter, lastReading, type Charge } from '../money/invoices.ts';
import type { Invoice } from '../money/tables.ts';

/** What somebody has entered for a meter. What is missing stays as it is; null is a reading that was taken away. */
export type Entered = { previous?: number | null; current?: number | null; isNewMeter?: boolean };

function readReading(value: unknown, label: string) {
  if (value === undefined) return undefined;
  return text(value, label) ? exact(number(value, label, 0, 1e9)) : null;
}

/**
 * A posted reading; one that wasn't posted stays as it is. One that is empty was taken away only if its form has a
 * `version`, which tells that it wasn't empty from the start: it may have come in meanwhile.
 */
export const postedReading = ({ version }: { version?: unknown }, value: unknown, label?: string) =>
  text(value, label) || (version && value !== undefined ? '' : undefined);

type Place = Pick<Invoice, 'unit_id' | 'bill_id'>;

/** Whether a later bill was read from this line's reading on. */
const isContinued = (
  db: ReadOnlyDatabase,
  { unit_id, bill_id }: Place,
  { item_id = 0, name, current_reading }: Charge,
) =>
  !!db.one`
    select 1 from invoices join bills on bills.id = bill_id join invoice_lines as line on invoice_id = invoices.id
    where unit_id = ${unit_id} and ${isReadAfter(bill_id)} and not is_new_meter and line.current_reading is not null
      and previous_reading = ${current_reading ?? null} and (line.name = ${name} or (item_id = ${item_id} and item_id != 0))`;

export const readEntered = (previous: unknown, current: unknown, isNewMeter?: boolean): Entered => ({
  previous: readReading(previous, 'Previous Reading'),
  current: readReading(current, 'Current Reading'),
  isNewMeter,
});

/**
 * The readings of a metered line after an entry. The previous reading is carried over from the unit's last bill; it can
 * be entered only where there is none, or for a new meter. Only a resident may leave an unknown one to the committee.
 */
export function readingsAfter(
  db: ReadOnlyDatabase,
  place: Place,
  line: Charge,
  entered: Entered,
  { byResident = false } = {},
) {
  const carried = lastReading(db, place.unit_id, place.bill_id, line);
  const known = line.previous_reading ?? carried;
  const { current = line.current_reading ?? null, isNewMeter = !!line.is_new_meter } = entered;
  const ifEmptied = isNewMeter ? undefined : carried;
  const previous = entered.previous === undefined ? known : (entered.previous ?? ifEmptied);
  if (carried && !isNewMeter && previous !== known && previous !== carried)
    throw new Refusal(`The previous reading is ${known}. It can be changed only for a new or damaged meter.`);
  if (current !== null && previous === undefined && !byResident) throw new Refusal('Previous Reading is required.');
  if (current !== null && current < (previous ?? 0))
    throw new Refusal(`The current reading is below the previous one, ${previous}.`);
  if (current === null && isContinued(db, place, line))
    throw new Refusal(`The next bill was read from ${line.current_reading} on. Please correct this reading instead.`);
  // Until the meter is read, the previous reading follows corrections of the last bill.
  const isOpen = current === null && previous === carried;
  return {
    previous_reading: isOpen ? null : (previous ?? null),
    current_reading: current,
    is_new_meter: Number(isNewMeter),
  };
}

/** Runs a check, and puts the row or the item that it is about before its refusal. */
export function about<Result>(subject: string, check: () => Result): Result {
  try {
    return check();
  } catch (error) {
    throw error instanceof Refusal ? new Refusal(`${subject}: ${error.message}`) : error;
  }
}
