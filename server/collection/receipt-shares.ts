import { BILL_PAYMENT_RECEIPT, type ReceiptFilter, type ReceiptShare } from '../../protocol/collection/receipts.ts';
import { WALLET_MEMBER_ADVANCED_URL } from '../../protocol/collection/wallet.ts';
import { entryType } from '../../protocol/money/records.ts';
import { residentMay } from '../../protocol/permissions.ts';
import { constant, sql, when, type Fragment } from '../core/database/sql.ts';
import { rawJson } from '../core/json.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { id, integer } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { money } from '../money/amounts.ts';
import { modeNameInSql } from '../money/receipt-records.ts';
import { within, type Period } from '../money/reports.ts';
import { isReceipt } from '../money/standing.ts';
import { Books } from '../money/tables.ts';
import { inWing, wingLimitOf } from './bill-access.ts';
import { billOfRow, readPeriod, receivingAccounts, seesBookRows, sharesOfBill, showNumber } from './receipt-queries.ts';

/** The summed rows of a book's transactions, by receipt. The bounds on the amount apply to those rows, not to their shares. */

/** `shares` selects `receipt_id`, `share` and `day`. `ledger_account_id` narrows them to the account that took the money. */
function listShares(call: MemberCall<Partial<ReceiptFilter>>, shares: Fragment, bill_name = '') {
  const { db, body, member } = call;
  const account_id = id(body.ledger_account_id);
  // Notes are between the payer and the committee.
  const notes = member.role === 'admin' ? sql`trim(notes || char(10) || payment_notes, char(10))` : sql`''`;
  // Serialized by the database, since thousands of units may have paid.
  const { total, amount, rows } = db.one<{ total: number; amount: number; rows: Uint8Array }>`
    select count(*) as total, coalesce(sum(share), 0) as amount, cast(json_group_array(json_object(
      'id', id, 'name', iif(is_deposit, show_number || ' (deposit)', show_number), 'show_number', show_number,
      'bill_name', ${bill_name}, 'receiver_name', created_by, 'payment_method_name', mode_name,
      'total_amount', printf('%d.%02d', share / 100, share % 100), 'payment_date', day,
      'type', ${constant(entryType.credit)}, 'payment_notes', notes)) as blob) as rows
    from (
      select id, is_deposit, created_by, ${modeNameInSql} as mode_name, ${notes} as notes, ${showNumber} as show_number, share, day
      from (${shares}) cross join vouchers on id = receipt_id
      where share > 0 ${when(account_id, sql`and to_id = ${account_id}`)} ${inWing(wingLimitOf(call))}
      order by day desc, id desc)`!;
  return { total, total_paid_amount: money(amount), data: rawJson<ReceiptShare[]>(rows) };
}

answer('admin', BILL_PAYMENT_RECEIPT, { permission: seesBookRows }, call => {
  const { db, society, body } = call;
  const bill = billOfRow(call, body.transaction_id ?? body.balance_history_id);
  const shares = sharesOfBill(call, bill, body, id(body.income_ledger_account_id));
  return {
    ...listShares(call, shares, bill.name),
    ledger_accounts: receivingAccounts(db, society.id),
    message: 'Nothing was paid on this bill in this period.',
  };
});

/** The period's receipts, less what they had given to invoices by its end. With `month`, that month's of each year. */
function advances(call: MemberCall<Partial<ReceiptFilter>>, period: Period, month?: string) {
  const byEnd = month ? sql`and date <= substr(vouchers.date, 1, 8) || '31'` : within({ to: period.to });
  const book = own(call, Books, call.body.balancesheet_id);
  const shares = sql`
    select id as receipt_id, date as day, amount - (
      select coalesce(sum(amount), 0) from allocations
      where receipt_id = vouchers.id and invoice_id is not null ${byEnd}) as share
    from vouchers where book_id = ${book.id} and ${isReceipt} ${within(period)}
      ${when(month, sql`and substr(date, 6, 2) = ${month ?? ''}`)}`;
  return {
    ...listShares(call, shares),
    ledger_accounts: receivingAccounts(call.db, call.society.id, book.id),
    message: 'No advances in this period.',
  };
}

answer('admin', WALLET_MEMBER_ADVANCED_URL, { permission: seesBookRows }, call =>
  advances(call, readPeriod(call.body)),
);

answer('user', WALLET_MEMBER_ADVANCED_URL, { permission: residentMay.seeTransactions }, call => {
  const { payment_year, payment_month } = call.body;
  // 0 stands for "All".
  const year = integer(payment_year, 'Year', 0, 9999);
  const number = integer(payment_month, 'Month', 0, 12);
  const month = number ? String(number).padStart(2, '0') : undefined;
  return advances(call, year ? { from: `${year}-${month ?? '01'}-01`, to: `${year}-${month ?? '12'}-31` } : {}, month);
});
