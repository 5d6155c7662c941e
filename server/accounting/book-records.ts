import type { AccountingBook } from '../../protocol/accounting/books.ts';
import type { LedgerAccount } from '../../protocol/accounting/ledgers.ts';
import type { BalanceBox } from '../../protocol/accounting/transactions.ts';
import { ledgerGroup } from '../../protocol/money/kinds.ts';
import { palette } from '../../protocol/palette.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { versionOf } from '../core/requests/versions.ts';
import type { Membership } from '../core/society/records.ts';
import { money, totalOf } from '../money/amounts.ts';
import { isCashOrBank, ledgerGroups } from '../money/chart.ts';
import { accountBalances, type Period } from '../money/reports.ts';
import type { Account, Book } from '../money/tables.ts';
import { periodBalances } from '../money/transactions.ts';

/** Books and ledger accounts as responses carry them. */

/** By an account's group, wherever its balance is shown. */
export const boxColors: Record<number, string> = {
  [ledgerGroup.cash]: palette.green,
  [ledgerGroup.bank]: palette.indigo,
  [ledgerGroup.investments]: palette.amber,
};

/** The boxes show the money held at the end of `date`. */
export function bookRecord(db: ReadOnlyDatabase, book: Book, date: string): AccountingBook {
  const accounts = accountBalances(db, book, date);
  const balance = ledgerGroups
    .filter(({ id }) => boxColors[id])
    .map(({ id, name }) => ({
      name,
      amount: money(totalOf(accounts.filter(({ group_id }) => group_id === id))),
      bg_color: boxColors[id],
    }));
  return { id: book.id, name: book.name, notes: book.notes, balance };
}

/** Residents read the books too, but have no form of them. */
export const bookVersion = (member: Membership, book: Book) =>
  member.role === 'admin' ? versionOf(book, ['name', 'notes']) : undefined;

export const groupChoices = ledgerGroups.map(({ id, name }) => ({ id, name }));

export const accountRecord = (account: Account): LedgerAccount => ({
  id: account.id,
  name: account.name,
  category_id: account.group_id,
  amount: money(account.opening),
  transaction_date: account.opening_date,
  notes: account.notes,
  balancesheet_id: account.book_id,
  version: versionOf(account, ['name', 'group_id', 'opening', 'opening_date', 'notes']),
});

/** The opening and closing balances of the cash and bank accounts, or of those that `isShown` picks. */
export const balanceBoxes = (
  db: ReadOnlyDatabase,
  book: Book,
  period: Period,
  isShown: (account: Account) => boolean = isCashOrBank,
): BalanceBox[] =>
  periodBalances(db, book, period)
    .filter(({ account }) => isShown(account))
    .map(({ account, opening, closing }) => ({
      name: account.name,
      bg_color: boxColors[account.group_id] ?? palette.indigo,
      opening_balance: money(opening),
      closing_balance: money(closing),
    }));
