import { BILL_PAYMENT_RECEIPT, type ReceiptFilter } from '../../protocol/collection/receipts.ts';
import { WALLET_MEMBER_ADVANCED_URL } from '../../protocol/collection/wallet.ts';
import { entryType } from '../../protocol/money/records.ts';
import { residentMay } from '../../protocol/permissions.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import { id, integer } from '../core/read.ts';
import { own } from '../core/rights.ts';
import { sql, when, type Fragment } from '../core/sql.ts';
import { money, totalOf } from '../money/amounts.ts';
import { modeName } from '../money/receipt-records.ts';
import { within, type Period } from '../money/reports.ts';
import { isReceipt } from '../money/standing.ts';
import { Books, type Voucher } from '../money/tables.ts';
import { billOf, inWing, wingLimitOf } from './bill-access.ts';
import { bookIdOf, readPeriod, receivingAccounts, seesBookRows, showNumber } from './receipt-queries.ts';

/** The summed rows of a book's transactions, by receipt. The bounds on the amount apply to those rows, not to their shares. */

type Share = Pick<
  Voucher,
  'id' | 'mode' | 'transfer_kind' | 'created_by' | 'notes' | 'payment_notes' | 'is_deposit'
> & {
  show_number: string;
  share: number;
  day: string;
};

/** `shares` selects `receipt_id`, `share` and `day`. `ledger_account_id` narrows them to the account that took the money. */
function listShares(call: MemberCall<Partial<ReceiptFilter>>, shares: Fragment, bill_name = '') {
  const { db, body, member } = call;
  const account_id = id(body.ledger_account_id);
  const rows = db.all<Share>`
    select id, mode, transfer_kind, created_by, notes, payment_notes, is_deposit, ${showNumber} as show_number, share, day
    from (${shares}) cross join vouchers on id = receipt_id
    where share > 0 ${when(account_id, sql`and to_id = ${account_id}`)} ${inWing(wingLimitOf(call))}
    order by day desc, id desc`;
  return {
    total: rows.length,
    total_paid_amount: money(totalOf(rows.map(({ share }) => ({ amount: share })))),
    data: rows.map(row => ({
      id: row.id,
      name: row.is_deposit ? `${row.show_number} (deposit)` : row.show_number,
      show_number: row.show_number,
      bill_name,
      receiver_name: row.created_by,
      payment_method_name: modeName(row),
      total_amount: money(row.share),
      payment_date: row.day,
      type: entryType.credit,
      // Notes are between the payer and the committee.
      payment_notes: member.role === 'admin' ? [row.notes, row.payment_notes].filter(Boolean).join('\n') : '',
    })),
  };
}

answer('admin', BILL_PAYMENT_RECEIPT, { permission: seesBookRows }, call => {
  const { db, society, body } = call;
  // A bill's row has the bill's id, negated.
  const row = integer(body.transaction_id ?? body.balance_history_id, 'The record', -Number.MAX_SAFE_INTEGER);
  const bill = billOf(call, Math.abs(row));
  const [book_id, shown] = [bookIdOf(call, body.balancesheet_id), id(body.income_ledger_account_id)];
  const isOtherBook = book_id && book_id !== bill.book_id;
  const shares = sql`
    select receipt_id, sum(amount) as share, max(date) as day from allocations
    where bill_id = ${bill.id} ${within(readPeriod(body))} ${when(shown, sql`and ${shown} in (from_id, to_id)`)}
      ${when(isOtherBook, sql`and to_id in (select id from accounts where book_id = ${book_id})`)}
    group by receipt_id`;
  return {
    ...listShares(call, shares, bill.name),
    ledger_accounts: receivingAccounts(db, society.id),
    message: 'Nothing was paid on this bill in this period.',
  };
});

/** The period's receipts, less what they had given to invoices by its end. */
function advances(call: MemberCall<Partial<ReceiptFilter>>, period: Period) {
  const book = own(call, Books, call.body.balancesheet_id);
  const shares = sql`
    select id as receipt_id, date as day, amount - (
      select coalesce(sum(amount), 0) from allocations
      where receipt_id = vouchers.id and +invoice_id is not null ${within({ to: period.to })}) as share
    from vouchers where book_id = ${book.id} and ${isReceipt} ${within(period)}`;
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
  const month = `${integer(payment_year, 'Year', 1900, 9999)}-${String(integer(payment_month, 'Month', 1, 12)).padStart(2, '0')}`;
  return advances(call, { from: `${month}-01`, to: `${month}-31` });
});
