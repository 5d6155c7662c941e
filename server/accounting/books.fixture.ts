import {
  BALANCE_SHEET_DELETE_URL,
  BALANCE_SHEET_LIST_URL,
  BALANCE_SHEET_SAVE_URL,
} from '../../protocol/accounting/books.ts';
import {
  LEDGER_ACCOUNT_DD_URL,
  LEDGER_ACCOUNT_DELETE_URL,
  LEDGER_ACCOUNT_LIST_URL,
  LEDGER_ACCOUNT_SAVE_URL,
  LEDGER_OPENING_BALANCE_LIST_URL,
  SAVE_LEDGER_OPENING_BALANCE_LIST_URL,
} from '../../protocol/accounting/ledgers.ts';
import {
  TRANSACTION_DETAILS_URL,
  TRANSACTION_EXCEL_DOWNLOAD_URL,
  TRANSACTION_LIST_URL,
  TRANSACTION_PDF_DOWNLOAD_URL,
  TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL,
} from '../../protocol/accounting/transactions.ts';
import {
  VOUCHER_DELETE_URL,
  VOUCHER_PAYMENT_DOWNLOAD_URL,
  VOUCHER_SAVE_URL,
} from '../../protocol/accounting/vouchers.ts';
import { createBook } from '../money/books.ts';
import { book } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { VoucherAttachments } from './voucher-records.ts';

fixture('society', ({ db, society, tag, get }) =>
  db.insert(VoucherAttachments, { society_id: society.id, voucher_id: get(book).voucher, file: `${tag}.pdf` }),
);
const emptyBook = fixture('society', work =>
  createBook(work, work.society.id, {
    name: `${work.tag} empty`,
    notes: '',
    created_by: '',
    hasDefaultAccounts: false,
  }),
);

const inBook = ({ get }: HomeScope) => ({ balancesheet_id: get(book).id });
const theVoucher = ({ get }: HomeScope) => ({ id: get(book).voucher });
const filter = (home: HomeScope) => ({ ...inBook(home), start_date: home.today, end_date: home.today });
const account = (home: HomeScope) => ({ ...inBook(home), name: 'Festivals', category_id: 33 });
function expense(home: HomeScope) {
  const { cash, expenses } = home.get(book);
  return {
    ...inBook(home),
    voucher_type_id: 1,
    from_id: cash,
    to_id: expenses,
    amount: '5',
    transaction_date: home.today,
  };
}

/** The books are the whole society's: their figures count every unit's money. */
const showing = (...shows: string[]) => ({ otherWing: { shows }, neighbour: { shows } });

access('admin', BALANCE_SHEET_LIST_URL, 139, showing('balance'));
access('user', BALANCE_SHEET_LIST_URL, [9, 209, 210, 211, 212, 213, 214], showing('balance'));
access('admin', BALANCE_SHEET_SAVE_URL, 115, { sample: () => ({ name: 'Festival Fund' }) });
access('admin', BALANCE_SHEET_SAVE_URL, 141, { sample: ({ get }) => ({ id: get(book).id, name: 'Renamed' }) });
access('admin', BALANCE_SHEET_DELETE_URL, 117, {
  sample: ({ get }) => ({ id: get(emptyBook).id, password: 'secret' }),
});

access('admin', LEDGER_ACCOUNT_LIST_URL, 137, { sample: inBook, ...showing('current_amount', 'color') });
access('admin', LEDGER_ACCOUNT_SAVE_URL, 29, { sample: account });
access('admin', LEDGER_ACCOUNT_SAVE_URL, 116, { sample: home => ({ ...account(home), id: home.get(book).spare }) });
access('admin', LEDGER_ACCOUNT_DELETE_URL, 118, { sample: ({ get }) => ({ id: get(book).spare }) });
access('admin', LEDGER_OPENING_BALANCE_LIST_URL, 122, { sample: inBook });
access('admin', SAVE_LEDGER_OPENING_BALANCE_LIST_URL, 122, {
  sample: home => ({ ...inBook(home), open_arr: { [`md_${home.get(book).cash}`]: '5' } }),
});

access('admin', LEDGER_ACCOUNT_DD_URL, [119, 120], { sample: home => ({ ...inBook(home), voucher_type_id: 1 }) });
access('admin', VOUCHER_SAVE_URL, 119, { sample: expense });
access('admin', VOUCHER_SAVE_URL, 120, { sample: home => ({ ...expense(home), ...theVoucher(home) }) });
access('admin', VOUCHER_DELETE_URL, 121, { sample: theVoucher });
access('admin', TRANSACTION_DETAILS_URL, [123, 90, 124], { sample: theVoucher, ...showing('data') });
access('user', TRANSACTION_DETAILS_URL, [9, 212, 213], { sample: theVoucher, ...showing('data') });
access('admin', VOUCHER_PAYMENT_DOWNLOAD_URL, 120, { sample: theVoucher, ...showing('document') });

const figures = showing('total', 'data', 'balance_arr', 'total_income', 'total_expenses');
access('admin', TRANSACTION_LIST_URL, 123, { sample: filter, ...figures });
access('admin', TRANSACTION_LIST_URL, [123, 90], {
  sample: home => ({ ...filter(home), ledger_account_id: home.get(book).cash }),
  ...figures,
});
access('user', TRANSACTION_LIST_URL, 9, { sample: filter, ...figures });
for (const download of [
  TRANSACTION_EXCEL_DOWNLOAD_URL,
  TRANSACTION_PDF_DOWNLOAD_URL,
  TRANSACTION_VOUCHER_ALL_PDF_DOWNLOAD_URL,
])
  access('admin', download, 140, { sample: filter, ...showing('document') });
