import { setImmediate } from 'node:timers/promises';
import { BILLS_DOWNLOAD_ALL_URL } from '../../protocol/billing/generated-bills.ts';
import {
  BILL_PDF_DOWNLOAD_UNIT_ALL_URL,
  BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_URL,
} from '../../protocol/collection/collection.ts';
import { BILL_DOWNLOAD, BILL_PDF_DOWNLOAD_UNIT_URL, invoiceDocument } from '../../protocol/collection/invoices.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { phoneNumber } from '../../protocol/values.ts';
import { anyOf, sql, when, type Fragment } from '../core/database/sql.ts';
import { pdf, spreadsheet, tableOf, type Page, type Table } from '../core/documents/documents.ts';
import { Refusal } from '../core/refusal.ts';
import { answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { unitLabel } from '../core/society/layout.ts';
import { invoicePage, rupeesCell } from '../money/documents.ts';
import { billingContactOf } from '../money/payers.ts';
import { unitsThatHavePaid } from '../money/penalty.ts';
import { dues, isOpen, standings } from '../money/standing.ts';
import { unitOf } from '../society/residents.ts';
import { billOf, billsMatching, chosenBills, inWing, noBillDated, wingLimitOf } from './bill-access.ts';
import { printReceiptsOf } from './receipt-prints.ts';
import { invoiceAskedFor, seesInvoices } from './receipt-queries.ts';

const maxPrinted = 5000;
const batchSize = 25;

/** Other requests get their turn between two batches. An invoice that is deleted meanwhile is left out. */
async function pagesOf(call: MemberCall, ids: readonly number[]) {
  const pages: Page[] = [];
  for (let from = 0; from < ids.length; from += batchSize) {
    if (from) await setImmediate();
    const batch = standings(call, sql`id in ${anyOf(ids.slice(from, from + batchSize))}`);
    for (const invoice of batch.toSorted((one, other) => one.id - other.id)) pages.push(invoicePage(call, invoice));
  }
  return pages;
}

/** The invoices that meet the condition and that the caller may see, in the order in which they were made. */
function invoicesFile(call: MemberCall, name: string, condition: Fragment, none = 'There is no bill to print.') {
  const ids = call.db.all<{ id: number }>`
    select id from invoices where ${condition} ${inWing(wingLimitOf(call))} order by id limit ${maxPrinted + 1}`.map(
    ({ id }) => id,
  );
  if (!ids.length) throw new Refusal(none);
  if (ids.length > maxPrinted)
    throw new Refusal(`At most ${maxPrinted} bills fit into one file. Please choose a shorter period or one wing.`);
  return { name: `${name}.pdf`, bytes: pagesOf(call, ids).then(pdf) };
}

/** An invoice, or the receipts that have paid it. */
function oneInvoice(call: MemberCall<Record<'id' | 'status_id', string>>) {
  const invoice = invoiceAskedFor(call, call.body.id);
  if (id(call.body.status_id) === invoiceDocument.receipt) return printReceiptsOf(call, invoice);
  return invoicesFile(call, `Invoice ${invoice.number.replace('/', '-')}`, sql`id = ${invoice.id}`);
}

answerDownload('admin', BILL_PDF_DOWNLOAD_UNIT_URL, { permission: seesInvoices }, oneInvoice);
answerDownload('admin', BILL_DOWNLOAD, { permission: seesInvoices }, oneInvoice);
answerDownload('user', BILL_DOWNLOAD, {}, oneInvoice);

answerDownload('admin', BILLS_PDF_DOWNLOAD_UNIT_URL, { permission: adminMay.seeDuesAndReceipts }, call => {
  const unit = unitOf(call, call.body.unit_id);
  return invoicesFile(call, unitLabel(call.db, unit.id), sql`unit_id = ${unit.id} and ${isOpen}`);
});

answerDownload('admin', BILL_PDF_DOWNLOAD_UNIT_ALL_URL, { permission: adminMay.downloadDues }, call => {
  const bill = billOf(call, call.body.id);
  return invoicesFile(call, bill.name, sql`bill_id = ${bill.id}`);
});

function defaultersOf(call: MemberCall, billIds?: number[]): Table {
  const { db, society } = call;
  const limit = wingLimitOf(call);
  // Such lists end up on notice boards.
  const hasNotPaid = sql`and unit_id not in ${anyOf(unitsThatHavePaid(call, society.id))}`;
  const owed = new Map(dues(call, society.id, billIds, hasNotPaid).map(unit => [unit.unit_id, unit]));
  const rows = db.all<{ id: number }>`
    select id from units where society_id = ${society.id} ${when(limit, sql`and wing_id = ${limit}`)}
    order by wing_id, floor, position`
    .filter(unit => owed.has(unit.id))
    .map(unit => ({ ...billingContactOf(db, unit.id), ...owed.get(unit.id)! }));
  const table = tableOf(rows, {
    Unit: ({ show_number }) => show_number,
    Name: ({ billing_name }) => billing_name,
    Mobile: ({ billing_mobile, country_code_billing }) => phoneNumber(billing_mobile, country_code_billing),
    'Days Overdue': ({ daysLate }) => daysLate || '',
    Due: ({ due }) => rupeesCell(due),
  });
  table.totals = [{ Unit: 'Total', Due: rupeesCell(rows.reduce((total, { due }) => total + due, 0)) }];
  return table;
}

answerDownload('admin', BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL, { permission: adminMay.downloadDues }, call => ({
  name: 'Defaulters.xlsx',
  bytes: spreadsheet({ Defaulters: defaultersOf(call, chosenBills(call.body.bill_id)) }),
}));

function billsFile(call: MemberCall, wing_id = 0) {
  const condition = sql`bill_id in (select id from bills where ${billsMatching(call, call.body)}) ${inWing(wing_id)}`;
  return invoicesFile(call, 'Bills', condition, noBillDated);
}

/** With a period, even an empty one, the invoices of the bills dated in it. Without one, the list of defaulters. */
answerDownload(
  'admin',
  BILLS_PDF_DOWNLOAD_UNIT_ALL_URL,
  { permission: [adminMay.downloadDues, adminMay.printBills] },
  call => {
    const { db, society, body, today } = call;
    if (body.start_date !== undefined) return billsFile(call, id(body.wing_id));
    const billIds = chosenBills(body.bill_id);
    const chosen = billIds && db.all<{ name: string }>`select name from bills where ${billsMatching(call, body)}`;
    const facts = { 'As On': { date: today }, Bills: chosen?.map(({ name }) => name).join(', ') ?? 'All' };
    return {
      name: 'Defaulter-All.pdf',
      bytes: pdf({ society, title: 'Outstanding Dues', facts, body: [defaultersOf(call, billIds)] }),
    };
  },
);

answerDownload('admin', BILLS_DOWNLOAD_ALL_URL, { permission: adminMay.downloadDues }, call => billsFile(call));
