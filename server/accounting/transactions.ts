import {
  TRANSACTION_EXCEL_DOWNLOAD_URL,
  TRANSACTION_LIST_URL,
  TRANSACTION_PDF_DOWNLOAD_URL,
  TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL,
  type TransactionEntry,
  type TransactionFilter,
} from '../../protocol/accounting/transactions.ts';
import { voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { pageSpreadsheet, pdf, tableOf, type Page, type Table } from '../core/documents/documents.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { amount, money } from '../money/amounts.ts';
import { accountsOf } from '../money/books.ts';
import { isCashOrBank } from '../money/chart.ts';
import { rupeesCell } from '../money/documents.ts';
import { Accounts } from '../money/tables.ts';
import { accountTransactions, bookTransactions, type Direction, type Transaction } from '../money/transactions.ts';
import { balanceBoxes, groupChoices } from './book-records.ts';
import { readReport, reportPage } from './report-pages.ts';
import { directionColors, voucherEntry, voucherKinds, voucherPage } from './voucher-records.ts';

type FilterCall = MemberCall<Omit<TransactionFilter, 'category_id'>>;

/** The amount bounds select rows; the totals stay those of the whole period. */
function readTransactions(call: FilterCall) {
  const { db, body } = call;
  const { book, period } = readReport(call);
  const accountId = id(body.ledger_account_id);
  const account = db.find(Accounts, { id: accountId, book_id: book.id });
  if (accountId && !account) throw new Refusal('Select Ledger: please choose one of the list.');
  const least = amount(body.amount_from, 'Amount From');
  const most = amount(body.amount_to, 'Amount To');
  const all = account ? accountTransactions(db, book, period, account) : bookTransactions(db, book, period);
  const rows = all.rows.filter(row => row.amount >= least && (!most || row.amount <= most));
  const boxes = () => balanceBoxes(db, book, period, account && (one => one.id === account.id));
  return { ...all, book, period, account, least, most, rows, boxes };
}

const sumNotes: Record<number, string> = {
  [voucherKind.receipt]: 'Received from members',
  [voucherKind.memberAdvance]: 'Advances and deposits received',
};

function entryOf(db: ReadOnlyDatabase, row: Transaction): TransactionEntry {
  if (row.voucher) return voucherEntry(db, row.voucher, row.direction);
  return {
    id: row.id,
    voucher_type_id: row.kind,
    vname: voucherKinds[row.kind].name,
    show_invoice_id: '',
    debit_name: '',
    credit_name: '',
    amount: money(row.amount),
    received_amount: money(row.amount),
    color: directionColors[row.direction],
    transaction_date: row.date,
    notes: row.billName ?? sumNotes[row.kind],
  };
}

function list(call: FilterCall) {
  const { db, member } = call;
  const { book, rows, totalIn, totalOut, least, most, boxes } = readTransactions(call);
  return {
    total: rows.length,
    data: rows.map(row => entryOf(db, row)),
    message: `No transactions ${least || most ? 'of such an amount ' : ''}in this period.`,
    ledger_accounts: accountsOf(db, book.id).map(one => ({ id: one.id, name: one.name, category_id: one.group_id })),
    category: groupChoices,
    balance_arr: member.role === 'admin' ? boxes() : [],
    total_income: totalIn / 100,
    total_expenses: money(totalOut),
    credit_bg_color: directionColors.in,
    debit_bg_color: directionColors.out,
  };
}

answer('user', TRANSACTION_LIST_URL, { permission: residentMay.seeTransactions }, list);
answer(
  'admin',
  TRANSACTION_LIST_URL,
  { permission: [adminMay.seeTransactions, adminMay.seeEventsAndLedgerEntries] },
  call => {
    if (!id(call.body.ledger_account_id)) checkRight(call, adminMay.seeTransactions);
    return list(call);
  },
);

const aboutTotals =
  'The totals are those of the income and expenditure account. They leave out what went to or from funds, assets, advances and other liabilities.';

function transactionsPage(call: FilterCall): Page {
  const found = readTransactions(call);
  const { account, least, most } = found;
  const lines = found.rows.toReversed().map(row => ({ row, entry: entryOf(call.db, row) }));
  type Line = (typeof lines)[number];
  const described = {
    Date: ({ row }: Line) => ({ date: row.date }),
    Voucher: ({ entry }: Line) => `${entry.vname} ${entry.show_invoice_id}`.trim(),
    From: ({ entry }: Line) => entry.debit_name,
    To: ({ entry }: Line) => entry.credit_name,
    Narration: ({ entry }: Line) => entry.notes,
  };
  const totals = { in: rupeesCell(found.totalIn), out: rupeesCell(found.totalOut) };
  // Money that comes in is a debit only on a cash or bank account.
  const [debit, credit] = account && isCashOrBank(account) ? (['in', 'out'] as const) : (['out', 'in'] as const);
  const side = (direction: Direction) => (line: Line) =>
    line.row.direction === direction ? rupeesCell(line.row.amount) : '';
  const entries: Table = account
    ? {
        ...tableOf(lines, { ...described, Debit: side(debit), Credit: side(credit) }),
        totals: [{ Narration: 'Total', Debit: totals[debit], Credit: totals[credit] }],
      }
    : {
        ...tableOf(lines, { ...described, Amount: ({ row }) => rupeesCell(row.amount) }),
        totals: [
          { Narration: 'Total Income', Amount: totals.in },
          { Narration: 'Total Expenses', Amount: totals.out },
        ],
      };
  const balances: Table = tableOf(found.boxes(), {
    Account: box => box.name,
    'Opening Balance': box => ({ rupees: box.opening_balance }),
    'Closing Balance': box => ({ rupees: box.closing_balance }),
  });
  const page = reportPage(call, account ? `Ledger of ${account.name}` : 'Transactions', found, [
    entries,
    ...(account ? [] : [{ text: aboutTotals }]),
    { ...balances, title: 'Balances' },
  ]);
  const bounds = {
    'Amount From': least ? rupeesCell(least) : '',
    'Amount To': most ? rupeesCell(most) : '',
    Totals: least || most ? 'Of all amounts in the period' : '',
  };
  return { ...page, facts: { ...page.facts, ...bounds } };
}

const rights = { permission: adminMay.downloadReports };

answerDownload('admin', TRANSACTION_EXCEL_DOWNLOAD_URL, rights, call => ({
  name: 'Transactions.xlsx',
  bytes: pageSpreadsheet(transactionsPage(call)),
}));

answerDownload('admin', TRANSACTION_PDF_DOWNLOAD_URL, rights, call => ({
  name: 'Transactions.pdf',
  bytes: pdf(transactionsPage(call)),
}));

answerDownload('admin', TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL, rights, call => {
  const { rows } = readTransactions(call);
  const pages = rows
    .toReversed()
    .flatMap(({ voucher }) => (voucher ? voucherPage(call.db, call.society, voucher) : []));
  if (!pages.length) throw new Refusal('There are no vouchers in this period.');
  return { name: 'Voucher.pdf', bytes: pdf(pages) };
});
