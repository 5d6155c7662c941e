import { voucherKind } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, sql, type Fragment } from '../core/database/sql.ts';
import { totalOf } from './amounts.ts';
import { accountsOf } from './books.ts';
import { isCashOrBank } from './chart.ts';
import { accountBalances, flows, incomeAndExpenditure, movements, within, type Period } from './reports.ts';
import { isReceipt } from './standing.ts';
import type { Account, Book, Voucher } from './tables.ts';
import { turned } from './vouchers.ts';

/** Whether a row counts as money in or money out of what is listed, or only moves it within. */
export type Direction = 'in' | 'out' | 'within';

/**
 * A manual voucher or a refund; or a sum, dated by its last entry. A sum has a negative id: minus the bill's for what
 * was collected on a bill.
 */
export type Transaction = Pick<Voucher, 'id' | 'kind' | 'date' | 'amount'> & {
  direction: Direction;
  voucher?: Voucher;
  billName?: string;
};

/** The sum of receipts needs an id that no bill has. */
const receiptsRowId = -(2 ** 31 - 1);

const newestFirst = (one: Transaction, other: Transaction) => other.date.localeCompare(one.date) || other.id - one.id;

const bookDirections: Record<number, Direction | undefined> = {
  [voucherKind.expense]: 'out',
  [voucherKind.purchase]: 'out',
  [voucherKind.refund]: 'out',
  [voucherKind.income]: 'in',
  [voucherKind.capitalReceipt]: 'in',
};
export const directionInBook = ({ kind }: Pick<Voucher, 'kind'>) => bookDirections[kind] ?? 'within';

/** Naming the kinds lets the index skip the receipts, which are nearly all of a book's vouchers. */
const listedKinds = anyOf(Object.values(voucherKind).filter(kind => kind !== voucherKind.receipt));

const vouchersOf = (db: ReadOnlyDatabase, book: Book, period: Period) =>
  db.all<Voucher>`select * from vouchers where book_id = ${book.id} and kind in ${listedKinds} ${within(period)}`;

function voucherRow(db: ReadOnlyDatabase, voucher: Voucher, direction: Direction): Transaction {
  const { id, kind, date, amount } = voucher;
  return { id, kind, date, amount, direction, voucher: turned(db, voucher) };
}

const touching = (ids: number[]) => sql`(from_id in ${anyOf(ids)} or to_id in ${anyOf(ids)})`;

const collections = (db: ReadOnlyDatabase, book: Book, period: Period, ids: number[], direction: Direction) =>
  db.all<Omit<Transaction, 'direction'>>`
    select -bill_id as id, kind, max(date) as date, sum(amount) as amount,
      (select name from bills where bills.id = bill_id) as billName
    from day_totals
    where society_id = ${book.society_id} ${within(period)} and kind = ${voucherKind.billCollection} and ${touching(ids)}
    group by bill_id`.map((row): Transaction => ({ ...row, direction }));

const sumOf = (db: ReadOnlyDatabase, book: Book, period: Period, kind: number, condition: Fragment) =>
  db.one<{ date: string; amount: number }>`
    select coalesce(max(date), '') as date, coalesce(sum(amount), 0) as amount from day_totals
    where society_id = ${book.society_id} ${within(period)} and kind = ${kind} and ${condition}`!;

function listing(rows: Transaction[], totalIn: number, totalOut: number) {
  return { rows: rows.filter(({ amount }) => amount).toSorted(newestFirst), totalIn, totalOut };
}

/** The totals are those of the income and expenditure report. */
export function bookTransactions(db: ReadOnlyDatabase, book: Book, period: Period) {
  const ids = accountsOf(db, book.id).map(({ id }) => id);
  const received = sumOf(db, book, period, voucherKind.receipt, touching(ids));
  const ofTheseReceipts = sql`to_id in ${anyOf(ids)} and receipt_date >= ${period.from ?? ''}`;
  const spent = sumOf(db, book, period, voucherKind.billCollection, ofTheseReceipts);
  const advances = { id: receiptsRowId, kind: voucherKind.memberAdvance, amount: received.amount - spent.amount };
  const { totalIncome, totalExpenses } = incomeAndExpenditure(db, book, period);
  const rows: Transaction[] = [
    ...vouchersOf(db, book, period).map(voucher => voucherRow(db, voucher, directionInBook(voucher))),
    ...collections(db, book, period, ids, 'in'),
    { ...advances, date: received.date, direction: 'in' },
  ];
  return listing(rows, totalIncome, totalExpenses);
}

/** Credits count as money in and debits as money out; with a cash or bank account it is the other way round. */
export function accountTransactions(db: ReadOnlyDatabase, book: Book, period: Period, account: Account) {
  const { id } = account;
  const isReversed = isCashOrBank(account);
  const directionOf = ({ to_id }: Voucher) => ((to_id === id) === isReversed ? 'in' : 'out');
  const received = sumOf(db, book, period, voucherKind.receipt, touching([id]));
  const rows: Transaction[] = [
    ...vouchersOf(db, book, period)
      .filter(({ from_id, to_id }) => from_id === id || to_id === id)
      .map(voucher => voucherRow(db, voucher, directionOf(voucher))),
    ...collections(db, book, period, [id], account.built_in === 'advances' ? 'out' : 'in'),
    { id: receiptsRowId, kind: voucherKind.receipt, ...received, direction: 'in' },
  ];
  const { debit, credit } = movements(db, book, period).find(moved => moved.id === id)!;
  return isReversed ? listing(rows, debit, credit) : listing(rows, credit, debit);
}

/** Each account of a book with its balance before the period's first day and after its last. */
export function periodBalances(db: ReadOnlyDatabase, book: Book, period: Period) {
  const moved = movements(db, book, period);
  return accountBalances(db, book, period.to).map((account, at) => ({
    account: account as Account,
    opening: account.amount - moved[at].amount,
    closing: account.amount,
  }));
}

/**
 * The cash book or the bank book of these accounts. Transfers among them count in no total. Each receipt is a row too,
 * but a month may have thousands of them: `receipts` is the condition on `vouchers` that selects them.
 */
export function cashBook(db: ReadOnlyDatabase, book: Book, period: Period, accountIds: number[]) {
  const isListed = (id: number | null) => accountIds.includes(id!);
  const touches = ({ from_id, to_id }: Pick<Voucher, 'from_id' | 'to_id'>) => isListed(from_id) || isListed(to_id);
  function directionOf({ from_id, to_id }: Pick<Voucher, 'from_id' | 'to_id'>): Direction {
    if (!isListed(to_id)) return 'out';
    return isListed(from_id) ? 'within' : 'in';
  }
  const moved = flows(db, book.society_id, period).filter(touches);
  const total = (direction: Direction) => totalOf(moved.filter(flow => directionOf(flow) === direction));
  const rows = vouchersOf(db, book, period)
    .filter(touches)
    .map(voucher => voucherRow(db, voucher, directionOf(voucher)));
  // Either condition has an index that lists the receipts by date, so they need no sorting.
  const received =
    accountIds.length === 1
      ? sql`to_id = ${accountIds[0]}`
      : sql`vouchers.book_id = ${book.id} and to_id in ${anyOf(accountIds)}`;
  return { ...listing(rows, total('in'), total('out')), receipts: sql`${received} ${within(period)} and ${isReceipt}` };
}
