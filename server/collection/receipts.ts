import {
  PAYMENT_RECEIPT,
  PAYMENT_RECEIPT_UNIT_URL,
  RECEIPT_VIEW_SUMMERY_URL,
  type ReceiptFilter,
} from '../../protocol/collection/receipts.ts';
import { palette } from '../../protocol/palette.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { unitStatus } from '../../protocol/units.ts';
import { boxColors } from '../accounting/book-records.ts';
import { constant, sql, when, type Fragment } from '../core/database/sql.ts';
import { rawJson } from '../core/json.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { id, integer } from '../core/requests/read.ts';
import { checkRight, own } from '../core/requests/rights.ts';
import { joinHolder } from '../core/society/occupancy.ts';
import { money, totalOf } from '../money/amounts.ts';
import { isCashOrBank } from '../money/chart.ts';
import { billsPaidBy, moneyColors, paymentModes, receiptNumber, receiptRecord } from '../money/receipt-records.ts';
import { balances } from '../money/standing.ts';
import { Accounts, type Voucher } from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { wingLimitOf } from './bill-access.ts';
import {
  acceptedPaymentOf,
  billOfRow,
  bookIdOf,
  readPeriod,
  receiptLines,
  receivingAccounts,
  seesReceipt,
  seesSummary,
  selectOfUnit,
  selectReceipts,
  sharesOfBill,
  showNumber,
  sumsByAccount,
} from './receipt-queries.ts';

const pageSize = 30;
const message = 'No receipts match this filter.';

function totalsOf({ db, society }: MemberCall, sums: ReturnType<typeof sumsByAccount>) {
  const accounts = receivingAccounts(db, society.id);
  return {
    total: sums.reduce((total, { count }) => total + count, 0),
    receipt_st: sums.map(({ account_id, amount }) => {
      const account = accounts.find(({ id }) => id === account_id);
      return {
        name: account?.name ?? 'Refunded',
        total_amount: money(amount),
        bg_color: account ? boxColors[account.category_id] : palette.red,
      };
    }),
  };
}

const recordsOf = (call: MemberCall, condition: Fragment, limit = sql``) =>
  call.db.all<Voucher>`select * from vouchers where ${condition} order by date desc, id desc ${limit}`.map(voucher =>
    receiptRecord(call, voucher),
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
  return rawJson<{ id: number; name: string }[]>(
    call.db.value<Uint8Array>`
    select cast(json_group_array(json_object('id', id, 'name', name)) as blob) from (
      select units.id,
        wings.name || ' ' || number || coalesce(' - ' || trim(holder.first_name || ' ' || holder.last_name), '') as name
      from wings join units on wing_id = wings.id ${joinHolder}
      where wings.society_id = ${call.society.id} and units.status != ${constant(unitStatus.noUnit)}
        ${when(wing_id, sql`and wings.id = ${wing_id}`)}
      order by wings.id, floor, position)`!,
  );
}

answer('admin', PAYMENT_RECEIPT, { permission: seesSummary }, call => {
  const { db, body } = call;
  const condition = selectReceipts(call, body);
  const page = integer(body.page_index, 'The page', 0, 1e6);
  const data = recordsOf(call, condition, sql`limit ${pageSize} offset ${page * pageSize}`);
  if (page) return { data, total: data.length };
  const choices = { ledger_accounts: ledgerChoices(call), payment_mode: paymentModes, units: unitChoices(call) };
  return { data, ...totalsOf(call, sumsByAccount(db, condition)), ...choices, message };
});

/** What each receipt has paid on the bill of a row of the transactions, so that the list adds up to that row. */
function paidOnBill(call: MemberCall<ReceiptFilter>) {
  const { db, body } = call;
  checkRight(call, residentMay.seeTransactions);
  // The chosen account has either taken the money, or a line was charged for it.
  const account_id = id(body.ledger_account_id);
  const tookMoney = account_id > 0 && isCashOrBank(own(call, Accounts, account_id));
  const shares = sharesOfBill(call, billOfRow(call, body.transaction_id), body, tookMoney ? 0 : account_id);
  const lines = db.all<
    Pick<Voucher, 'id' | 'kind' | 'number' | 'date' | 'amount'> & {
      to_id: number;
      show_number: string;
      account: string;
    }
  >`
    select id, kind, number, day as date, share as amount, to_id, ${showNumber} as show_number,
      (select name from accounts where id = to_id) as account
    from (${shares}) cross join vouchers on id = receipt_id ${when(tookMoney, sql`where to_id = ${account_id}`)}
    order by day desc, id desc`;
  const sums = [...Map.groupBy(lines, line => line.to_id)]
    .map(([account_id, group]) => ({ account_id, amount: totalOf(group), count: group.length }))
    .toSorted((one, other) => one.account_id - other.account_id);
  return { lines, sums };
}

function wholeReceipts(call: MemberCall<ReceiptFilter>) {
  const condition = selectReceipts(call, call.body);
  return { lines: receiptLines(call.db, condition), sums: sumsByAccount(call.db, condition) };
}

answer('user', PAYMENT_RECEIPT, { permission: [residentMay.seeReceiptSummary, residentMay.seeTransactions] }, call => {
  const { lines, sums } = call.body.transaction_id ? paidOnBill(call) : wholeReceipts(call);
  const data = lines.map(line => ({
    id: line.id,
    receipt_number: receiptNumber(line),
    voucher_text: 'Received from',
    show_number: line.show_number,
    payment_mode: line.account,
    amount: money(line.amount),
    color: moneyColors.credit,
    payment_date: line.date,
  }));
  return { data, ...totalsOf(call, sums), ledger_accounts: ledgerChoices(call), message };
});

answer('admin', PAYMENT_RECEIPT_UNIT_URL, { permission: adminMay.seeDuesAndReceipts }, call => {
  const condition = selectOfUnit(unitOf(call, call.body.unit_id).id, readPeriod(call.body));
  return {
    data: recordsOf(call, condition),
    ...totalsOf(call, sumsByAccount(call.db, condition)),
    message: 'No receipts in this period.',
  };
});

answer('admin', RECEIPT_VIEW_SUMMERY_URL, { permission: seesReceipt }, call => {
  const { db, body } = call;
  const receipt = acceptedPaymentOf(call, body.id);
  const avaliable_amount = money(balances(call, receipt.unit_id!).balance);
  return {
    credit_transaction: { ...receiptRecord(call, receipt), avaliable_amount },
    data: billsPaidBy(db, receipt.id),
  };
});
