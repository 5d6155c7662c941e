import { ledgerGroup, voucherKind } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import type { MoneyWork } from './amounts.ts';
import { isBillable, isCashOrBank, isMemberAccount, ledgerGroups } from './chart.ts';
import { isWatched } from './standing.ts';
import { Accounts, Bills, Books, Checkouts, Vouchers, type Account, type Book } from './tables.ts';

const builtInNames = { advances: 'Member Advances', deposits: 'Member Deposits', tax: 'Tax Payable' } as const;
type BuiltIn = keyof typeof builtInNames;

type BookFields = Pick<Book, 'name' | 'notes'>;

export function createBook(
  work: MoneyWork,
  society_id: number,
  { hasDefaultAccounts, ...fields }: BookFields & { created_by: string; hasDefaultAccounts: boolean },
): Book {
  const { db, now, today } = work;
  checkBookName(db, society_id, fields.name);
  const book_id = db.insert(Books, { society_id, ...fields, created_at: now });
  const account = { society_id, book_id, opening_date: today };
  for (const built_in of Object.keys(builtInNames) as BuiltIn[])
    db.insert(Accounts, {
      ...account,
      group_id: ledgerGroup.currentLiabilities,
      name: builtInNames[built_in],
      built_in,
    });
  if (hasDefaultAccounts)
    for (const { id, defaults } of ledgerGroups)
      for (const name of defaults) db.insert(Accounts, { ...account, group_id: id, name });
  return db.get(Books, book_id);
}

export function editBook({ db }: MoneyWork, book: Book, { name, notes }: BookFields) {
  checkBookName(db, book.society_id, name, book.id);
  db.update(Books, book.id, { name, notes });
}

function checkBookName(db: ReadOnlyDatabase, society_id: number, name: string, id = 0) {
  if (db.one`select 1 from books where society_id = ${society_id} and name = ${name} collate nocase and id != ${id}`)
    throw new Refusal('Another balance sheet has this name.');
}

/** Only a checkout whose payment may still arrive needs its account. A paid one's receipt has all its facts. */
function dropCheckouts({ db, today }: MoneyWork, accounts: readonly Account[]) {
  const ids = anyOf(accounts.map(({ id }) => id));
  if (db.one`select 1 from checkouts where account_id in ${ids} and ${isWatched(today)}`)
    throw new Refusal('An online payment was begun and may still arrive. Please try again in five days.');
  db.run`delete from checkouts where account_id in ${ids}`;
}

/** Takes the book's accounts and manual vouchers along. */
export function deleteBook(work: MoneyWork, { id: book_id }: Book) {
  const { db } = work;
  if (db.find(Bills, { book_id }) || db.find(Vouchers, { book_id, kind: voucherKind.receipt }))
    throw new Refusal("This balance sheet has bills or members' receipts, so it can't be deleted.");
  dropCheckouts(work, accountsOf(db, book_id));
  db.run`delete from vouchers where book_id = ${book_id}`;
  db.delete(Books, book_id);
}

type AccountFields = Pick<Account, 'name' | 'group_id' | 'notes' | 'opening' | 'opening_date'>;

/** Adds an account to the book, or changes `before`. Returns its id. */
export function saveAccount({ db }: MoneyWork, book: Book, fields: AccountFields, before?: Account): number {
  if (!ledgerGroups.some(({ id }) => id === fields.group_id)) throw new Refusal('Please choose the Ledger Group.');
  const namesake = db.one`
    select 1 from accounts where book_id = ${book.id} and name = ${fields.name} collate nocase and id != ${before?.id ?? 0}`;
  if (namesake) throw new Refusal('Another account of this balance sheet has this name.');
  if (!before) return db.insert(Accounts, { society_id: book.society_id, book_id: book.id, ...fields });

  if (fields.group_id !== before.group_id) {
    if (before.built_in) throw new Refusal(`${before.name} is built in and stays in its Ledger Group.`);
    if ((isCashOrBank(before) || isCashOrBank(fields)) && db.referrers(Accounts, [before.id]).length)
      throw new Refusal("An account that is in use can't move into or out of the cash and bank groups.");
  }
  checkOpening(before, fields.opening);
  db.update(Accounts, before.id, fields);
  return before.id;
}

export function setOpening({ db }: MoneyWork, account: Account, opening: number) {
  checkOpening(account, opening);
  db.update(Accounts, account.id, { opening });
}

function checkOpening(account: Account, opening: number) {
  if (opening && isMemberAccount(account))
    throw new Refusal(`${account.name} takes no opening balance. Record each unit's advance or deposit instead.`);
}

export function deleteAccount(work: MoneyWork, account: Account) {
  const { db } = work;
  if (account.built_in) throw new Refusal(`${account.name} is built in and can't be deleted.`);
  if (db.referrers(Accounts, [account.id]).some(table => table !== Checkouts))
    throw new Refusal(`${account.name} has entries or bills, so it can't be deleted.`);
  if (account.opening)
    throw new Refusal(`${account.name} has an opening balance. Please set that to 0 first, or the books lose it.`);
  dropCheckouts(work, [account]);
  db.delete(Accounts, account.id);
}

export const builtInAccount = (db: ReadOnlyDatabase, book_id: number, built_in: BuiltIn) =>
  db.find(Accounts, { book_id, built_in })!;

const groupOrder = ({ group_id }: Account) => ledgerGroups.findIndex(({ id }) => id === group_id);

/** A book's accounts by their groups' order, oldest first within a group. */
export const accountsOf = (db: ReadOnlyDatabase, book_id: number) =>
  db.findAll(Accounts, { book_id }).toSorted((one, other) => groupOrder(one) - groupOrder(other));

/** The accounts that a bill's lines, tax and penalty may name, those for members' charges first. */
export const billableAccountsOf = (db: ReadOnlyDatabase, book_id: number) =>
  accountsOf(db, book_id)
    .filter(isBillable)
    .toSorted(
      (one, other) =>
        Number(other.group_id === ledgerGroup.memberIncome) - Number(one.group_id === ledgerGroup.memberIncome),
    );

/** All of a society's cash and bank accounts: those of `firstBook`, then the newest book's. */
export const cashAndBankAccountsOf = (db: ReadOnlyDatabase, society_id: number, firstBook = 0) =>
  db.all<Account & { book_name: string }>`
    select accounts.*, books.name as book_name from accounts join books on books.id = book_id
    where accounts.society_id = ${society_id} and group_id in (${ledgerGroup.cash}, ${ledgerGroup.bank})
    order by book_id = ${firstBook} desc, book_id desc, group_id, accounts.id`;

/** The cash or bank account that a payment names. */
export function paymentAccount(db: ReadOnlyDatabase, society_id: number, id: number | null | undefined): Account {
  const account = db.find(Accounts, { id: id ?? 0, society_id });
  if (!account || !isCashOrBank(account)) throw new Refusal('Please choose a cash or bank account as Ledger Account.');
  return account;
}

export function checkBillable(db: ReadOnlyDatabase, book_id: number, id: number | null, what: string) {
  const account = db.find(Accounts, { id, book_id });
  if (!account) throw new Refusal(`Please choose a Ledger Account of the bill's balance sheet for ${what}.`);
  if (!isBillable(account)) throw new Refusal(`The Ledger Account for ${what} can't be ${account.name}.`);
}
