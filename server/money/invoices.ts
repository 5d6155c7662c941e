import { isDeepStrictEqual } from 'node:util';
import { calculate_unit } from '../../protocol/billing/readings.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { pick } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, constant, sql, type Fragment } from '../core/database/sql.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { earliest, latest, maxAmount, percentOf, rounded, totalOf, type MoneyWork } from './amounts.ts';
import { builtInAccount, checkBillable } from './books.ts';
import { residentsOn } from './payers.ts';
import { correct, noticeEnds, settle, settleAnew, waivePenalty } from './settling.ts';
import { standing, type Standing } from './standing.ts';
import {
  Bills,
  InvoiceLines,
  Invoices,
  lineKind,
  penaltyTerms,
  type Bill,
  type Invoice,
  type InvoiceLine,
} from './tables.ts';

/** A charge as a caller gives it. With the `id` of a stored line it changes that line; a metered one's amount is computed. */
export type Charge = Pick<InvoiceLine, 'name' | 'type' | 'account_id'> &
  Partial<Omit<InvoiceLine, 'society_id' | 'invoice_id' | 'kind'>>;

export const changedMeanwhile = 'This bill was changed meanwhile. Please open it again.';

export const chargesOf = (db: ReadOnlyDatabase, invoice_id: number) =>
  db.all<InvoiceLine>`
    select * from invoice_lines where invoice_id = +${invoice_id} and kind = ${constant(lineKind.charge)} order by id`;

/** Charges, then tax, then the penalty. */
export const linesOf = (db: ReadOnlyDatabase, invoice_id: number) =>
  db.all<InvoiceLine>`select * from invoice_lines where invoice_id = ${invoice_id} order by kind, id`;

/** Tells whether a line still needs a reading, and which; 0 if it does not. */
export function missingReading({ type, previous_reading, current_reading }: Charge) {
  if (type !== priceType.metered) return 0;
  if (typeof current_reading !== 'number') return invoiceStatus.readingNeeded;
  return typeof previous_reading === 'number' ? 0 : invoiceStatus.readingAdded;
}

/** The day on which the meters of `bills` count as read: the invoice date, or its period's nearest day. */
const readOn = sql`min(max(bills.invoice_date, bills.start_date), coalesce(nullif(bills.end_date, ''), '9999'))`;
const placeOf = (bill_id: number) => sql`(select ${readOn}, id from bills where id = ${bill_id})`;
/** Of `bills`: those whose meters were read after this bill's. */
export const isReadAfter = (bill_id: number) => sql`(${readOn}, bills.id) > ${placeOf(bill_id)}`;

/**
 * The query for `lastReading`. In a list, its arguments can be columns of the outer query. A line of the same item under
 * another name is the same meter, unless its invoice has a line of this name too.
 */
export const lastReadingQuery = (
  unit_id: number | Fragment,
  bill_id: number,
  item_id: number | Fragment,
  name: string | Fragment,
) => {
  const hasThisName = sql`exists (
    select 1 from invoice_lines as other where other.invoice_id = earlier.id and other.name = ${name})`;
  return sql`
    select reading.current_reading from invoices as earlier join invoice_lines as reading on reading.invoice_id = earlier.id
      cross join bills on bills.id = earlier.bill_id
    where earlier.unit_id = ${unit_id} and (${readOn}, bills.id) < ${placeOf(bill_id)} and reading.current_reading is not null
      and (reading.name = ${name} or (reading.item_id = ${item_id} and reading.item_id != 0 and not ${hasThisName}))
    order by ${readOn} desc, bills.id desc limit 1`;
};

/** The last reading that was stored for this unit and item on a bill whose meters were read before those of `bill_id`. */
export const lastReading = (
  db: ReadOnlyDatabase,
  unit_id: number,
  bill_id: number,
  { item_id = 0, name }: Pick<Charge, 'item_id' | 'name'>,
) => db.value<number>`${lastReadingQuery(unit_id, bill_id, item_id, name)}`;

