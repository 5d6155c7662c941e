import type { ReceiptFilter } from '../../protocol/collection/receipts.ts';
import { format_date, type Period as Dates } from '../../protocol/dates.ts';
import { receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, constant, sql, when, type Fragment } from '../core/database/sql.ts';
import { gone, Refusal } from '../core/refusal.ts';
import type { Fields, MemberCall } from '../core/requests/answer.ts';
import { date, id, integer, list } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { isUnitOf } from '../core/society/occupancy.ts';
import { isCashOrBank, isMemberAccount } from '../money/chart.ts';
import { paymentAccountChoices } from '../money/receipt-records.ts';
import { within, type Period } from '../money/reports.ts';
import { isReceipt } from '../money/standing.ts';
import { Accounts, Books, Invoices, Vouchers, type Bill, type Voucher } from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { billOf, inWing, wingLimitOf } from './bill-access.ts';

type Context = Pick<MemberCall, 'db' | 'society' | 'member'>;

/** The permissions of the screens that lead to an invoice, to a row of the books, to the summary and to one receipt. */
export const seesInvoices = [adminMay.seeBills, adminMay.seeDuesAndReceipts];
export const seesBookRows = [adminMay.seeTransactions, adminMay.seeEventsAndLedgerEntries];
export const seesSummary = [adminMay.seeReceiptSummary, adminMay.seeReports, ...seesBookRows];
export const seesReceipt = [adminMay.seeDuesAndReceipts, ...seesSummary];

/** A resident's own unit, or the one that the committee names. */
export const unitAskedFor = (call: Context, posted: unknown) =>
  unitOf(call, call.member.role === 'user' ? call.member.unit_id : posted);

/** A resident gets those of their home and of their extra units. */
export function invoiceAskedFor(call: Context, posted: unknown) {
  const invoice = own(call, Invoices, posted);
  const { db, member } = call;
  if (member.role === 'admin') unitOf(call, invoice.unit_id);
  else if (!isUnitOf(db, member, invoice.unit_id)) throw gone();
  return invoice;
}

/** A unit's receipt, refund or waiting payment. The books' manual vouchers have permissions of their own. */
export function paymentOf(call: Context, posted: unknown): Voucher {
  const voucher = own(call, Vouchers, posted);
  if (!voucher.unit_id) throw gone();
  unitOf(call, voucher.unit_id);
  return voucher;
}

export function acceptedPaymentOf(call: Context, posted: unknown): Voucher {
  const voucher = paymentOf(call, posted);
  if (voucher.status !== receiptStatus.approved)
    throw new Refusal('This payment has not been accepted, so it has no receipt.');
  return voucher;
}

/** An empty date is no bound. */
export const readPeriod = ({ start_date, end_date }: Partial<Fields<Dates>>): Period => ({
  from: date(start_date, 'From'),
  to: date(end_date, 'To'),
});

export function periodText({ from, to }: Period) {
  if (from && to) return `${format_date(from)} to ${format_date(to)}`;
  if (from) return `From ${format_date(from)}`;
  if (to) return `Until ${format_date(to)}`;
  return 'All dates';
}

export const bookIdOf = (call: Context, posted: unknown) => id(posted) && own(call, Books, posted).id;

/** Cash, bank and member accounts take whole receipts. Any other has those that paid a bill's line into it. */
function ofAccount(call: Context, posted: unknown, period: Period) {
  if (!id(posted)) return within(period);
  const account = own(call, Accounts, posted);
  if (isCashOrBank(account)) return sql`and vouchers.to_id = ${account.id} ${within(period)}`;
  if (isMemberAccount(account)) return sql`and vouchers.from_id = ${account.id} ${within(period)}`;
  return sql`and vouchers.id in (
    select receipt_id from allocations
    where bill_id in (select id from bills where book_id = ${account.book_id}) and from_id = ${account.id} ${within(period)})`;
}

