import {
  RECEIPT_DOWNLOAD_EXCEL_URL,
  RECEIPT_DOWNLOAD_PDF_URL,
  RECEIPT_DOWNLOAD_PRINT_PDF_URL,
  RECEIPT_UNIT_PDF_URL,
} from '../../protocol/collection/receipts.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { pdf, spreadsheet, tableOf, type Table } from '../core/documents/documents.ts';
import { answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { id, list } from '../core/requests/read.ts';
import { checkRight, own } from '../core/requests/rights.ts';
import { totalOf } from '../money/amounts.ts';
import { receiptPage, rupeesCell } from '../money/documents.ts';
import { modeName, receiptNumber } from '../money/receipt-records.ts';
import { Accounts } from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { printReceipts, printReceiptsOf } from './receipt-prints.ts';
import {
  acceptedPaymentOf,
  invoiceAskedFor,
  periodText,
  readPeriod,
  receiptLines,
  receivingAccounts,
  seesInvoices,
  seesReceipt,
  selectOfUnit,
  selectReceipts,
  sumsByAccount,
} from './receipt-queries.ts';

type SummaryCall = MemberCall<Record<'start_date' | 'end_date' | 'ledger_account_id' | 'unit_arr', string>>;

const selected = (call: SummaryCall) => {
  const { start_date, end_date, ledger_account_id, unit_arr } = call.body;
  return selectReceipts(call, { start_date, end_date, ledger_account_id, unitArr: unit_arr });
};

function summaryTables(call: SummaryCall): Record<string, Table> {
  const { db, society } = call;
  const condition = selected(call);
  const lines = receiptLines(db, condition).toReversed();
  const receipts = tableOf(lines, {
    Date: ({ date }) => ({ date }),
    Receipt: receiptNumber,
    Unit: line => line.show_number,
    'Received From': line => line.payer_name,
    Ledger: line => line.account,
    Payment: line => [modeName(line), line.bank_name, line.cheque_number, line.txn_ref].filter(Boolean).join(', '),
    Amount: line => rupeesCell(line.amount),
  });
  const accounts = receivingAccounts(db, society.id);
  const sums = tableOf(sumsByAccount(db, condition), {
    Ledger: ({ account_id }) => accounts.find(account => account.id === account_id)?.name,
    Receipts: ({ count }) => count,
    Amount: ({ amount }) => rupeesCell(amount),
  });
  const total = rupeesCell(totalOf(lines));
  receipts.totals = [{ Date: 'Total', Amount: total }];
  sums.totals = [{ Ledger: 'Total', Receipts: lines.length, Amount: total }];
  return { Receipts: receipts, Totals: sums };
}

const downloads = { permission: adminMay.downloadReports };

answerDownload('admin', RECEIPT_DOWNLOAD_EXCEL_URL, downloads, call => ({
  name: 'Member-Receipt-All.xlsx',
  bytes: spreadsheet(summaryTables(call)),
}));

answerDownload('admin', RECEIPT_DOWNLOAD_PDF_URL, downloads, call => {
  const { society, body } = call;
  const facts = {
    Period: periodText(readPeriod(body)),
    'Ledger Account': id(body.ledger_account_id) ? own(call, Accounts, body.ledger_account_id).name : 'All',
  };
  const { Receipts, Totals } = summaryTables(call);
  const page = { society, title: 'Receipt Summary', facts, body: [Totals, Receipts] };
  return { name: 'Member-Receipt-All.pdf', bytes: pdf(page) };
});

answerDownload('admin', RECEIPT_UNIT_PDF_URL, { permission: seesReceipt }, call => {
  const receipt = acceptedPaymentOf(call, call.body.user_transaction_id);
  return { name: `${receiptNumber(receipt)}.pdf`, bytes: pdf(receiptPage(call, receipt)) };
});

/** Despite its name, `bill_id` is the invoice. */
const printOfInvoice = (call: MemberCall<{ bill_id: string }>) =>
  printReceiptsOf(call, invoiceAskedFor(call, call.body.bill_id));

answerDownload('user', RECEIPT_DOWNLOAD_PRINT_PDF_URL, {}, printOfInvoice);

// Three screens print: an invoice, a unit's receipts, which name no ledger account, and the receipt summary.
const prints = { permission: [...seesInvoices, adminMay.downloadReports] };
answerDownload('admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, prints, call => {
  const { body } = call;
  if (body.bill_id !== undefined) {
    checkRight(call, seesInvoices);
    return printOfInvoice(call);
  }
  const unitIds = list(body.unit_arr, id, 'Members');
  if (body.ledger_account_id === undefined && unitIds.length === 1) {
    checkRight(call, adminMay.seeDuesAndReceipts);
    return printReceipts(call, selectOfUnit(unitOf(call, unitIds[0]).id, readPeriod(body)));
  }
  checkRight(call, adminMay.downloadReports);
  return printReceipts(call, selected(call));
});