export function amountOf(charge: Charge): number {
  if (charge.type !== priceType.metered) return charge.amount ?? 0;
  if (missingReading(charge)) return 0;
  return rounded(
    calculate_unit({
      previous_reading: charge.previous_reading!,
      current_reading: charge.current_reading!,
      unit_price: charge.price ?? 0,
      is_minimum: charge.is_minimum,
      minimum_amount: charge.minimum_units,
      is_free: charge.is_free,
      free_usage_amount: charge.free_units,
    }),
  );
}

/** Refuses what no invoice of this book may hold. */
export function checkCharge(db: ReadOnlyDatabase, book_id: number, charge: Charge) {
  checkBillable(db, book_id, charge.account_id, charge.name);
  if (
    charge.type === priceType.metered &&
    !missingReading(charge) &&
    charge.current_reading! < charge.previous_reading!
  )
    throw new Refusal(`${charge.name}: the current reading is below the previous one, ${charge.previous_reading}.`);
  if (amountOf(charge) > maxAmount) throw new Refusal(`${charge.name}: the amount is too large.`);
}

/** Where a charge has the price that its bill or somebody's hand gives it. */
export const priceKey = ({ type }: Pick<Charge, 'type'>) => (type === priceType.metered ? 'price' : 'amount');

type Priced = Charge & { amount: number };
const priced = (charges: readonly Charge[]): Priced[] =>
  charges.map(charge => ({ ...charge, amount: amountOf(charge) }));

const taxOn = ({ tax_rate }: Bill, charges: readonly Priced[]) => percentOf(totalOf(charges), tax_rate);

function insertTax({ db }: MoneyWork, bill: Bill, invoice_id: number, charges: readonly Priced[]) {
  const amount = taxOn(bill, charges);
  if (!amount) return;
  const account_id = bill.tax_account_id ?? builtInAccount(db, bill.book_id, 'tax').id;
  const name = `Tax (${bill.tax_rate / 100}%)`;
  const line = { kind: lineKind.tax, name, notes: bill.tax_notes, account_id, amount };
  db.insert(InvoiceLines, { society_id: bill.society_id, invoice_id, ...line });
}

export type Terms = Pick<Invoice, 'due_date' | keyof typeof penaltyTerms>;
const termColumns = ['due_date', ...Object.keys(penaltyTerms)] as (keyof Terms)[];
export const termsOf = (from: Terms) => pick(from, termColumns);

type Head = Pick<Invoice, 'unit_id' | 'number' | 'payer_id' | 'payer_name' | 'occupancy' | 'sq_feet'> & {
  notes?: string;
};

/** Stores an invoice whose charges are checked. Returns its id. */
export function insertInvoice(work: MoneyWork, bill: Bill, head: Head, given: readonly Charge[]) {
  const { db, now } = work;
  const { society_id } = bill;
  const charges = priced(given);
  const invoice_id = db.insert(Invoices, {
    ...head,
    ...termsOf(bill),
    society_id,
    bill_id: bill.id,
    due_date: latest(bill.due_date, noticeEnds(work, bill)),
    ready_on: charges.some(missingReading) ? '' : bill.invoice_date,
    created_at: now,
  });
  for (const charge of charges) db.insert(InvoiceLines, { ...charge, id: undefined, society_id, invoice_id });
  insertTax(work, bill, invoice_id, charges);
  settle(work, head.unit_id);
  return invoice_id;
}

/** What differs in `is`. */
export function differences<Line extends object>(was: Partial<Line> | undefined, is: Line) {
  const changes: Partial<Line> = {};
  for (const key in is) if (is[key] !== was?.[key]) changes[key] = is[key];
  return changes;
}

/** How an invoice stood before the first change of a day. What is undone on that day leaves no trace. */
type Before = Pick<
  Invoice,
  'due_date' | 'first_due' | 'first_amount' | 'ready_on' | 'penalty' | 'waived' | 'penalty_paid' | 'paid'
> & { day: string; charged: number };

function beforeToday({ today: day }: MoneyWork, invoice: Standing): Before {
  const earlier: Partial<Before> = JSON.parse(invoice.before_change);
  const { due_date, first_due, first_amount, ready_on, total, penalty, penalty_paid, paid } = invoice;
  if (earlier.day === day) return earlier as Before;
  // Without what an earlier change has waived only to add nothing for the days before it.
  const waived = Math.min(invoice.waived, earlier.waived ?? invoice.waived);
  const charged = total - penalty;
  return { day, due_date, first_due, first_amount, ready_on, penalty, penalty_paid, waived, paid, charged };
}

