import { sql, type Fragment } from '../core/database/sql.ts';
import { pdf } from '../core/documents/documents.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { receiptPage } from '../money/documents.ts';
import type { Invoice, Voucher } from '../money/tables.ts';

/** Other requests wait while the pages are put together. */
const maxPrinted = 1000;

/** A sheet for each receipt, oldest first. */
export function printReceipts(call: MemberCall, condition: Fragment, whenNone = 'There is no receipt to print.') {
  const receipts = call.db
    .all<Voucher>`select * from vouchers where ${condition} order by date, id limit ${maxPrinted + 1}`;
  if (!receipts.length) throw new Refusal(whenNone);
  if (receipts.length > maxPrinted)
    throw new Refusal(`At most ${maxPrinted} receipts can be printed at once. Please choose a shorter period.`);
  return { name: 'Receipt.pdf', bytes: pdf(receipts.map(receipt => receiptPage(call, receipt))) };
}

export const printReceiptsOf = (call: MemberCall, { id }: Invoice) =>
  printReceipts(
    call,
    sql`id in (select receipt_id from allocations where invoice_id = ${id})`,
    'Nothing has been paid on this bill yet.',
  );
