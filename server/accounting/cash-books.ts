import { TRANSACTION_ASSETS_REPORTS_URL, type ReceiptEntry } from '../../protocol/accounting/reports.ts';
import { ledgerGroup, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { answer } from '../core/answer.ts';
import { choice } from '../core/read.ts';
import { checkRight } from '../core/rights.ts';
import { money } from '../money/amounts.ts';
import { modeName, moneyColors, receiptNumber } from '../money/receipt-records.ts';
import { Vouchers } from '../money/tables.ts';
import { cashBook, type CashBookRow } from '../money/transactions.ts';
import { balanceBoxes, groupChoices } from './book-records.ts';
import { readAccounts, readReport } from './report-pages.ts';
import { voucherEntry } from './voucher-records.ts';

const receiptEntry = (row: CashBookRow, accountName: string, showsCheque: boolean): ReceiptEntry => ({
  id: row.id,
  voucher_type_id: voucherKind.billCollection,
  receipt_number: receiptNumber(row),
  voucher_text: 'Received from',
  show_number: row.unit,
  amount: money(row.amount),
  color: moneyColors.credit,
  payment_date: row.date,
  payment_mode: accountName,
  payment_method: row.mode,
  payment_method_name: modeName(row),
  bank_name: showsCheque ? row.bank_name : '',
  cheque_number: showsCheque ? row.cheque_number : '',
});

const permissions = { admin: adminMay.seeReports, user: [residentMay.seeCashBook, residentMay.seeBankBook] };

for (const role of ['admin', 'user'] as const)
  answer(role, TRANSACTION_ASSETS_REPORTS_URL, { permission: permissions[role] }, call => {
    const { db, member, body } = call;
    const group = choice(body.category_id, [ledgerGroup.cash, ledgerGroup.bank], 'Ledger Group');
    if (role === 'user')
      checkRight(call, group === ledgerGroup.cash ? residentMay.seeCashBook : residentMay.seeBankBook);
    const { book, period } = readReport(call);
    const { offered, ids } = readAccounts(call, book, group);
    const names = new Map(offered.map(({ id, name }) => [id, name]));
    const { rows, totalIn, totalOut } = cashBook(db, book, period, ids);
    const isInCharge = ({ wing_id }: CashBookRow) =>
      role === 'admin' && [0, wing_id].includes(member.permission_wing_id);
    return {
      total: rows.length,
      data: rows.map(row =>
        row.kind === voucherKind.receipt
          ? receiptEntry(row, names.get(row.to_id)!, isInCharge(row))
          : voucherEntry(db, db.get(Vouchers, row.id), row.direction),
      ),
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
