import type { Work } from '../core/requests/answer.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import type { Society } from '../core/society/records.ts';
import { listOf, sql } from '../core/database/sql.ts';
import { issueBill, someOf, type BillFields } from '../money/bills.ts';
import { notifyOfInvoices } from '../money/notices.ts';
import { standings } from '../money/standing.ts';

export const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`;

export const sentences = (...parts: (string | false | 0)[]) => parts.filter(Boolean).join(' ');

export const byHandNotice = (why: string, labels: readonly string[]) =>
  labels.length && `${why}: ${someOf(labels)}. Please create their bills by hand.`;

type Skipped = { withoutMember: number; withoutAmount: number; leftOut: readonly string[] };

export const skippedNotice = ({ withoutMember, withoutAmount, leftOut }: Skipped) =>
  sentences(
    withoutMember && `${counted(withoutMember, 'unit')} without a member got none.`,
    withoutAmount && `${counted(withoutAmount, 'unit')} with nothing to pay got none.`,
    byHandNotice('Left out for want of an area', leftOut),
  );

/**
 * Those of the units that have a bill of this name for this period, or for one that overlaps it by more than a day at
 * its end. Where a period is missing, the invoice date counts.
 */
export function billedAlready(db: ReadOnlyDatabase, bill: BillFields, unitIds: readonly number[]) {
  const { society_id, name, start_date: from = '', end_date: to = '', invoice_date } = bill;
  const rows = db.all<{ unit_id: number }>`
    select distinct unit_id from bills join invoices on bill_id = bills.id
    where bills.society_id = ${society_id} and name = ${name} collate nocase and unit_id in ${listOf(unitIds)}
      and iif(start_date = '' or ${from} = '', invoice_date = ${invoice_date},
        start_date = ${from} or (start_date < ${to} and end_date > ${from}))`;
  return rows.map(({ unit_id }) => unit_id);
}

/** Issues a bill, tells its units if `notifies`, and says in words whom it has reached. */
export function sendBill(
  work: Work & { society: Society },
  fields: BillFields,
  unitIds: readonly number[],
  notifies: boolean,
) {
  const { bill, unitIds: billed, ...skipped } = issueBill(work, fields, unitIds);
  if (notifies) notifyOfInvoices(work, bill, standings(work, sql`bill_id = ${bill.id}`), 'issued');
  const message = sentences(`Bill generated for ${counted(billed.length, 'unit')}.`, skippedNotice(skipped));
  return { message, isComplete: !skipped.leftOut.length };
}
