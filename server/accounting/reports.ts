import {
  DOWNLOAD_BALANCESHEET_URL,
  DOWNLOAD_PL_URL,
  REPORTS_BALANCESHEET_URL,
  REPORTS_PL_URL,
  type ReportGroup,
} from '../../protocol/accounting/reports.ts';
import { addDays, format_date } from '../../protocol/dates.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { pdf, type Cell, type Table } from '../core/documents/documents.ts';
import { answer, answerDownload } from '../core/requests/answer.ts';
import { money, totalOf } from '../money/amounts.ts';
import { ledgerGroups } from '../money/chart.ts';
import { rupeesCell } from '../money/documents.ts';
import { balanceSheet, incomeAndExpenditure, type AccountAmount } from '../money/reports.ts';
import type { Book } from '../money/tables.ts';
import { balanceBoxes } from './book-records.ts';
import { readReport, reportPage } from './report-pages.ts';

type Line = { name: string; amount: number };
type Group = { id: number; name: string; lines: Line[] };

const grouped = (accounts: AccountAmount[]): Group[] =>
  ledgerGroups.map(({ id, name }) => ({ id, name, lines: accounts.filter(({ group_id }) => group_id === id) }));

const sideTotal = (groups: Group[]) => totalOf(groups.flatMap(({ lines }) => lines));

/** Every account is there, also one without a balance, so the sides of two dates match line by line. */
function balanceSheetSides(db: ReadOnlyDatabase, book: Book, date: string) {
  const { assets, liabilities, surplus, openingDifference, otherBooks } = balanceSheet(db, book, date);
  const computed = [
    { name: surplusName, amount: surplus },
    { name: 'Difference in Opening Balances', amount: openingDifference },
    { name: 'Other Books', amount: otherBooks },
  ];
  return {
    Liabilities: [...grouped(liabilities), { id: 0, name: 'Surplus and Adjustments', lines: computed }],
    Assets: grouped(assets),
    surplus,
  };
}

const surplusName = 'Accumulated Surplus / Deficit';

/** The side that falls short is closed by the difference. */
function incomeSides(db: ReadOnlyDatabase, book: Book, period: { from: string; to: string }) {
  const { income, expenses, totalIncome, totalExpenses } = incomeAndExpenditure(db, book, period);
  const excess = (name: string, amount: number) => (amount > 0 ? [{ name, amount }] : []);
  return {
    Income: grouped(income),
    Expenditure: grouped(expenses),
    incomeTotals: [
      { name: 'Total Income', amount: totalIncome },
      ...excess('Deficit (Expenditure over Income)', totalExpenses - totalIncome),
    ],
    expenseTotals: [
      { name: 'Total Expenditure', amount: totalExpenses },
      ...excess('Surplus (Income over Expenditure)', totalIncome - totalExpenses),
    ],
  };
}

const groupRecords = (groups: Group[]): ReportGroup[] =>
  groups
    .map(({ id, name, lines }) => ({
      id,
      name,
      accounts: lines
        .filter(({ amount }) => amount)
        .map(line => ({ name: line.name, current_amount: money(line.amount) })),
    }))
    .filter(({ accounts }) => accounts.length);

const totalRecord = ({ name, amount }: Line) => ({ name, amount: money(amount) });

const readers = [
  { role: 'admin', sheet: adminMay.seeReports, income: adminMay.seeReports },
  { role: 'user', sheet: residentMay.seeBalanceSheet, income: residentMay.seeIncomeAndExpenditure },
] as const;

for (const { role, sheet, income } of readers) {
  answer(role, REPORTS_BALANCESHEET_URL, { permission: sheet }, call => {
    const { book, period } = readReport(call);
    const { Liabilities, Assets } = balanceSheetSides(call.db, book, period.to);
    return {
      liablities: groupRecords(Liabilities),
      extra_lib: [totalRecord({ name: 'Total Liabilities', amount: sideTotal(Liabilities) })],
      assets: groupRecords(Assets),
      extra_assets: [totalRecord({ name: 'Total Assets', amount: sideTotal(Assets) })],
    };
  });

  answer(role, REPORTS_PL_URL, { permission: income }, call => {
    const { book, period } = readReport(call);
    const { Income, Expenditure, incomeTotals, expenseTotals } = incomeSides(call.db, book, period);
    return {
      liablities: groupRecords(Income),
      extra_lib: incomeTotals.map(totalRecord),
      assets: groupRecords(Expenditure),
      extra_assets: expenseTotals.map(totalRecord),
      balanceArr: balanceBoxes(call.db, book, period),
    };
  });
}

/** One side with a column of amounts for each of `versions`. Lines without any amount are left out. */
const sideRows = (...versions: Group[][]): Cell[][] =>
  versions[0].flatMap((group, at) => {
    const rows = group.lines.flatMap(({ name }, line) => {
      const amounts = versions.map(groups => groups[at].lines[line].amount);
      return amounts.some(Boolean) ? [[name, ...amounts.map(rupeesCell)]] : [];
    });
    return rows.length ? [[group.name], ...rows] : [];
  });

const rights = { permission: adminMay.downloadReports };

answerDownload('admin', DOWNLOAD_BALANCESHEET_URL, rights, call => {
  const { book, period } = readReport(call);
  const dates = [addDays(period.from, -1), period.to];
  const [before, after] = dates.map(date => balanceSheetSides(call.db, book, date));
  const [start, end] = dates.map(date => `As on ${format_date(date)}`);
  const total = (groups: Group[]) => rupeesCell(sideTotal(groups));
  const sides = (['Liabilities', 'Assets'] as const).map((side): Table => ({
    columns: [side, start, end],
    rows: sideRows(before[side], after[side]),
    totals: [{ [side]: `Total ${side}`, [start]: total(before[side]), [end]: total(after[side]) }],
  }));
  const surplus: Table = {
    columns: [surplusName, 'Amount'],
    rows: [
      ['Brought forward', rupeesCell(before.surplus)],
      ['Income less expenditure of the period', rupeesCell(after.surplus - before.surplus)],
    ],
    totals: [{ [surplusName]: 'Carried forward', Amount: rupeesCell(after.surplus) }],
  };
  const title = `Balance Sheet as on ${format_date(period.to)}`;
  return { name: 'BalanceSheet.pdf', bytes: pdf(reportPage(call, title, { book, period }, [...sides, surplus])) };
});

answerDownload('admin', DOWNLOAD_PL_URL, rights, call => {
  const { book, period } = readReport(call);
  const { Income, Expenditure, incomeTotals, expenseTotals } = incomeSides(call.db, book, period);
  const held = balanceBoxes(call.db, book, period);
  const sideOf = (side: string, groups: Group[], totals: Line[]): Table => ({
    columns: [side, 'Amount'],
    rows: sideRows(groups),
    totals: totals.map(({ name, amount }) => ({ [side]: name, Amount: rupeesCell(amount) })),
  });
  const body: Table[] = [
    sideOf('Income', Income, incomeTotals),
    sideOf('Expenditure', Expenditure, expenseTotals),
    {
      columns: ['Cash and Bank', 'Opening Balance', 'Closing Balance'],
      rows: held.map(box => [box.name, { rupees: box.opening_balance }, { rupees: box.closing_balance }]),
    },
  ];
  return {
    name: 'INCOME_EXPENDITURE.pdf',
    bytes: pdf(reportPage(call, 'Income and Expenditure Account', { book, period }, body)),
  };
});