/** Whoever is asked only now has a week to pay, or the bill's own time where that is shorter. The penalty so far stays. */
function askedNow(
  work: MoneyWork,
  bill: Bill,
  { due_date, first_due, first_amount, penalty, penalty_paid, paid, charged }: Before,
) {
  const wasPaid = charged > 0 && paid >= charged;
  return {
    due_date: latest(bill.due_date, noticeEnds(work, bill)),
    first_due: wasPaid ? first_due || due_date : '',
    first_amount: wasPaid ? first_amount || charged : 0,
    waived: -penalty,
    penalty_paid: Math.max(penalty_paid, paid - charged),
  };
}

/** A due date that is brought forward leaves a week, too. What is taken off was never asked: the penalty is computed anew. */
const askedBefore = (
  work: MoneyWork,
  bill: Bill,
  { due_date, first_due, first_amount, waived, penalty_paid }: Before,
) => ({
  due_date: latest(bill.due_date, earliest(due_date, noticeEnds(work, { ...bill, due_date }))),
  first_due,
  first_amount,
  waived,
  penalty_paid,
});

/**
 * Gives an invoice these checked charges, in place of those that are `stored`, and its bill's terms. Its payments are left
 * alone unless money or a date changes.
 */
export function rewriteInvoice(
  work: MoneyWork,
  bill: Bill,
  invoice: Standing,
  stored: readonly InvoiceLine[],
  given: readonly Charge[],
) {
  const { db, today } = work;
  const { id: invoice_id, unit_id, society_id } = invoice;
  const storedOf = ({ id }: Charge) => stored.find(line => line.id === id);
  const charges = priced(given);
  const before = beforeToday(work, invoice);
  const ready_on = charges.some(missingReading) ? '' : before.ready_on || latest(bill.invoice_date, today);
  const isRaised = totalOf(charges) + taxOn(bill, charges) > before.charged;
  const wasPaid = before.paid >= before.charged || invoice.paid >= invoice.total - invoice.penalty;
  const isReadyNow = ready_on && !before.ready_on;
  // An overdue invoice stays overdue.
  const isAskedNow = isReadyNow || (isRaised && (wasPaid || today <= before.due_date));
  const asked = isAskedNow ? askedNow(work, bill, before) : askedBefore(work, bill, before);
  // An old penalty stays only while the bill has one.
  const waived = bill.penalty_type ? asked.waived : Math.max(asked.waived, 0);
  const terms = { ...termsOf(bill), ...asked, waived, ready_on };

  const figures = (lines: readonly Priced[]) =>
    lines.map(({ id, account_id, amount }) => [id, account_id, amount].join()).toSorted();
  const hasSameCharges = isDeepStrictEqual(figures(stored), figures(charges)) && ready_on === invoice.ready_on;
  function storeCharges() {
    for (const { id } of stored) if (!charges.some(charge => charge.id === id)) db.delete(InvoiceLines, id);
    for (const charge of charges)
      if (charge.id) db.update(InvoiceLines, charge.id, differences(storedOf(charge), charge));
      else db.insert(InvoiceLines, { ...charge, id: undefined, society_id, invoice_id });
    if (hasSameCharges) return;
    db.run`delete from invoice_lines where invoice_id = ${invoice_id} and kind = ${lineKind.tax}`;
    insertTax(work, bill, invoice_id, charges);
  }
  if (hasSameCharges && isDeepStrictEqual(termsOf(invoice), termsOf(terms))) return storeCharges();

  // Other terms alone don't concern whoever has paid in time.
  const isLate = () => db.one`select 1 from allocations where invoice_id = ${invoice_id} and date > ${terms.due_date}`;
  const staysPaid = hasSameCharges && !invoice.due && !invoice.penalty && terms.waived >= 0 && !isLate();
  correct(work, unit_id, staysPaid ? [] : [invoice_id], () => {
    storeCharges();
    db.update(Invoices, invoice_id, terms);
  });
  // No change adds a penalty for the days before it.
  const { penalty } = db.get(Invoices, invoice_id);
  if (penalty > before.penalty) waivePenalty(work, invoice, penalty - before.penalty);
  db.update(Invoices, invoice_id, { before_change: JSON.stringify(before) });
}

