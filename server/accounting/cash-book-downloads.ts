import {
  TRANSACTION_BANK_EXCEL_DOWNLOAD_URL,
  TRANSACTION_BANK_PDF_DOWNLOAD_URL,
  TRANSACTION_CASH_EXCEL_DOWNLOAD_URL,
  TRANSACTION_CASH_PDF_DOWNLOAD_URL,
  type ReportRequest,
} from '../../protocol/accounting/reports.ts';
import { addDays } from '../../protocol/dates.ts';
import { ledgerGroup, paymentMode, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { pageSpreadsheet, pdf, type Cell, type Table } from '../core/documents/documents.ts';
import { answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { totalOf } from '../money/amounts.ts';
import { rupeesCell } from '../money/documents.ts';
import { modeName } from '../money/receipt-records.ts';
import { accountBalances, within, type AccountAmount } from '../money/reports.ts';
import type { Voucher } from '../money/tables.ts';
import { readAccounts, readReport, reportPage, type Report } from './report-pages.ts';
import { voucherNumber } from './voucher-records.ts';

type Entry = Voucher & { other_id: number; other_name: string; unit: string | null; isOtherWing: number };

const entriesOf = ({ db, member }: MemberCall, account_id: number, period: Report['period']) =>
  db.all<Entry>`
    select vouchers.*, other.id as other_id, other.name as other_name, wings.name || ' ' || units.number as unit,
      ${member.permission_wing_id} not in (0, wings.id) as isOtherWing
    from vouchers join accounts as other on other.id = iif(from_id = ${account_id}, to_id, from_id)
      left join units on units.id = unit_id left join wings on wings.id = wing_id
    where (from_id = ${account_id} or to_id = ${account_id}) and vouchers.status = ${receiptStatus.approved} ${within(period)}
    order by date, to_id = ${account_id} desc, vouchers.id`;

function purposeOf({ kind, is_deposit }: Entry) {
  if (kind === voucherKind.refund) return 'Refund to ';
  return is_deposit ? 'Deposit of ' : '';
}

/** Who or what is on the other side, and what an auditor needs to find the entry on the bank's statement. */
function particularsOf(entry: Entry) {
  const { unit, payer_name, mode } = entry;
  if (!unit) return [entry.other_name, entry.notes, entry.payment_notes].filter(Boolean).join(', ');
  const what = purposeOf(entry) + unit;
  if (entry.isOtherWing) return what;
  const reference = mode === paymentMode.cheque ? entry.cheque_number : entry.txn_ref || entry.txn_id;
  const how = mode !== paymentMode.cash && `${modeName(entry)} ${reference}`.trim();
  return [what, payer_name, how].filter(Boolean).join(', ');
}

/** One account's entries with its running balance. `account.amount` is the balance before the period. */
function ledgerOf(account: AccountAmount, entries: Entry[], { from, to }: Report['period']): Table {
  const isIn = ({ to_id }: Entry) => to_id === account.id;
  let balance = account.amount;
  const rows = entries.map((entry): Cell[] => {
    balance += isIn(entry) ? entry.amount : -entry.amount;
    const amounts = isIn(entry) ? [rupeesCell(entry.amount), ''] : ['', rupeesCell(entry.amount)];
    return [{ date: entry.date }, voucherNumber(entry), particularsOf(entry), ...amounts, rupeesCell(balance)];
  });
  const sums = {
    Receipts: rupeesCell(totalOf(entries.filter(isIn))),
    Payments: rupeesCell(totalOf(entries.filter(entry => !isIn(entry)))),
  };
  return {
    title: account.name,
    columns: ['Date', 'Voucher', 'Particulars', 'Receipts', 'Payments', 'Balance'],
    rows: [[{ date: from }, '', 'Opening balance', '', '', rupeesCell(account.amount)], ...rows],
    totals: [{ Date: { date: to }, Particulars: 'Totals and closing balance', ...sums, Balance: rupeesCell(balance) }],
  };
}

/** Transfers among the listed accounts have a column of their own, so that the totals are those on the screen. */
function summaryOf(ledgers: { account: AccountAmount; entries: Entry[] }[]): Table {
  const figures = ledgers.map(({ account, entries }) => {
    const isTransfer = ({ other_id }: Entry) => ledgers.some(({ account }) => account.id === other_id);
    const sum = (side: 'from_id' | 'to_id', transfers: boolean) =>
      totalOf(entries.filter(entry => entry[side] === account.id && isTransfer(entry) === transfers));
    const received = sum('to_id', false);
    const paid = sum('from_id', false);
    const moved = sum('to_id', true) - sum('from_id', true);
    return [account.amount, received, paid, moved, account.amount + received - paid + moved];
  });
  const columns = ['Opening', 'Receipts', 'Payments', 'Transfers', 'Closing'];
  const sums = columns.map((column, at) => [column, rupeesCell(figures.reduce((total, row) => total + row[at], 0))]);
  return {
    title: 'Summary',
    columns: ['Account', ...columns],
    rows: figures.map((row, at) => [ledgers[at].account.name, ...row.map(rupeesCell)]),
    totals: [{ Account: 'Total', ...Object.fromEntries(sums) }],
  };
}

function bookPage(call: MemberCall<ReportRequest & { ledger_account_id: string }>, title: string, group: number) {
  const { db } = call;
  const report = readReport(call);
  const { book, period } = report;
  const { ids } = readAccounts(call, book, group);
  const ledgers = accountBalances(db, book, addDays(period.from, -1))
    .filter(account => ids.includes(account.id))
    .map(account => ({ account, entries: entriesOf(call, account.id, period) }));
  const tables = ledgers.map(({ account, entries }) => ledgerOf(account, entries, period));
  return reportPage(call, title, report, ledgers.length === 1 ? tables : [summaryOf(ledgers), ...tables]);
}

const books = [
  {
    title: 'Cash Book',
    name: 'Cash-Transactions',
    group: ledgerGroup.cash,
    asPdf: TRANSACTION_CASH_PDF_DOWNLOAD_URL,
    asSheet: TRANSACTION_CASH_EXCEL_DOWNLOAD_URL,
  },
  {
    title: 'Bank Book',
    name: 'Bank_Transactions',
    group: ledgerGroup.bank,
    asPdf: TRANSACTION_BANK_PDF_DOWNLOAD_URL,
    asSheet: TRANSACTION_BANK_EXCEL_DOWNLOAD_URL,
  },
];
const rights = { permission: adminMay.downloadReports };

for (const { title, name, group, asPdf, asSheet } of books) {
  answerDownload('admin', asPdf, rights, call => ({ name: `${name}.pdf`, bytes: pdf(bookPage(call, title, group)) }));
  answerDownload('admin', asSheet, rights, call => ({
    name: `${name}.xlsx`,
    bytes: pageSpreadsheet(bookPage(call, title, group)),
  }));
}
