import { REPORTS_BALANCESHEET_URL, TRANSACTION_ASSETS_REPORTS_URL } from '../../protocol/accounting/reports.ts';
import { financialYear, serverDate } from '../../protocol/dates.ts';
import { ledgerGroup } from '../../protocol/money/kinds.ts';
import { timeEveryday } from './requests.ts';
import { yearOfBills } from './year-of-bills.ts';

const today = serverDate(new Date());

export async function benchReports() {
  const { file, token, book, bills } = yearOfBills('reports');
  const balancesheet_id = book.id;
  const month = (turn: number, category_id: number) => {
    const { start_date, end_date } = bills[turn % bills.length];
    return { balancesheet_id, category_id, start_date, end_date };
  };
  await timeEveryday(file, token, {
    'a balance sheet': () => [REPORTS_BALANCESHEET_URL, { balancesheet_id, ...financialYear(today) }],
    "a month's cash book": turn => [TRANSACTION_ASSETS_REPORTS_URL, month(turn, ledgerGroup.cash)],
    "a month's bank book": turn => [TRANSACTION_ASSETS_REPORTS_URL, month(turn, ledgerGroup.bank)],
  });
}
