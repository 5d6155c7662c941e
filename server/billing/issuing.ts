import type { Work } from '../core/answer.ts';
import type { Society } from '../core/records.ts';
import { sql } from '../core/sql.ts';
import { issueBill, someOf, type BillFields } from '../money/bills.ts';
import { notifyOfInvoices } from '../money/notices.ts';
import { standings } from '../money/standing.ts';

export const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`;

export const leftOutNotice = (labels: readonly string[]) =>
  labels.length ? `Left out for want of an area: ${someOf(labels)}. Please create their bills by hand.` : '';

/** Issues a bill, tells its units if `notifies`, and says in words whom it has reached. */
export function sendBill(
  work: Work & { society: Society },
  fields: BillFields,
  unitIds: readonly number[],
  notifies: boolean,
) {
  const { bill, unitIds: billed, withoutMember, leftOut } = issueBill(work, fields, unitIds);
  if (notifies) notifyOfInvoices(work, bill, standings(work, sql`bill_id = ${bill.id}`), 'issued');
  const sentences = [
    `Bill generated for ${counted(billed.length, 'unit')}.`,
    withoutMember && `${counted(withoutMember, 'unit')} without a member got none.`,
    leftOutNotice(leftOut),
  ];
  return { message: sentences.filter(Boolean).join(' '), isComplete: !leftOut.length };
}
