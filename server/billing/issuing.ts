import { sql } from '../core/database/sql.ts';
import type { Work } from '../core/requests/answer.ts';
import type { Society } from '../core/society/records.ts';
import { issueBill, someOf, type BillFields } from '../money/bills.ts';
import { notifyOfInvoices } from '../money/notices.ts';
import { standings } from '../money/standing.ts';

export const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`;

export const sentences = (...parts: (string | false | 0)[]) => parts.filter(Boolean).join(' ');

type Skipped = { withoutMember: number; withoutAmount: number; leftOut: readonly string[] };

export const skippedNotice = ({ withoutMember, withoutAmount, leftOut }: Skipped) =>
  sentences(
    withoutMember && `${counted(withoutMember, 'unit')} without a member got none.`,
    withoutAmount && `${counted(withoutAmount, 'unit')} with nothing to pay got none.`,
    leftOut.length && `Left out for want of an area: ${someOf(leftOut)}. Please create their bills by hand.`,
  );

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
  return { message, isComplete: !skipped.leftOut.length, lines: billed.length * fields.lines.length };
}
