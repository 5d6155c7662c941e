import { noticeKinds } from '../../protocol/community/notifications.ts';
import { format_date } from '../../protocol/dates.ts';
import { penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { unitStatus } from '../../protocol/units.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, constant, sql } from '../core/database/sql.ts';
import { deleteNotifications } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { joinHolder } from '../core/society/occupancy.ts';
import { maxAmount, nextNumber, rounded, type MoneyWork } from './amounts.ts';
import { checkBillable } from './books.ts';
import {
  carryingReadings,
  changedMeanwhile,
  chargesOf,
  checkCharge,
  deleteInvoice,
  differences,
  insertInvoice,
  priceKey,
  rewriteInvoice,
  termsOf,
  type Charge,
  type Terms,
} from './invoices.ts';
import { settleAnew } from './settling.ts';
import { standings, type Standing } from './standing.ts';
import {
  BillLines,
  Bills,
  Books,
  Invoices,
  type Bill,
  type BillLine,
  type Invoice,
  type InvoiceLine,
} from './tables.ts';

/** A line as the committee enters it. In an edit, a stored one has its `id`. */
export type LineFields = Pick<
  BillLine,
  'name' | 'type' | 'account_id' | 'owner_price' | 'rented_price' | 'closed_price'
> &
  Partial<Omit<BillLine, 'society_id' | 'bill_id'>>;

export type BillFields = Pick<Bill, 'society_id' | 'book_id' | 'name' | 'invoice_date' | 'due_date'> &
  Partial<Omit<Bill, 'id' | 'created_at'>> & { lines: readonly LineFields[] };

type BilledUnit = Pick<Invoice, 'unit_id' | 'occupancy' | 'sq_feet'> & {
  label: string;
  /** Both null without a member. */
  payer_id: number | null;
  payer_name: string | null;
  /** Only an owner who is registered on another unit has it, and no form asks for its area. */
  isExtra: number;
};

const billedUnits = (db: ReadOnlyDatabase, society_id: number, unitIds: readonly number[]) =>
  db.all<BilledUnit>`
    select units.id as unit_id, wings.name || ' ' || number as label, sq_feet, holder.unit_id != units.id as isExtra,
      case units.status when ${constant(unitStatus.closed)} then 'closed' when ${constant(unitStatus.rented)} then 'rented'
        else 'owner' end as occupancy, holder.id as payer_id,
      coalesce(nullif(holder.billing_name, ''), trim(holder.first_name || ' ' || holder.last_name)) as payer_name
    from units join wings on wings.id = wing_id ${joinHolder}
    where units.id in ${anyOf(unitIds)} and +units.society_id = ${society_id} and units.status != ${constant(unitStatus.noUnit)}
    order by wing_id, floor, position`;

type Place = Pick<Invoice, 'occupancy' | 'sq_feet'>;

/** What a price comes to. A meter has to be read first. */
function amountAt(price: number, type: number, sq_feet: number) {
  if (type === priceType.fixed) return price;
  return type === priceType.byArea ? rounded(price * sq_feet) : 0;
}

/** What a line charges a unit, if anything. A closed unit pays only fixed amounts. */
function chargeFor(line: LineFields, { occupancy, sq_feet }: Place): Charge | undefined {
  const { id, owner_price, rented_price, closed_price } = line;
  const price = { owner: owner_price, rented: rented_price, closed: closed_price }[occupancy];
  if (!price || (occupancy === 'closed' && line.type !== priceType.fixed)) return;
  const { item_id, name, notes, type, account_id, is_minimum, minimum_units, is_free, free_units } = line;
  const amount = amountAt(price, type, sq_feet);
  if (amount > maxAmount) throw new Refusal(`${name}: the amount is too large.`);
  return {
    bill_line_id: id,
    item_id,
    name,
    notes,
    type,
    account_id,
    is_minimum,
    minimum_units,
    is_free,
    free_units,
    amount,
    ...(type !== priceType.fixed && { price }),
  };
}

const chargesFor = (lines: readonly LineFields[], place: Place) => lines.flatMap(line => chargeFor(line, place) ?? []);

const lacksArea = (lines: readonly LineFields[], place: Place) =>
  !place.sq_feet && chargesFor(lines, place).some(({ type }) => type === priceType.byArea);

/** "A 101, A 102 and 3 more" */
export const someOf = (labels: readonly string[], shown = 10) =>
  labels.slice(0, shown).join(', ') + (labels.length > shown ? ` and ${labels.length - shown} more` : '');

function checkAreas(units: readonly BilledUnit[]) {
  const labels = units.filter(({ isExtra, payer_name }) => payer_name !== null && !isExtra).map(({ label }) => label);
  if (labels.length)
    throw new Refusal(`An item is priced by area. Please enter the area in the member's details of ${someOf(labels)}.`);
}

/** Refuses a bill that could not be issued to anybody. */
function checkBill(db: ReadOnlyDatabase, bill: BillFields) {
  const { book_id, start_date, end_date, penalty_type, penalty_value = 0, tax_rate = 0, tax_account_id } = bill;
  if (!db.find(Books, { id: book_id, society_id: bill.society_id }))
    throw new Refusal('Please choose the Balancesheet.');
  if (!bill.invoice_date) throw new Refusal('Invoice Date is required.');
  if (!bill.due_date) throw new Refusal('Due Date is required.');
  if (bill.due_date < bill.invoice_date)
    throw new Refusal(`Due Date must not be before the Invoice Date, ${format_date(bill.invoice_date)}.`);
  if (start_date && end_date && start_date > end_date) throw new Refusal('From must not be after To.');
  if (!bill.lines.length) throw new Refusal('Please add at least one bill item.');
  for (const line of bill.lines) checkBillable(db, book_id, line.account_id, line.name);
  if (tax_rate > 100_00) throw new Refusal('Tax must be at most 100%.');
  if (tax_account_id) checkBillable(db, book_id, tax_account_id, 'the tax');
  if (!penalty_type) return;
  if (penalty_value <= 0) throw new Refusal('The penalty must be more than 0.');
  if (penalty_type === penaltyType.percentage && penalty_value > 100_00)
    throw new Refusal('The penalty must be at most 100%.');
  checkBillable(db, book_id, bill.penalty_account_id ?? null, 'the penalty');
}

/** Everybody else waits while a bill is stored. */
const maxLines = 100_000;

function checkSize(lines: readonly LineFields[], places: readonly Place[]) {
  const size = places.reduce((sum, place) => sum + chargesFor(lines, place).length, 0);
  if (size > maxLines)
    throw new Refusal(
      `A bill can have at most ${maxLines.toLocaleString('en-IN')} lines, one for each item of each unit, and this one would have ${size.toLocaleString('en-IN')}. Please bill fewer units at once, or fewer items.`,
    );
}

/** An open unit without a member has nobody to pay. */
const getsBills = ({ payer_name, occupancy }: BilledUnit) => payer_name !== null || occupancy === 'closed';

function plan(db: ReadOnlyDatabase, bill: BillFields, unitIds: readonly number[]) {
  const units = billedUnits(db, bill.society_id, unitIds);
  const billable = units.filter(getsBills);
  const withoutArea = new Set(billable.filter(unit => lacksArea(bill.lines, unit)));
  checkAreas([...withoutArea]);
  const billed = billable.filter(unit => !withoutArea.has(unit) && chargesFor(bill.lines, unit).length);
  return {
    billed,
    withoutAmount: billable.length - withoutArea.size - billed.length,
    withoutMember: units.length - billable.length,
    /** Extra units without an area: the committee makes their invoices by hand. */
    leftOut: [...withoutArea].map(({ label }) => label),
  };
}

/** Runs every check of `issueBill` and stores nothing. */
export function planBill(db: ReadOnlyDatabase, bill: BillFields, unitIds: readonly number[]) {
  checkBill(db, bill);
  const planned = plan(db, bill, unitIds);
  checkSize(bill.lines, planned.billed);
  if (!planned.billed.length)
    throw new Refusal('Nobody would get this bill: none of the units has a member and an amount to pay.');
  return planned;
}

function invoiceUnit(work: MoneyWork, bill: Bill, unit: BilledUnit, charges: readonly Charge[]) {
  const { unit_id, payer_id, occupancy, sq_feet } = unit;
  const number = `${unit.label}/${nextNumber(work, bill.society_id, 'invoice')}`;
  const head = { unit_id, number, payer_id, payer_name: unit.payer_name ?? '', occupancy, sq_feet };
  return insertInvoice(work, bill, head, charges);
}

/** Stores the bill and makes an invoice for each of the units that has something to pay. */
export function issueBill(work: MoneyWork, fields: BillFields, unitIds: readonly number[]) {
  const { db, now } = work;
  const { billed, ...skipped } = planBill(db, fields, unitIds);
  const { lines: given, ...head } = fields;
  const bill = db.get(Bills, db.insert(Bills, { ...head, created_at: now }));
  for (const line of given)
    db.insert(BillLines, { ...line, id: undefined, society_id: bill.society_id, bill_id: bill.id });
  const lines = db.findAll(BillLines, { bill_id: bill.id });
  for (const unit of billed) invoiceUnit(work, bill, unit, chargesFor(lines, unit));
  return { bill, unitIds: billed.map(({ unit_id }) => unit_id), ...skipped };
}

function unitToBill(db: ReadOnlyDatabase, bill: Bill, unit_id: number) {
  const [unit] = billedUnits(db, bill.society_id, [unit_id]);
  if (!unit) throw new Refusal('There is no unit at this place.');
  return unit;
}

/** What the bill's lines would charge a unit that has no invoice in it. Without an area, such a line's amount is 0. */
export const proposedCharges = (db: ReadOnlyDatabase, bill: Bill, unit_id: number) =>
  chargesFor(db.findAll(BillLines, { bill_id: bill.id }), unitToBill(db, bill, unit_id));

/** Makes one unit's invoice by hand, inside a bill that was issued. Returns its id. */
export function createInvoice(work: MoneyWork, bill: Bill, unit_id: number, charges: readonly Charge[]) {
  const { db } = work;
  if (db.find(Invoices, { bill_id: bill.id, unit_id })) throw new Refusal('This unit has this bill already.');
  if (!charges.length) throw new Refusal('A bill needs at least one item.');
  for (const charge of charges) checkCharge(db, bill.book_id, charge);
  const lineIds = db.findAll(BillLines, { bill_id: bill.id }).map(({ id }) => id);
  const linked = charges.map(charge => ({ ...charge, bill_line_id: lineIds.find(id => id === charge.bill_line_id) }));
  const unit = unitToBill(db, bill, unit_id);
  return carryingReadings(work, { unit_id, bill_id: bill.id }, linked, () => invoiceUnit(work, bill, unit, linked));
}

type BillChanges = Partial<Pick<Bill, 'name' | 'notes' | 'start_date' | 'end_date' | 'selection'> & Terms> & {
  /** All lines that remain. */
  lines?: readonly LineFields[];
  /** Units that get an invoice now, of a regular bill if only its new lines charge them, and units whose invoice is deleted. */
  addedUnitIds?: readonly number[];
  removedUnitIds?: readonly number[];
};

/**
 * Changes a bill and its invoices. Only what differs in a line reaches them, so a unit's own lines, amounts and readings
 * survive. New terms reach all invoices, also those that are paid.
 */
export function editBill(work: MoneyWork, before: Bill, changes: BillChanges) {
  const { db } = work;
  const { id: bill_id, society_id } = before;
  const oldLines = db.findAll(BillLines, { bill_id });
  const { lines: given = oldLines, addedUnitIds = [], removedUnitIds = [], ...head } = changes;
  checkBill(db, { ...before, ...head, lines: given });
  db.update(Bills, bill_id, head);
  const bill = db.get(Bills, bill_id);

  const kept = new Set<number>();
  for (const { id, ...line } of given) {
    if (id && (kept.has(id) || !oldLines.some(old => old.id === id))) throw outdated(changedMeanwhile);
    if (id) db.update(BillLines, id, line);
    kept.add(id || db.insert(BillLines, { ...line, society_id, bill_id }));
  }
  const lines = db.findAll(BillLines, { bill_id }).filter(({ id }) => kept.has(id));

  for (const invoice of db.findAll(Invoices, { bill_id }))
    if (removedUnitIds.includes(invoice.unit_id)) deleteInvoice(work, invoice);
  const invoices = standings(work, sql`bill_id = ${bill_id}`);
  const billedAlready = new Set(invoices.map(({ unit_id }) => unit_id));
  const others = addedUnitIds.filter(id => !billedAlready.has(id));
  const isAdded = (unit: BilledUnit) =>
    getsBills(unit) && !chargesFor(oldLines, unit).length && chargesFor(lines, unit).length;
  const chosen = bill.is_regular
    ? billedUnits(db, society_id, others)
        .filter(isAdded)
        .map(({ unit_id }) => unit_id)
    : others;
  const { billed: added, ...skipped } = plan(db, { ...bill, lines }, chosen);
  checkSize(lines, [...invoices, ...added]);

  const isChanged = JSON.stringify([oldLines, termsOf(before)]) !== JSON.stringify([lines, termsOf(bill)]);
  const revised = isChanged ? revise(work, bill, invoices, oldLines, lines) : { leftOut: [], setByHand: [] };
  for (const { id } of oldLines) if (!kept.has(id)) db.delete(BillLines, id);
  for (const unit of added) invoiceUnit(work, bill, unit, chargesFor(lines, unit));
  if (!db.find(Invoices, { bill_id }))
    throw new Refusal('Nobody would be left on this bill. Please delete it instead.');
  return {
    ...skipped,
    leftOut: [...revised.leftOut, ...skipped.leftOut],
    setByHand: revised.setByHand,
  };
}

/** What a bill's line charges on an invoice after its change, and why that is not simply the new price. */
type Revised = { charge?: Charge; because?: 'withoutArea' | 'setByHand' };

/** `old` is the line before its change, and `own` what it has charged on this invoice so far. */
function revisedCharge(line: BillLine, old: BillLine | undefined, own: InvoiceLine | undefined, place: Place): Revised {
  const was = old && chargeFor(old, place);
  const is = chargeFor(line, place);
  if (own && !was && !is) return { charge: own };
  if ((own || !was) && was?.type !== priceType.byArea && lacksArea([line], place))
    return { charge: own, because: 'withoutArea' };
  if (!own) return { charge: was ? undefined : is };
  if (!is) {
    // A price of 0 may be a mistake, and the readings cost somebody a walk.
    const isRead = line.type === priceType.metered && typeof own.current_reading === 'number';
    return { charge: isRead ? { ...own, price: 0 } : undefined };
  }
  const changes = differences(was, is);
  const charged = priceKey(is);
  // Such as a concession to this unit alone.
  const isByHand = was && charged in changes && (own.is_kept || own[charged] !== was[charged]);
  if (!isByHand) return { charge: { ...own, ...changes } };
  return { charge: { ...own, ...changes, amount: own.amount, price: own.price, is_kept: 1 }, because: 'setByHand' };
}

/**
 * Carries changed lines and terms to the invoices. Returns the units that a line by area had to leave as they were, and
 * those that keep an amount that was set by hand.
 */
function revise(
  work: MoneyWork,
  bill: Bill,
  invoices: readonly Standing[],
  oldLines: readonly BillLine[],
  lines: readonly BillLine[],
) {
  const { db } = work;
  const unitIds = invoices.map(({ unit_id }) => unit_id);
  const units = new Map(billedUnits(db, bill.society_id, unitIds).map(unit => [unit.unit_id, unit]));
  const kept = { withoutArea: new Set<BilledUnit>(), setByHand: new Set<BilledUnit>() };
  const labelsOf = (those: Set<BilledUnit>) => [...those].map(({ label }) => label);

  for (const invoice of invoices) {
    const unit = units.get(invoice.unit_id);
    const place = { occupancy: invoice.occupancy, sq_feet: invoice.sq_feet || (unit?.sq_feet ?? 0) };
    const stored = chargesOf(db, invoice.id);
    const charges: Charge[] = stored.filter(({ bill_line_id }) => !bill_line_id);
    for (const line of lines) {
      const old = oldLines.find(({ id }) => id === line.id);
      const own = stored.find(({ bill_line_id }) => bill_line_id === line.id);
      const { charge, because } = revisedCharge(line, old, own, place);
      if (charge) charges.push(charge);
      if (because && unit) kept[because].add(unit);
    }
    if (charges.length) rewriteInvoice(work, bill, invoice, stored, charges);
    else deleteInvoice(work, invoice);
    if (charges.length && place.sq_feet !== invoice.sq_feet)
      db.update(Invoices, invoice.id, { sq_feet: place.sq_feet });
  }
  checkAreas([...kept.withoutArea]);
  return { leftOut: labelsOf(kept.withoutArea), setByHand: labelsOf(kept.setByHand) };
}

/** Its receipts stay: what was paid on it returns to the wallets. */
export function deleteBill(work: MoneyWork, { id }: Bill) {
  const { db } = work;
  const hasPenalty = sql`exists (
    select 1 from invoices as late where late.unit_id = invoices.unit_id and late.penalty > 0)`;
  const affected = db.all<Invoice>`select * from invoices where bill_id = ${id} and (paid > 0 or ${hasPenalty})`;
  db.run`delete from allocations where bill_id = ${id}`;
  db.run`delete from invoices where bill_id = ${id}`;
  db.delete(Bills, id);
  deleteNotifications(db, noticeKinds.bill, id);
  for (const { unit_id } of affected) settleAnew(work, unit_id);
}
