import {
  PAYMENT_RECEIPT,
  PAYMENT_RECEIPT_UNIT_URL,
  RECEIPT_VIEW_SUMMERY_URL,
} from '../../protocol/collection/receipts.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { unitStatus } from '../../protocol/units.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import type { ReadOnlyDatabase } from '../core/database.ts';
import { id, integer } from '../core/read.ts';
import { own } from '../core/rights.ts';
import { constant, sql, when, type Fragment } from '../core/sql.ts';
import { money } from '../money/amounts.ts';
import { billsPaidBy, moneyColors, paymentModes, receiptNumber, receiptRecord } from '../money/receipt-records.ts';
import { balances } from '../money/standing.ts';
import { Accounts, type Voucher } from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { wingLimitOf } from './bill-access.ts';
import {
  acceptedPaymentOf,
  bookIdOf,
  readPeriod,
  receiptLines,
  receivingAccounts,
  seesSummary,
  selectOfUnit,
  selectReceipts,
  sumsByAccount,
} from './receipt-queries.ts';

const pageSize = 30;
const message = 'No receipts match this filter.';

function totalsOf({ db, society }: MemberCall, condition: Fragment) {
  const accounts = receivingAccounts(db, society.id);
  const sums = sumsByAccount(db, condition);
  return {
    total: sums.reduce((total, { count }) => total + count, 0),
    receipt_st: sums.map(({ account_id, amount }, at) => ({
      name: accounts.find(account => account.id === account_id)?.name ?? 'Refunded',
      total_amount: money(amount),
      bg_color: !account_id ? moneyColors.debit : at % 2 ? moneyColors.neutral : moneyColors.credit,
    })),
  };
}

const recordsOf = (db: ReadOnlyDatabase, condition: Fragment, limit = sql``) =>
  db.all<Voucher>`select * from vouchers where ${condition} order by date desc, id desc ${limit}`.map(voucher =>
    receiptRecord(db, voucher),
  );

/** The cash and bank accounts, and any other that the list was opened with, so that the screen can name it. */
function ledgerChoices(call: MemberCall<{ balancesheet_id?: unknown; ledger_account_id: unknown }>) {
  const { db, society, body } = call;
  const choices = receivingAccounts(db, society.id, bookIdOf(call, body.balancesheet_id));
  const chosen = id(body.ledger_account_id);
  if (!chosen || choices.some(choice => choice.id === chosen)) return choices;
  return [...choices, { id: chosen, name: own(call, Accounts, chosen).name }];
}

function unitChoices(call: MemberCall) {
  const wing_id = wingLimitOf(call);
  return call.db.all<{ id: number; name: string }>`
    select units.id, wings.name || ' ' || number as name from wings join units on wing_id = wings.id
    where wings.society_id = ${call.society.id} and status != ${constant(unitStatus.noUnit)}
      ${when(wing_id, sql`and wings.id = ${wing_id}`)}
    order by wings.id, floor, position`;
}

answer('admin', PAYMENT_RECEIPT, { permission: seesSummary }, call => {
  const { db, body } = call;
  const condition = selectReceipts(call, body);
  const page = integer(body.page_index, 'The page', 0, 1e6);
  const data = recordsOf(db, condition, sql`limit ${pageSize} offset ${page * pageSize}`);
  if (page) return { data, total: data.length };
  const choices = { ledger_accounts: ledgerChoices(call), payment_mode: paymentModes, units: unitChoices(call) };
  return { data, ...totalsOf(call, condition), ...choices, message };
});

answer('user', PAYMENT_RECEIPT, { permission: [residentMay.seeReceiptSummary, residentMay.seeTransactions] }, call => {
  const condition = selectReceipts(call, call.body);
  const data = receiptLines(call.db, condition).map(line => ({
    id: line.id,
    receipt_number: receiptNumber(line),
    voucher_text: 'Received from',
    show_number: line.show_number,
    payment_mode: line.account,
    amount: money(line.amount),
    color: moneyColors.credit,
    payment_date: line.date,
  }));
  return { data, ...totalsOf(call, condition), ledger_accounts: ledgerChoices(call), message };
});

answer('admin', PAYMENT_RECEIPT_UNIT_URL, { permission: adminMay.seeDuesAndReceipts }, call => {
  const condition = selectOfUnit(unitOf(call, call.body.unit_id).id, readPeriod(call.body));
  return { data: recordsOf(call.db, condition), ...totalsOf(call, condition), message: 'No receipts in this period.' };
});

answer('admin', RECEIPT_VIEW_SUMMERY_URL, { permission: [adminMay.seeDuesAndReceipts, ...seesSummary] }, call => {
  const { db, body } = call;
  const receipt = acceptedPaymentOf(call, body.id);
  const avaliable_amount = money(balances(call, receipt.unit_id!).balance);
  return { credit_transaction: { ...receiptRecord(db, receipt), avaliable_amount }, data: billsPaidBy(db, receipt.id) };
});