/** The condition on `vouchers` for the receipts that a filter selects and the caller may see. */
export function selectReceipts(call: Context, filter: Partial<Fields<ReceiptFilter>>) {
  const book_id = bookIdOf(call, filter.balancesheet_id);
  const mode = id(filter.payment_method_id);
  const unitIds = list(filter.unitArr, id, 'Members');
  // With chosen units, their index is the shorter way.
  const unindexed = when(unitIds.length, sql`+`);
  return sql`${unindexed}vouchers.society_id = ${call.society.id} and ${isReceipt}
    ${ofAccount(call, filter.ledger_account_id, readPeriod(filter))}
    ${when(book_id, sql`and +vouchers.book_id = ${book_id}`)} ${when(mode, sql`and mode = ${mode}`)}
    ${when(unitIds.length, sql`and unit_id in ${anyOf(unitIds)}`)} ${inWing(wingLimitOf(call))}`;
}

/** A bill's row of the transactions has the bill's id, negated. */
export const billOfRow = (call: Context, posted: unknown) =>
  billOf(call, Math.abs(integer(posted, 'The record', -Number.MAX_SAFE_INTEGER)));

/** The query for what each receipt adds to a bill's row in the transactions of a book, or of its account `shown`. */
export function sharesOfBill(call: Context, bill: Bill, filter: Partial<Fields<ReceiptFilter>>, shown: number) {
  const book_id = bookIdOf(call, filter.balancesheet_id);
  const isOtherBook = book_id && book_id !== bill.book_id;
  return sql`
    select receipt_id, sum(amount) as share, max(date) as day from allocations
    where bill_id = ${bill.id} ${within(readPeriod(filter))} ${when(shown, sql`and ${shown} in (from_id, to_id)`)}
      ${when(isOtherBook, sql`and to_id in (select id from accounts where book_id = ${book_id})`)}
    group by receipt_id`;
}

/** The condition on `vouchers` for one unit's receipts and refunds. */
export const selectOfUnit = (unit_id: number, period: Period) =>
  sql`unit_id = ${unit_id} and vouchers.status = ${constant(receiptStatus.approved)} ${within(period)}`;

/** The name of a voucher's unit, as a column of a query on `vouchers`. */
export const showNumber = sql`(
  select wings.name || ' ' || units.number from units join wings on wings.id = wing_id where units.id = vouchers.unit_id)`;

/** For long lists, which can't afford a `receiptRecord` for each row. Newest first. */
export const receiptLines = (db: ReadOnlyDatabase, condition: Fragment) =>
  db.all<
    Pick<Voucher, 'id' | 'kind' | 'number' | 'date' | 'amount' | 'payer_name' | 'mode' | 'transfer_kind'> &
      Pick<Voucher, 'bank_name' | 'cheque_number' | 'txn_ref'> & { show_number: string; account: string }
  >`
    select id, kind, number, date, amount, payer_name, mode, transfer_kind, bank_name, cheque_number, txn_ref,
      ${showNumber} as show_number, (select name from accounts where id = to_id) as account
    from vouchers where ${condition} order by date desc, id desc`;

/** What each account has received, and with the id 0 what was refunded. */
export const sumsByAccount = (db: ReadOnlyDatabase, condition: Fragment) =>
  db.all<{ account_id: number; amount: number; count: number }>`
    select iif(kind = ${constant(voucherKind.refund)}, 0, to_id) as account_id, sum(amount) as amount, sum(count) as count
    from (select kind, to_id, sum(amount) as amount, count(*) as count from vouchers where ${condition} group by to_id, kind)
    group by 1 order by account_id = 0, 1`;

/** The cash and bank accounts of one book, or of all. */
export const receivingAccounts = (db: ReadOnlyDatabase, society_id: number, book_id?: number | null) =>
  paymentAccountChoices(db, society_id).filter(choice => !book_id || db.get(Accounts, choice.id).book_id === book_id);
