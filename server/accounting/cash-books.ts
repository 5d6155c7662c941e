import { TRANSACTION_ASSETS_REPORTS_URL, type ReceiptEntry } from '../../protocol/accounting/reports.ts';
import type { TransactionEntry } from '../../protocol/accounting/transactions.ts';
import { ledgerGroup, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { constant, sql, type Fragment } from '../core/database/sql.ts';
import { rawJson } from '../core/json.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { money } from '../money/amounts.ts';
import { modeNameInSql, moneyColors, receiptPrefix } from '../money/receipt-records.ts';
import { cashBook } from '../money/transactions.ts';
import { balanceBoxes, groupChoices } from './book-records.ts';
import { readAccounts, readReport } from './report-pages.ts';
import { voucherEntry } from './voucher-records.ts';

/**
 * Each day's receipts as `ReceiptEntry` records joined by commas, newest first. The database serializes them, since a
 * month has thousands. Only the committee members in charge of a unit see its cheques.
 */
function receiptsByDay({ db, member }: MemberCall, receipts: Fragment) {
  const isInCharge = member.role === 'admin' ? sql`${member.permission_wing_id} in (0, wings.id)` : sql`false`;
  const entries = sql`
    select date, json_object(
      'id', vouchers.id,
      'voucher_type_id', ${constant(voucherKind.billCollection)},
      'receipt_number', ${receiptPrefix} || vouchers.number,
      'voucher_text', 'Received from',
      'show_number', wings.name || ' ' || units.number,
      'amount', format('%d.%02d', amount / 100, amount % 100),
      'color', ${moneyColors.credit},
      'payment_date', date,
      'payment_mode', accounts.name,
      'payment_method', mode,
      'payment_method_name', ${modeNameInSql},
      'bank_name', iif(${isInCharge}, bank_name, ''),
      'cheque_number', iif(${isInCharge}, cheque_number, '')
    ) as entry
    from vouchers join accounts on accounts.id = to_id
      join units on units.id = unit_id join wings on wings.id = units.wing_id
    where ${receipts} order by date desc, vouchers.id desc`;
  return db.all<{ date: string; json: Uint8Array; count: number }>`
    select date, cast(group_concat(entry) as blob) as json, count(*) as count
    from (${entries}) group by date order by date desc`;
}

const permissions = { admin: adminMay.seeReports, user: [residentMay.seeCashBook, residentMay.seeBankBook] };

for (const role of ['admin', 'user'] as const)
  answer(role, TRANSACTION_ASSETS_REPORTS_URL, { permission: permissions[role] }, call => {
    const { db, body } = call;
    const group = choice(body.category_id, [ledgerGroup.cash, ledgerGroup.bank], 'Ledger Group');
    if (role === 'user')
      checkRight(call, group === ledgerGroup.cash ? residentMay.seeCashBook : residentMay.seeBankBook);
    const { book, period } = readReport(call);
    const { offered, ids } = readAccounts(call, book, group);
    const { rows, receipts, totalIn, totalOut } = cashBook(db, book, period, ids);
    const vouchers = rows.map(({ date, voucher, direction }) => ({
      date,
      json: JSON.stringify(voucherEntry(db, voucher!, direction)),
      count: 1,
    }));
    const parts = [...vouchers, ...receiptsByDay(call, receipts)].toSorted((one, other) =>
      other.date.localeCompare(one.date),
    );
    const list = parts.flatMap(({ json }, at) => (at ? [',', json] : [json]));
    return {
      total: parts.reduce((total, { count }) => total + count, 0),
      data: rawJson<(TransactionEntry | ReceiptEntry)[]>(['[', ...list, ']']),
      message: 'Nothing was received or paid in this period.',
      ledger_accounts: offered.map(({ id, name }) => ({ id, name, category_id: group })),
      category: groupChoices,
      balance_arr: balanceBoxes(db, book, period, ({ id }) => ids.includes(id)),
      total_income: totalIn / 100,
      total_expenses: money(totalOut),
      credit_bg_color: moneyColors.credit,
      debit_bg_color: moneyColors.debit,
    };
  });
