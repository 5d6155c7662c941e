import * as balances from '../../protocol/accounting/balances.ts';
import { LEDGER_ACCOUNT_DD_URL } from '../../protocol/accounting/ledgers.ts';
import * as reports from '../../protocol/accounting/reports.ts';
import * as statements from '../../protocol/accounting/statements.ts';
import { VOUCHER_SAVE_URL } from '../../protocol/accounting/vouchers.ts';
import { DOWNLOAD_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import { book } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { BalanceEntries } from './balance-entries.ts';

const entry = fixture('society', ({ db, society, tag, now }) =>
  db.insert(BalanceEntries, { society_id: society.id, type: 1, amount: 40_00, notes: `${tag} entry`, created_at: now }),
);

/** The books hold every unit's payments, so their figures are the same for all who may read them. */
const showing = (...shows: string[]) => ({ otherWing: { shows }, neighbour: { shows } });

const report = ({ get, today }: HomeScope) => ({ balancesheet_id: get(book).id, start_date: today, end_date: today });

const sides = { sample: report, ...showing('current_amount', 'amount', 'balanceArr') };
access('admin', reports.REPORTS_BALANCESHEET_URL, 124, sides);
access('user', reports.REPORTS_BALANCESHEET_URL, 209, sides);
access('admin', reports.REPORTS_PL_URL, 124, sides);
access('user', reports.REPORTS_PL_URL, 210, sides);

const bookOf = (category_id: number) => ({
  sample: (home: HomeScope) => ({ ...report(home), category_id }),
  ...showing('total', 'data', 'balance_arr', 'total_income', 'total_expenses'),
});
access('admin', reports.TRANSACTION_ASSETS_REPORTS_URL, 124, bookOf(47));
access('user', reports.TRANSACTION_ASSETS_REPORTS_URL, 212, bookOf(43));
access('user', reports.TRANSACTION_ASSETS_REPORTS_URL, 213, bookOf(47));

for (const download of [
  reports.DOWNLOAD_BALANCESHEET_URL,
  reports.DOWNLOAD_PL_URL,
  reports.TRANSACTION_CASH_PDF_DOWNLOAD_URL,
  reports.TRANSACTION_CASH_EXCEL_DOWNLOAD_URL,
  reports.TRANSACTION_BANK_PDF_DOWNLOAD_URL,
  reports.TRANSACTION_BANK_EXCEL_DOWNLOAD_URL,
])
  access('admin', download, 140, { sample: report, ...showing('document') });

const allMonths = ({ get }: HomeScope) => ({ balancesheet_id: get(book).id, month: '0', year: '0' });
const lines = { sample: allMonths, ...showing('total', 'data', 'total_income') };
for (const list of [statements.BALANCE_SHEET_STATEMENT_LIST_URL, statements.EXPENSE_LIST_URL]) {
  access('admin', list, 123, lines);
  access('user', list, 9, lines);
}
access('admin', DOWNLOAD_OVERVIEW_URL, 123, { sample: allMonths, ...showing('document') });
const voucher = { sample: ({ get }: HomeScope) => ({ id: get(book).voucher }) };
access('admin', statements.EXPENSE_DOWNLOAD_URL, 123, voucher);
access('admin', statements.EXPENSE_DELETE_URL, 121, voucher);
const noBook = { voucher_type_id: '', balancesheet_id: '' };
access('admin', LEDGER_ACCOUNT_DD_URL, 44, { sample: () => noBook });
access('admin', VOUCHER_SAVE_URL, 44, {
  sample: ({ get, today }) => ({
    ...noBook,
    id: '',
    from_id: get(book).cash,
    to_id: get(book).expenses,
    amount: '9',
    transaction_date: today,
  }),
});

access('admin', balances.BALANCE_LIST_URL, 139);
access('user', balances.RESIDENT_BALANCE_LIST_URL, 211, showing('balance'));
access('admin', balances.BALANCE_SAVE_URL, 44, { sample: ({ get }) => ({ id: get(entry), type: 2, amount: '12.50' }) });
access('admin', balances.BALANCE_DELETE_URL, 44, { sample: ({ get }) => ({ id: get(entry) }) });
