import {
  DD_BILLS_URL,
  DOWNLOAD_BILLS_URL,
  GENERATED_BILLS_LIST_URL,
  GENERATED_BILLS_ST_URL,
  type BillStatistic,
} from '../../protocol/billing/generated-bills.ts';
import type { Named } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { billOf, billsMatching, inWing, noBillDated, wingLimitOf } from '../collection/bill-access.ts';
import { sql, when } from '../core/database/sql.ts';
import { spreadsheet, tableOf } from '../core/documents/documents.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { money, priceText, totalOf } from '../money/amounts.ts';
import { rupeesCell } from '../money/documents.ts';
import { billRecord } from '../money/invoice-records.ts';
import { modeName, receiptNumber } from '../money/receipt-records.ts';
import { dueNow } from '../money/standing.ts';
import { BillLines, type Bill, type Invoice, type Voucher } from '../money/tables.ts';
import { wingChoicesOf } from './bill-fields.ts';

type Figures = { paid: number; due: number };
const figures = sql`coalesce(sum(paid), 0) as paid, coalesce(sum(${dueNow}), 0) as due`;
const sumOf = <Key extends string>(rows: readonly Record<Key, number>[], key: Key) =>
  rows.reduce((total, row) => total + row[key], 0);

const billsOf = (call: MemberCall) =>
  call.db.all<Bill>`select * from bills where ${billsMatching(call, call.body)} order by id desc`;

answer('admin', GENERATED_BILLS_LIST_URL, { permission: adminMay.seeBills }, call => {
  const { db } = call;
  const data = billsOf(call).map(bill => {
    const { paid, due } = db.one<Figures>`
      select ${figures} from invoices where bill_id = ${bill.id} ${inWing(wingLimitOf(call))}`!;
    const { type, owner_price } = db.find(BillLines, { bill_id: bill.id })!;
    const amounts = { paid_amount: money(paid), unpaid_amount: money(due), generate_amount: priceText(owner_price) };
    return { ...billRecord(bill), ...amounts, type };
  });
  return { total: data.length, data, message: 'No bills in this period. Choose other dates, or generate a bill.' };
});

answer('admin', GENERATED_BILLS_ST_URL, { permission: adminMay.seeBillStatistics }, call => {
  const { db, body } = call;
  const bill = billOf(call, body.generate_bill_id);
  const ofBill = sql`invoices.bill_id = ${bill.id} ${when(wingLimitOf(call), sql`and wing_id = ${wingLimitOf(call)}`)}`;
  const wings = db.all<Named & Figures>`
    select wings.id, 'Wing ' || wings.name as name, ${figures}
    from invoices join units on units.id = unit_id join wings on wings.id = wing_id where ${ofBill} group by wings.id`;
  const received = db.all<{ wing_id: number; account_id: number; name: string; amount: number }>`
    select wing_id, accounts.id as account_id, accounts.name, sum(allocations.amount) as amount
    from invoices join units on units.id = invoices.unit_id join allocations on invoice_id = invoices.id
    join vouchers on vouchers.id = receipt_id join accounts on accounts.id = vouchers.to_id
    where ${ofBill} group by accounts.id, wing_id`;
  function statistic({ id, name, paid, due }: Named & Figures): BillStatistic {
    const accounts = Map.groupBy(
      received.filter(({ wing_id }) => !id || wing_id === id),
      ({ account_id }) => account_id,
    );
    return {
      id,
      name,
      bill_st: { partial_paid_amount: money(paid), partial_amount: money(due), total_amount: money(paid + due) },
      collection: [...accounts.values()].map(rows => ({ name: rows[0].name, total_amount: money(totalOf(rows)) })),
    };
  }
  const whole = { id: 0, name: bill.name, paid: sumOf(wings, 'paid'), due: sumOf(wings, 'due') };
  return { bill_st: (wings.length === 1 ? wings : [whole, ...wings]).map(statistic) };
});

