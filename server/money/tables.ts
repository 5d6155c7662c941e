import { penaltyType, priceType, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { migration, table, types, type Row } from '../core/database/schema.ts';
import { Memberships, Societies, Units } from '../core/society/records.ts';

/**
 * Only the files of this folder write these tables. Amounts are whole paise, percentages hundredths of a percent.
 * Money belongs to the unit: every payment enters its one wallet, and every invoice is paid from there.
 */

const { id, text, integer, flag, amount, real, realOrNull, of, maybe } = types;
const society_id = of(Societies);
/** The name of whoever entered it, which outlives their membership. */
const created = { created_by: text, created_at: text };

export const Books = table(
  'books',
  { id, society_id, name: text, notes: text, ...created },
  { indexes: ['society_id'] },
);
export type Book = Row<typeof Books>;

export const Accounts = table(
  'accounts',
  {
    id,
    society_id,
    book_id: of(Books, 'cascade'),
    group_id: integer,
    name: text,
    notes: text,
    /** On the account's own side: positive for money in a bank as for a fund that is owed. It counts on every date. */
    opening: amount,
    opening_date: text,
    /** Every book has these three. */
    built_in: types.oneOf(['', 'advances', 'deposits', 'tax'], ''),
  },
  { indexes: ['society_id', 'book_id, built_in'] },
);
export type Account = Row<typeof Accounts>;

/** An invoice takes them over from its bill. */
export const penaltyTerms = {
  penalty_type: types.oneOf<number>(Object.values(penaltyType), penaltyType.none),
  /** An amount or a percentage. */
  penalty_value: integer,
  /** The penalty recurs after so many days; 0 charges it once. */
  penalty_days: integer,
  penalty_account_id: maybe(Accounts),
};

export const Bills = table(
  'bills',
  {
    id,
    society_id,
    book_id: of(Books),
    is_regular: flag,
    name: text,
    notes: text,
    start_date: text,
    end_date: text,
    invoice_date: text,
    due_date: text,
    /** What the committee chose, joined by commas: the wings of a regular bill, the units of a special one. */
    selection: text,
    ...penaltyTerms,
    tax_rate: integer,
    tax_notes: text,
    /** Without one, the book's Tax Payable. */
    tax_account_id: maybe(Accounts),
    /** Each invoice is paid from its unit's wallet as soon as it is ready. */
    settles_advances: flag,
    is_notified: flag,
    ...created,
  },
  { indexes: ['society_id, invoice_date', 'book_id', 'penalty_account_id', 'tax_account_id'] },
);
export type Bill = Row<typeof Bills>;

/** Of a square foot or a metered unit, in paise and their hundredths. Of a line with a fixed amount it is that. */
const price = real;

const item = {
  /** The item template that it was made from, or 0. It tells which earlier lines were read from the same meter. */
  item_id: integer,
  name: text,
  notes: text,
  type: types.oneOf<number>(Object.values(priceType), priceType.fixed),
  account_id: of(Accounts),
  /** Metered lines: at least so many units are charged, or else so many are free. */
  is_minimum: flag,
  minimum_units: real,
  is_free: flag,
  free_units: real,
};

export const BillLines = table(
  'bill_lines',
  {
    id,
    society_id,
    bill_id: of(Bills, 'cascade'),
    ...item,
    owner_price: price,
    rented_price: price,
    closed_price: price,
  },
  { indexes: ['bill_id', 'account_id'], checks: ['min(owner_price, rented_price, closed_price) >= 0'] },
);
export type BillLine = Row<typeof BillLines>;

export const Invoices = table(
  'invoices',
  {
    id,
    society_id,
    bill_id: of(Bills),
    unit_id: of(Units),
    number: text,
    /** To whom it was made out, whoever lives there by now. */
    payer_id: maybe(Memberships, 'set null'),
    payer_name: text,
    notes: text,
    /** Which of a line's prices applies, and the area, as they were when the invoice was made. */
    occupancy: types.oneOf(['owner', 'rented', 'closed']),
    sq_feet: real,
    /** Its own: later than the bill's where that would leave less than a week to pay. */
    due_date: text,
    /** The invoice date, or the later day on which its readings became complete. Until then it is empty, and nothing is owed. */
    ready_on: text,
    /** The last day on which a change to the unit's money found it late, or open within a week of its due date. */
    overdue_on: text,
    ...penaltyTerms,
    /** Taken off the steps of the penalty. Below 0 it keeps a penalty of the time before the invoice was raised. */
    waived: amount,
    /** What of that kept penalty had been paid already. */
    penalty_paid: amount,
    /** When it was due at first, where a raise or a notice has moved its due date. The unit lacks the money since then. */
    first_due: text,
    /** What was due then, where a raise has added to it since. */
    first_amount: amount,
    /** How it stood before the first change of a day, see `rewriteInvoice`, or before a notice of that day, see `correct`. */
    before_change: types.json,
    /** Kept by triggers: the sum of all lines, of the penalty line, and of the allocations. */
    total: amount,
    penalty: amount,
    paid: amount,
    created_at: text,
  },
  {
    unique: ['bill_id, unit_id'],
    indexes: [
      'unit_id, bill_id',
      'penalty_account_id where penalty_account_id is not null',
      'payer_id',
      // Covers `dues`.
      'society_id, unit_id, bill_id, due_date, ready_on, total, paid where paid < total',
    ],
    checks: ['paid <= total'],
  },
);
export type Invoice = Row<typeof Invoices>;

/** Payments fill an invoice's lines in this order, and by their ids within a kind. */
export const lineKind = { charge: 1, tax: 2, penalty: 3 } as const;

export const meterPhotoFolder = '/uploads/bill/';

const addToInvoice = (row: string, amount: string) => `
  update invoices set total = total + ${amount}, penalty = penalty + iif(${row}.kind = ${lineKind.penalty}, ${amount}, 0)
  where id = ${row}.invoice_id;`;

export const InvoiceLines = table(
  'invoice_lines',
  {
    id,
    society_id,
    invoice_id: of(Invoices, 'cascade'),
    kind: types.oneOf<number>(Object.values(lineKind), lineKind.charge),
    /** Null for a line that only this unit has. */
    bill_line_id: maybe(BillLines, 'set null'),
    ...item,
    amount,
    price,
    previous_reading: realOrNull,
    current_reading: realOrNull,
    is_new_meter: flag,
    /** Set by hand, it has stayed when the bill's price changed, and still does where that comes to equal it. */
    is_kept: flag,
    /** The photo of the meter. */
    image: text,
  },
  {
    indexes: [
      'invoice_id',
      'bill_line_id',
      'account_id',
      // Covers `lastReading`.
      'invoice_id, name, item_id, current_reading where current_reading is not null',
    ],
    checks: ['amount >= 0'],
    triggers: {
      invoice_line_added: `after insert on invoice_lines begin ${addToInvoice('new', 'new.amount')} end`,
      invoice_line_removed: `after delete on invoice_lines begin ${addToInvoice('old', '-old.amount')} end`,
      meter_photo_removed: `after delete on invoice_lines when old.image != '' begin
        delete from files where path = '${meterPhotoFolder}' || old.image; end`,
      invoice_line_changed: `after update of amount on invoice_lines begin ${addToInvoice('new', '(new.amount - old.amount)')} end`,
    },
  },
);
export type InvoiceLine = Row<typeof InvoiceLines>;

/**
 * Kept by triggers: the approved vouchers and the allocations to invoices, summed by everything that reports ask for.
 * `bill_id` is 0 for vouchers, and their `receipt_date` is their own date.
 */
table(
  'day_totals',
  {
    society_id,
    date: text,
    kind: integer,
    from_id: of(Accounts),
    to_id: of(Accounts),
    bill_id: integer,
    receipt_date: text,
    amount,
  },
  { unique: ['society_id, date, kind, from_id, to_id, bill_id, receipt_date'], indexes: ['from_id', 'to_id'] },
);

const totalKey = 'society_id, date, kind, from_id, to_id, bill_id, receipt_date';
const addToDay = (key: string, row: string, condition: string) => `
  insert into day_totals (${totalKey}, amount) select ${key}, ${row}.amount where ${condition}
  on conflict do update set amount = amount + excluded.amount;`;
const takeFromDay = (key: string, row: string, condition: string) => `
  update day_totals set amount = amount - ${row}.amount where (${totalKey}) = (${key}) and ${condition};
  delete from day_totals where (${totalKey}) = (${key}) and amount = 0;`;

const voucherTotal = (change: typeof addToDay, row: string) =>
  change(
    `${row}.society_id, ${row}.date, ${row}.kind, ${row}.from_id, ${row}.to_id, 0, ${row}.date`,
    row,
    `${row}.status = ${receiptStatus.approved}`,
  );

const received = `kind = ${voucherKind.receipt} and status = ${receiptStatus.approved}`;
const unspent = `used < amount and ${received}`;

/** An amount that leaves `from_id` (credit) and reaches `to_id` (debit). */
export const Vouchers = table(
  'vouchers',
  {
    id,
    society_id,
    kind: integer,
    /** A payment that waits or was rejected has no number and no book, and at most the account that was proposed for it. */
    number: integer,
    book_id: maybe(Books),
    from_id: maybe(Accounts),
    to_id: maybe(Accounts),
    status: types.oneOf<number>(Object.values(receiptStatus), receiptStatus.approved),
    amount,
    date: text,
    /** The narration of a manual voucher; the payer's note on a receipt. */
    notes: text,
    payment_notes: text,
    /** A `paymentMode`, or 0 where none was named. */
    mode: integer,
    ...created,

    /** Receipts and refunds only, from here on. */
    unit_id: maybe(Units),
    payer_id: maybe(Memberships, 'set null'),
    payer_name: text,
    is_deposit: flag,
    bank_name: text,
    cheque_number: text,
    /** The committee's own voucher number. */
    custom_number: text,
    /** "UPI", "NEFT", "Card" and their like. */
    transfer_kind: text,
    /** Our id of the payment, and the bank's or the gateway's. */
    txn_id: text,
    txn_ref: text,
    /** The proof that a resident has uploaded. */
    image: text,
    /** The ids of the invoices that the money is meant for, as JSON. It pays these first. */
    intended: types.textOr('[]'),
    /** Money that was accepted without settlement pays, besides these, only invoices with a higher id. */
    settles_after: integer,
    /** The penalties that are excluded once a waiting payment is accepted: amounts by invoice id, as JSON. */
    waivers: types.textOr('{}'),
    reject_reason: text,
    /** Kept by triggers: the sum of a receipt's allocations. */
    used: amount,
  },
  {
    indexes: [
      'book_id, kind, date',
      'society_id, kind, date',
      'unit_id',
      'payer_id',
      'from_id, date',
      'to_id, date',
      `unit_id, date where ${unspent}`,
      `society_id, unit_id where ${unspent}`,
      // Covers the sums of the receipt summary.
      `society_id, to_id, date, book_id, mode, unit_id, amount where ${received}`,
      // Covers the receipts in one account's cash or bank book.
      `to_id, date, id, unit_id, number, amount, mode, transfer_kind, bank_name, cheque_number where ${received}`,
      `society_id, unit_id where status = ${receiptStatus.waiting}`,
    ],
    checks: ['amount > 0', 'used <= amount'],
    triggers: {
      voucher_added: `after insert on vouchers begin ${voucherTotal(addToDay, 'new')} end`,
      voucher_removed: `after delete on vouchers begin ${voucherTotal(takeFromDay, 'old')} end`,
      voucher_changed: `after update of kind, from_id, to_id, status, amount, date on vouchers begin
        ${voucherTotal(takeFromDay, 'old')} ${voucherTotal(addToDay, 'new')} end`,
    },
  },
);
export type Voucher = Row<typeof Vouchers>;

const allocationSums = (change: typeof addToDay, row: string, sign: string) => `
  update vouchers set used = used ${sign} ${row}.amount where id = ${row}.receipt_id;
  update invoices set paid = paid ${sign} ${row}.amount where id = ${row}.invoice_id;
  ${change(
    `${row}.society_id, ${row}.date, ${voucherKind.billCollection}, ${row}.from_id, ${row}.to_id, ${row}.bill_id, ${row}.receipt_date`,
    row,
    `${row}.invoice_id is not null`,
  )}`;

/**
 * Gives part of a receipt to a refund, or to one line of an invoice. The latter is an entry of the books, from the
 * line's account (credit) to the receipt's Member Advances (debit). Rows are added and removed, never changed.
 */
export const Allocations = table(
  'allocations',
  {
    id,
    society_id,
    receipt_id: of(Vouchers),
    receipt_date: text,
    refund_id: maybe(Vouchers),
    invoice_id: maybe(Invoices),
    bill_id: integer,
    from_id: of(Accounts),
    to_id: of(Accounts),
    amount,
    date: text,
  },
  {
    indexes: [
      'receipt_id',
      'invoice_id, date',
      'refund_id where refund_id is not null',
      'bill_id, receipt_id, date, amount',
      'from_id, date',
      'to_id',
    ],
    checks: ['amount > 0', '(refund_id is null) != (invoice_id is null)', 'date >= receipt_date'],
    triggers: {
      allocation_added: `after insert on allocations begin ${allocationSums(addToDay, 'new', '+')} end`,
      allocation_removed: `after delete on allocations begin ${allocationSums(takeFromDay, 'old', '-')} end`,
    },
  },
);

/** A payment through a gateway. Only a paid one is final: a gateway can still confirm one that was reported as failed. */
export const Checkouts = table(
  'checkouts',
  {
    id,
    society_id,
    unit_id: of(Units),
    membership_id: maybe(Memberships, 'set null'),
    payer_name: text,
    txn_id: text,
    /** The gateway's order. */
    order_ref: text,
    /** The last day on which the gateway said that nothing was paid. */
    asked_on: text,
    /** The payer's note, for the receipt. */
    notes: text,
    amount,
    account_id: of(Accounts),
    status: types.oneOf(['open', 'failed', 'paid'], 'open'),
    receipt_id: maybe(Vouchers, 'set null'),
    created_at: text,
  },
  {
    unique: ['txn_id'],
    indexes: ['unit_id', 'membership_id', 'account_id', 'receipt_id', "created_at where status != 'paid'"],
  },
);
export type Checkout = Row<typeof Checkouts>;

/** The last number given in each series, so that none is given twice. */
table('counters', { society_id, series: text, last: integer }, { unique: ['society_id, series'] });

migration("2026-12-27 an invoice's own due date, and what receipts are meant for", {
  run(db) {
    // Until now an invoice was late only from its `ready_on`, whatever its due date.
    db.run`update bills set due_date = invoice_date where due_date < invoice_date`;
    db.run`update invoices set due_date = ready_on where due_date < ready_on`;
    db.run`
      update vouchers set intended =
        (select json_group_array(distinct invoice_id) from allocations where receipt_id = vouchers.id and invoice_id is not null)
      where kind = ${voucherKind.receipt} and status = ${receiptStatus.approved}`;
  },
});
