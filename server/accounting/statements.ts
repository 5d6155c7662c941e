import {
  BALANCE_SHEET_STATEMENT_LIST_URL,
  EXPENSE_DELETE_URL,
  EXPENSE_DOWNLOAD_URL,
  EXPENSE_LIST_URL,
  type ExpenseEntry,
  type MonthFilter,
} from '../../protocol/accounting/statements.ts';
import { format } from '../../protocol/dates.ts';
import { ledgerGroup } from '../../protocol/money/kinds.ts';
import { entryType } from '../../protocol/money/records.ts';
import { paymentMethod } from '../../protocol/options.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { DOWNLOAD_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { pdf, tableOf } from '../core/documents/documents.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { id, integer } from '../core/requests/read.ts';
import { checkAllWings, own } from '../core/requests/rights.ts';
import { money, totalOf } from '../money/amounts.ts';
import { rupeesCell } from '../money/documents.ts';
import { statementLines, type StatementLine } from '../money/statement.ts';
import { Accounts, Books, type Voucher } from '../money/tables.ts';
import { deleteVoucher } from '../money/vouchers.ts';
import { bookVersion } from './book-records.ts';
import { attachmentsOf, methodOfMode, ownManualVoucher, voucherPage, voucherVersion } from './voucher-records.ts';

function readStatement(call: MemberCall<MonthFilter>) {
  const { db, society, body } = call;
  const book = id(body.balancesheet_id) ? own(call, Books, body.balancesheet_id) : undefined;
  const month = integer(body.month, 'Month', 0, 12);
  const year = integer(body.year, 'Year', 0, 9999);
  const lines = statementLines(db, society.id, { book_id: book?.id ?? 0, month, year });
  const income = lines.filter(line => !line.isExpense);
  const expenses = lines.filter(line => line.isExpense);
  return { book, month, year, lines, income, expenses };
}

/** Most vouchers name no method, so their accounts tell it. A journal has none. */
function methodOf(db: ReadOnlyDatabase, { from_id, to_id, mode }: Voucher) {
  const groups = [from_id, to_id].map(id => db.get(Accounts, id!).group_id);
  if (groups.includes(ledgerGroup.cash)) return paymentMethod.cash;
  if (!groups.includes(ledgerGroup.bank)) return paymentMethod.none;
  return methodOfMode[mode] ?? paymentMethod.online;
}

const descriptionOf = ({ voucher, bill }: StatementLine) => (voucher ? voucher.notes : `Collected on ${bill.name}`);

function entryOf({ db, member }: MemberCall, line: StatementLine): ExpenseEntry {
  const { account, voucher, bill, date } = line;
  const [first_name, ...otherNames] = (voucher ?? bill).created_by.split(' ');
  return {
    id: voucher ? voucher.id : -bill.id,
    name: bill ? `${account.name} (${bill.name})` : account.name,
    first_name,
    last_name: otherNames.join(' '),
    amount: money(line.amount),
    type: line.isExpense ? entryType.debit : entryType.credit,
    // The screens show either of the two as the day of the transaction, which a late entry must not move.
    created_at: date,
    transaction_date: date,
    payment_method: voucher ? methodOf(db, voucher) : paymentMethod.none,
    desc: descriptionOf(line),
    notes: voucher?.payment_notes ?? '',
    balancesheet_name: db.get(Books, account.book_id).name,
    from_id: voucher?.from_id ?? 0,
    to_id: voucher?.to_id ?? 0,
    images: voucher ? attachmentsOf(db, voucher.id) : [],
    version: voucher && voucherVersion(member, voucher),
  };
}

const list = (shown: 'lines' | 'expenses') => (call: MemberCall<MonthFilter>) => {
  const { db, society, member } = call;
  const statement = readStatement(call);
  return {
    total: statement[shown].length,
    data: statement[shown].map(line => entryOf(call, line)),
    total_income: money(totalOf(statement.income)),
    total_expense: money(totalOf(statement.expenses)),
    balancesheet: db.findAll(Books, { society_id: society.id }).map(book => ({
      id: book.id,
      name: book.name,
      notes: book.notes,
      version: bookVersion(member, book),
    })),
    message: `No ${shown === 'lines' ? 'income or expenses' : 'expenses'} in this period.`,
  };
};

const admins = { permission: adminMay.seeTransactions };
const residents = { permission: residentMay.seeTransactions };
answer('admin', BALANCE_SHEET_STATEMENT_LIST_URL, admins, list('lines'));
answer('user', BALANCE_SHEET_STATEMENT_LIST_URL, residents, list('lines'));
answer('admin', EXPENSE_LIST_URL, admins, list('lines'));
answer('user', EXPENSE_LIST_URL, residents, list('expenses'));

answer('admin', EXPENSE_DELETE_URL, { permission: adminMay.deleteVoucher }, call => {
  checkAllWings(call.member);
  deleteVoucher(call, ownManualVoucher(call, call.body.id));
  return { message: 'Entry deleted.' };
});

answerDownload('admin', EXPENSE_DOWNLOAD_URL, admins, call => ({
  name: 'Voucher.pdf',
  bytes: pdf(voucherPage(call.db, call.society, ownManualVoucher(call, call.body.id))),
}));

answerDownload('admin', DOWNLOAD_OVERVIEW_URL, admins, call => {
  const { db, society, now } = call;
  const { book, month, year, income, expenses } = readStatement(call);
  const side = (title: string, lines: StatementLine[]) => ({
    title,
    ...tableOf(lines.toReversed(), {
      Date: ({ date }) => ({ date }),
      Account: ({ account }) => (book ? account.name : `${account.name} (${db.get(Books, account.book_id).name})`),
      Description: descriptionOf,
      Amount: ({ amount }) => rupeesCell(amount),
    }),
    totals: [{ Date: 'Total', Amount: rupeesCell(totalOf(lines)) }],
  });
  const facts = {
    Book: book?.name ?? 'All',
    Month: month ? format(`2000-${`${month}`.padStart(2, '0')}-01`, 'MMMM') : 'All',
    Year: year || 'All',
    'Prepared On': { date: now },
    'Income less Expenses': rupeesCell(totalOf(income) - totalOf(expenses)),
  };
  const body = [side('Income', income), side('Expenses', expenses)];
  return { name: 'Statement.pdf', bytes: pdf({ society, title: 'Statement of Income and Expenses', facts, body }) };
});