answer('admin', DD_BILLS_URL, { permission: [adminMay.printBills, adminMay.downloadDues] }, call => {
  const wing_id = wingLimitOf(call);
  const wings = wingChoicesOf(call);
  const bills = billsOf(call).map(({ id, name }) => ({ id, name }));
  return { wing_id, data: wing_id ? wings : [{ id: 0, name: 'All' }, ...wings], bills };
});

/** The rows are read on the main thread, which holds up other requests. */
const maxRows = 25_000;

answerDownload('admin', DOWNLOAD_BILLS_URL, { permission: adminMay.downloadDues }, call => {
  const { db, body } = call;
  const wanted = sql`select id from invoices
    where bill_id in (select id from bills where ${billsMatching(call, body)})
    ${inWing(wingLimitOf(call))} ${inWing(id(body.wing_id))}`;
  const count = db.value<number>`select count(*) from (${wanted})`!;
  if (!count) throw new Refusal(noBillDated);
  if (count > maxRows)
    throw new Refusal(`At most ${maxRows} bills fit into one file. Please choose a shorter period or one wing.`);

  type Billed = Pick<Invoice, 'id' | 'number' | 'payer_name' | 'due_date' | 'ready_on'> & Figures;
  const invoices = db.all<Billed & { bill: string; invoice_date: string; unit: string }>`
    select invoices.id, invoices.number, payer_name, invoices.due_date, ready_on, paid, ${dueNow} as due,
      (select name from bills where id = bill_id) as bill, (select invoice_date from bills where id = bill_id) as invoice_date,
      wings.name || ' ' || units.number as unit
    from invoices join units on units.id = unit_id join wings on wings.id = wing_id
    where invoices.id in (${wanted}) order by invoice_date, bill_id, wing_id, floor, position`;
  const byId = new Map(invoices.map(invoice => [invoice.id, invoice]));
  const payments = db.all<Voucher & { invoice_id: number; share: number; account: string }>`
    select vouchers.*, invoice_id, sum(allocations.amount) as share, accounts.name as account
    from allocations join vouchers on vouchers.id = receipt_id join accounts on accounts.id = vouchers.to_id
    where invoice_id in (${wanted}) group by receipt_id, invoice_id order by vouchers.date, receipt_id`;

  const dues = tableOf(invoices, {
    Bill: ({ bill }) => bill,
    'Bill Date': ({ invoice_date: date }) => ({ date }),
    Unit: ({ unit }) => unit,
    Name: ({ payer_name }) => payer_name,
    Invoice: ({ number }) => number,
    'Due Date': ({ due_date: date }) => ({ date }),
    Status({ ready_on, due }) {
      if (!ready_on) return 'Reading needed';
      return due ? 'Unpaid' : 'Paid';
    },
    Total: ({ paid, due }) => rupeesCell(paid + due),
    Paid: ({ paid }) => rupeesCell(paid),
    Due: ({ due }) => rupeesCell(due),
  });
  const receipts = tableOf(payments, {
    Receipt: receiptNumber,
    Date: ({ date }) => ({ date }),
    Unit: ({ invoice_id }) => byId.get(invoice_id)!.unit,
    Name: ({ payer_name }) => payer_name,
    Bill: ({ invoice_id }) => byId.get(invoice_id)!.bill,
    Invoice: ({ invoice_id }) => byId.get(invoice_id)!.number,
    Mode: modeName,
    Account: ({ account }) => account,
    'Paid on This Bill': ({ share }) => rupeesCell(share),
  });
  const paid = sumOf(invoices, 'paid');
  const due = sumOf(invoices, 'due');
  dues.totals = [{ Bill: 'Total', Total: rupeesCell(paid + due), Paid: rupeesCell(paid), Due: rupeesCell(due) }];
  receipts.totals = [{ Receipt: 'Total', 'Paid on This Bill': rupeesCell(paid) }];
  return { name: 'Bills.xlsx', bytes: spreadsheet({ Dues: dues, Receipts: receipts }) };
});
