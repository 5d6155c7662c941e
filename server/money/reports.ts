import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { sql, when } from '../core/database/sql.ts';
import { totalOf } from './amounts.ts';
import { accountsOf } from './books.ts';
import { growsByDebit, natureOf, type Nature } from './chart.ts';
import type { Account, Book } from './tables.ts';

/** The books are on a cash basis: a bill enters them only as far as it is paid. */

/** Both dates count; an empty one is no bound. */
export type Period = { from?: string; to?: string };

/** A condition on a column `date`, to follow another. */
export const within = ({ from, to }: Period) =>
  sql`${when(from, sql`and date >= ${from ?? ''}`)} ${when(to, sql`and date <= ${to ?? ''}`)}`;

/** What has moved between each two accounts of a society: `from_id` was credited, `to_id` debited. */
export const flows = (db: ReadOnlyDatabase, society_id: number, period: Period) =>
  db.all<{ from_id: number; to_id: number; amount: number }>`
    select from_id, to_id, sum(amount) as amount from day_totals
    where society_id = ${society_id} ${within(period)} group by from_id, to_id`;

/** `amount` is on the account's own side, so it is positive for money in the bank as for income. */
export type AccountAmount = Account & { debit: number; credit: number; amount: number };

/** Each account of a book with its movement in the period. */
export function movements(db: ReadOnlyDatabase, book: Book, period: Period): AccountAmount[] {
  const moved = flows(db, book.society_id, period);
  return accountsOf(db, book.id).map(account => {
    const debit = totalOf(moved.filter(({ to_id }) => to_id === account.id));
    const credit = totalOf(moved.filter(({ from_id }) => from_id === account.id));
    return { ...account, debit, credit, amount: growsByDebit(account) ? debit - credit : credit - debit };
  });
}

/** Each account of a book with its balance at the end of a date, or after all entries. */
export const accountBalances = (db: ReadOnlyDatabase, book: Book, date?: string): AccountAmount[] =>
  movements(db, book, { to: date }).map(account => ({ ...account, amount: account.amount + account.opening }));

const ofNature = (accounts: readonly AccountAmount[], nature: Nature) =>
  accounts.filter(account => natureOf(account) === nature);

export function incomeAndExpenditure(db: ReadOnlyDatabase, book: Book, period: Period) {
  const accounts = movements(db, book, period);
  const income = ofNature(accounts, 'income');
  const expenses = ofNature(accounts, 'expense');
  return { income, expenses, totalIncome: totalOf(income), totalExpenses: totalOf(expenses) };
}

/** The assets equal the liabilities plus the three computed amounts, any of which may be negative. */
export function balanceSheet(db: ReadOnlyDatabase, book: Book, date?: string) {
  const accounts = accountBalances(db, book, date);
  const net = (amountOf: (account: AccountAmount) => number) =>
    accounts.reduce((total, account) => total + amountOf(account), 0);
  return {
    assets: ofNature(accounts, 'asset'),
    liabilities: ofNature(accounts, 'liability'),
    surplus: totalOf(ofNature(accounts, 'income')) - totalOf(ofNature(accounts, 'expense')),
    openingDifference: net(account => (growsByDebit(account) ? account.opening : -account.opening)),
    /** What this book's receipts have paid on other books' bills, less the reverse. */
    otherBooks: net(({ debit, credit }) => debit - credit),
  };
}
