import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { lineRecords } from '../money/invoice-records.ts';
import { chargesOf } from '../money/invoices.ts';
import type { Invoice } from '../money/tables.ts';
import { lineValues, withValues } from './line-values.ts';
import { postedReading } from './meters.ts';

/** The forms of one unit's bill and of a single reading post back what the invoice was sent with. */

type Line = Record<string, unknown>;
type Form = { member_notes?: unknown; version?: unknown };

const lineKeys = [
  'name',
  'desc',
  'ledger_account_id',
  'amount',
  'unit_price',
  'previous_reading',
  'current_reading',
  'is_demanged',
  'is_minimum',
  'minimum_amount',
  'is_free',
  'free_usage_amount',
];

function storedValues(db: ReadOnlyDatabase, invoice: Invoice): Line {
  const charges = lineRecords(db, { ...invoice, status: invoiceStatus.unpaid }, chargesOf(db, invoice.id));
  return { member_notes: invoice.notes, ...lineValues(charges, lineKeys) };
}

export const invoiceVersion = (db: ReadOnlyDatabase, invoice: Invoice) => versionOf(storedValues(db, invoice));

/** A metered amount follows from the readings. */
const entered = (form: Form, line: Line) => ({
  ...line,
  previous_reading: postedReading(form, line.previous_reading),
  current_reading: postedReading(form, line.current_reading),
  ...(Number(line.type) === priceType.metered && { amount: undefined }),
});

/** The note and the edited lines. What their user has left alone is as it is stored by now. */
export function unitFormOf(call: { db: ReadOnlyDatabase; body: Form }, invoice: Invoice, lines: Line[]) {
  const posted: Line = {
    member_notes: call.body.member_notes,
    ...lineValues(
      lines.map(line => entered(call.body, line)),
      lineKeys,
    ),
  };
  const values = merged(call, storedValues(call.db, invoice), posted);
  return { member_notes: values.member_notes, lines: withValues(lines, lineKeys, values) };
}