/**
 * Makes a change that stores `charges` on an invoice. A later bill that was read from the same meter then starts at the
 * new reading, so that nothing is charged twice or not at all.
 */
export function carryingReadings<Result>(
  work: MoneyWork,
  { unit_id, bill_id }: Pick<Invoice, 'unit_id' | 'bill_id'>,
  charges: readonly Charge[],
  change: () => Result,
) {
  const { db } = work;
  const later = db.all<InvoiceLine & Pick<Invoice, 'bill_id'>>`
    select line.*, bill_id from invoices join bills on bills.id = bill_id join invoice_lines as line on invoice_id = invoices.id
    where unit_id = ${unit_id} and ${isReadAfter(bill_id)} and not is_new_meter
      and coalesce(previous_reading, current_reading) is not null`;
  const own = db.all<Pick<InvoiceLine, 'current_reading'>>`
    select current_reading from invoices join invoice_lines on invoice_id = invoices.id
    where unit_id = ${unit_id} and bill_id = ${bill_id}`;
  const carried = () => later.map(line => lastReading(db, unit_id, line.bill_id, line));
  const before = carried();
  const result = change();
  carried().forEach((reading, at) => {
    const line = later[at];
    // It was read on from a bill that was deleted since.
    const isKept = before[at] !== line.previous_reading && own.some(old => old.current_reading === before[at]);
    if (isKept || reading === undefined || reading === before[at]) return;
    if (!charges.some(({ current_reading }) => current_reading === reading)) return;
    if (reading > (line.current_reading ?? reading))
      throw new Refusal(`The current reading is above ${line.current_reading}, which was read for a later bill.`);
    editCharge(work, line, { previous_reading: reading });
  });
  return result;
}

/** Replaces the charges of one unit's invoice; tax and penalty follow. Stored lines that are not given are removed. */
export function editInvoice(work: MoneyWork, invoice: Invoice, charges: readonly Charge[]) {
  const { db } = work;
  const bill = db.get(Bills, invoice.bill_id);
  const stored = chargesOf(db, invoice.id);
  const ids = charges.flatMap(({ id }) => id || []);
  if (!charges.length) throw new Refusal('A bill needs at least one item.');
  if (new Set(ids).size < ids.length || ids.some(id => !stored.some(line => line.id === id)))
    throw outdated(changedMeanwhile);
  const changed = charges.map(charge => {
    const was = stored.find(({ id }) => id === charge.id);
    const is = { ...was, ...charge };
    // A price that is set now is compared with the bill's anew.
    return was?.[priceKey(is)] === is[priceKey(is)] ? is : { ...is, is_kept: 0 };
  });
  for (const charge of changed) checkCharge(db, bill.book_id, charge);
  carryingReadings(work, invoice, charges, () =>
    rewriteInvoice(work, bill, standing(work, invoice.id), stored, changed),
  );
}

/** Changes one charge, such as its readings. */
export function editCharge(work: MoneyWork, line: InvoiceLine, changes: Partial<Charge>) {
  const { db } = work;
  if (line.kind !== lineKind.charge) throw new Refusal('Tax and penalty are worked out from the items.');
  const charges = chargesOf(db, line.invoice_id).map(charge =>
    charge.id === line.id ? { ...charge, ...changes } : charge,
  );
  editInvoice(work, db.get(Invoices, line.invoice_id), charges);
}

/** The committee's note to the member, which the invoice shows. */
export const setInvoiceNotes = ({ db }: MoneyWork, { id }: Invoice, notes: string) =>
  db.update(Invoices, id, { notes });

/** What was paid on it returns to the wallet, and its notifications go with it. */
export function deleteInvoice(work: MoneyWork, { id, bill_id, unit_id }: Invoice) {
  const { db } = work;
  db.run`delete from allocations where invoice_id = ${id}`;
  db.delete(Invoices, id);
  settleAnew(work, unit_id);
  db.run`
    delete from notifications
    where record_id = ${bill_id} and kind = ${noticeKinds.bill} and membership_id in ${anyOf(residentsOn(db, unit_id))}
      and data ->> '$.data.unit_id' = ${unit_id}`;
}
