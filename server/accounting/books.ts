import {
  BALANCE_SHEET_DELETE_URL,
  BALANCE_SHEET_LIST_URL,
  BALANCE_SHEET_SAVE_URL,
} from '../../protocol/accounting/books.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { checkPassword } from '../core/requests/passwords.ts';
import { flag, required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { merged } from '../core/requests/versions.ts';
import { createBook, deleteBook, editBook } from '../money/books.ts';
import { Books } from '../money/tables.ts';
import { bookRecord, bookVersion } from './book-records.ts';

const list =
  (message: string) =>
  ({ db, society, member, today }: MemberCall) => {
    const data = db
      .findAll(Books, { society_id: society.id })
      .toReversed()
      .map(book => ({ ...bookRecord(db, book, today), version: bookVersion(member, book) }));
    return { total: data.length, data, message };
  };

/** Each of these leads through the list of books. */
const residentsRights = [
  residentMay.seeBooks,
  residentMay.seeTransactions,
  residentMay.seeBalanceSheet,
  residentMay.seeIncomeAndExpenditure,
  residentMay.seeCashBook,
  residentMay.seeBankBook,
  residentMay.seeReceiptSummary,
];

answer(
  'admin',
  BALANCE_SHEET_LIST_URL,
  { permission: adminMay.seeBooks },
  list('No balance sheet yet. Add one to record expenses and to generate bills.'),
);
answer('user', BALANCE_SHEET_LIST_URL, { permission: residentsRights }, list('The committee keeps no books here yet.'));

answer('admin', BALANCE_SHEET_SAVE_URL, { permission: [adminMay.addBook, adminMay.editBook] }, call => {
  const { society, member, body } = call;
  const before = edited(call, Books, [adminMay.addBook, adminMay.editBook]);
  const fields = { name: required(body.name, 'Name', 100), notes: text(body.notes, 'Note') };
  if (before) {
    editBook(call, before, merged(call, before, fields));
    return { message: 'Balance sheet saved.' };
  }
  const hasDefaultAccounts = flag(body.default_ledger_account);
  createBook(call, society.id, { ...fields, created_by: fullName(member), hasDefaultAccounts });
  return { message: 'Balance sheet added.' };
});

answer('admin', BALANCE_SHEET_DELETE_URL, { permission: adminMay.deleteBook }, call => {
  const book = own(call, Books, call.body.id);
  return checkPassword(call, () => {
    deleteBook(call, book);
    return { message: 'Balance sheet deleted.' };
  });
});
