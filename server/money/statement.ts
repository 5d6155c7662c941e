import { voucherKind } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, sql, when } from '../core/database/sql.ts';
import { natureOf } from './chart.ts';
import { within } from './reports.ts';
import { Accounts, Bills, type Account, type Bill, type Voucher } from './tables.ts';
import { isManual, turned } from './vouchers.ts';

/** 0 stands for all books, years or months. */
type StatementFilter = { book_id: number; year: number; month: number };

/** `amount` is on the account's own side, so it is negative where a voucher takes something back. */
export type StatementLine = { account: Account; isExpense: boolean; date: string; amount: number } & (
  { voucher: Voucher; bill?: undefined } | { voucher?: undefined; bill: Bill }
);

const manualKinds = Object.values(voucherKind).filter(isManual);

/**
 * The movement on income and expense accounts, newest first: a line for each voucher, and one for all that was paid on
 * a bill. A voucher or bill that moves several such accounts has a line for each.
 */
export function statementLines(db: ReadOnlyDatabase, society_id: number, { book_id, year, month }: StatementFilter) {
  const accounts = new Map(
    db
      .findAll(Accounts, { society_id })
      .filter(account => ['income', 'expense'].includes(natureOf(account)) && (!book_id || account.book_id === book_id))
      .map(account => [account.id, account]),
  );
  const inPeriod = sql`${within(year ? { from: `${year}-01-01`, to: `${year}-12-31` } : {})}
    ${when(month, sql`and cast(substr(date, 6, 2) as integer) = ${month}`)}`;
  function side(id: number | null, credited: number) {
    const account = accounts.get(id!);
    if (!account) return [];
    const isExpense = natureOf(account) === 'expense';
    return [{ account, isExpense, amount: isExpense ? -credited : credited }];
  }

  const vouchers = db.all<Voucher>`
    select * from vouchers where society_id = ${society_id} and kind in ${anyOf(manualKinds)} ${inPeriod} order by id desc`;
  const collected = db.all<{ bill_id: number; from_id: number; date: string; amount: number }>`
    select bill_id, from_id, max(date) as date, sum(amount) as amount from day_totals
    where society_id = ${society_id} and kind = ${voucherKind.billCollection} ${inPeriod}
    group by bill_id, from_id order by bill_id desc`;
  const lines: StatementLine[] = [
    ...vouchers.flatMap(voucher => {
      const { from_id, to_id, amount, date } = voucher;
      const named = turned(db, voucher);
      return [...side(from_id, amount), ...side(to_id, -amount)].map(line => ({ ...line, date, voucher: named }));
    }),
    ...collected.flatMap(({ bill_id, from_id, amount, date }) =>
      side(from_id, amount).map(line => ({ ...line, date, bill: db.get(Bills, bill_id) })),
    ),
  ];
  return lines.toSorted((one, other) => other.date.localeCompare(one.date));
}
