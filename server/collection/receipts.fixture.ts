import {
  BILL_PAYMENT_RECEIPT,
  PAYMENT_RECEIPT,
  PAYMENT_RECEIPT_UNIT_URL,
  RECEIPT_DOWNLOAD_EXCEL_URL,
  RECEIPT_DOWNLOAD_PDF_URL,
  RECEIPT_DOWNLOAD_PRINT_PDF_URL,
  RECEIPT_UNIT_PDF_URL,
  RECEIPT_VIEW_SUMMERY_URL,
  WALLET_BILL_RECEIPT_URL,
} from '../../protocol/collection/receipts.ts';
import {
  MEMBER_WALLET_STATEMENT_DOWNLOAD_URL,
  MEMBER_WALLET_STATEMENT_LIST_URL,
  WALLET_ADD_MONEY,
  WALLET_DELETE_MONEY,
  WALLET_EDIT_VIEW_URL,
  WALLET_MEMBER_ADVANCED_URL,
  WALLET_REFUND_MONEY_SAVE,
  WALLET_UPDATE_MONEY,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import { billed, book } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import type { HomeScope } from '../scenarios/fixtures.ts';

const ofUnit = { sample: ({ unit }: HomeScope) => ({ unit_id: unit.id }) };
const ofReceipt = { sample: ({ get }: HomeScope) => ({ id: get(billed).receipt }) };
/** The wallet and its entries are the unit's, and so shown to everybody on it. */
const ofHousehold = {
  household: { shows: ['transactions', 'total', 'total_credit', 'total_debit', 'total_due', 'message', 'document'] },
};
const ofInvoice = { sample: ({ get, unit }: HomeScope) => ({ id: get(billed).invoice, unit_id: unit.id }) };
const ofBook = ({ get }: HomeScope) => ({ balancesheet_id: get(book).id, ledger_account_id: get(book).bank });
const payment = ({ get, unit, today }: HomeScope) => ({
  id: get(billed).receipt,
  unit_id: unit.id,
  total_amount_paid: '10',
  payment_date: today,
  payment_method: get(book).bank,
});

access('admin', WALLET_URL, 149, ofUnit);
access('user', WALLET_URL, 'none', { ...ofUnit, ...ofHousehold });
access('admin', WALLET_BILL_RECEIPT_URL, [144, 46], ofInvoice);
access('user', WALLET_BILL_RECEIPT_URL, 'none', { ...ofInvoice, ...ofHousehold });
access('admin', WALLET_ADD_MONEY, 66, { sample: payment });
access('admin', WALLET_REFUND_MONEY_SAVE, 208, { sample: payment });
access('admin', WALLET_EDIT_VIEW_URL, 169, ofReceipt);
access('admin', WALLET_UPDATE_MONEY, 169, { sample: payment });
access('admin', WALLET_DELETE_MONEY, 169, { ...ofReceipt, alsoNeeds: [79] });

access('admin', MEMBER_WALLET_STATEMENT_LIST_URL, 190, ofUnit);
access('user', MEMBER_WALLET_STATEMENT_LIST_URL, 'none', { ...ofUnit, ...ofHousehold });
access('admin', MEMBER_WALLET_STATEMENT_DOWNLOAD_URL, 190, ofUnit);
access('user', MEMBER_WALLET_STATEMENT_DOWNLOAD_URL, 'none', { ...ofUnit, ...ofHousehold });

const bookRows = [123, 90];
const summary = [63, 124, ...bookRows];
/** The books show residents which unit paid how much, but no contact, cheque or note. */
const listed = ['id', 'show_number', 'payment_date', 'total'];

access('admin', PAYMENT_RECEIPT, summary, { sample: ofBook });
access('admin', PAYMENT_RECEIPT, summary, { sample: ({ unit }) => ({ unitArr: [unit.id] }) });
access('user', PAYMENT_RECEIPT, [214, 9], {
  sample: ofBook,
  neighbour: { shows: [...listed, 'receipt_number', 'voucher_text', 'payment_mode', 'amount', 'color', 'receipt_st'] },
});
// The transactions name every bill, so it is no secret that a neighbour's exists and has a list.
access('user', PAYMENT_RECEIPT, [214, 9], {
  sample: home => ({ ...ofBook(home), transaction_id: -home.get(billed).bill }),
  alsoNeeds: [9],
  neighbour: { shows: ['ledger_accounts', 'message'] },
});
access('admin', PAYMENT_RECEIPT_UNIT_URL, 46, ofUnit);
access('admin', RECEIPT_VIEW_SUMMERY_URL, [46, ...summary], ofReceipt);
access('admin', BILL_PAYMENT_RECEIPT, bookRows, {
  sample: home => ({ ...ofBook(home), transaction_id: -home.get(billed).bill }),
});
access('admin', WALLET_MEMBER_ADVANCED_URL, bookRows, { sample: ofBook });
access('user', WALLET_MEMBER_ADVANCED_URL, 9, {
  sample: home => ({ ...ofBook(home), payment_year: home.today.slice(0, 4), payment_month: home.today.slice(5, 7) }),
  neighbour: {
    shows: [...listed, 'name', 'receiver_name', 'payment_method_name', 'type', 'total_amount', 'total_paid_amount'],
    blanks: ['bill_name', 'payment_notes'],
  },
});

const chosenUnit = ({ unit }: HomeScope) => ({ unit_arr: [unit.id] });
const allUnits = () => ({ ledger_account_id: 0, unit_arr: [] });
const printedInvoice = ({ get }: HomeScope) => ({ bill_id: get(billed).invoice });

access('admin', RECEIPT_DOWNLOAD_EXCEL_URL, 140, { sample: allUnits });
access('admin', RECEIPT_DOWNLOAD_PDF_URL, 140, { sample: chosenUnit });
access('admin', RECEIPT_UNIT_PDF_URL, [46, ...summary], {
  sample: ({ get }) => ({ user_transaction_id: get(billed).receipt }),
});
access('admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, [144, 46], { sample: printedInvoice });
access('admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, 46, { sample: chosenUnit });
access('admin', RECEIPT_DOWNLOAD_PRINT_PDF_URL, 140, { sample: allUnits });
access('user', RECEIPT_DOWNLOAD_PRINT_PDF_URL, 'none', { sample: printedInvoice, ...ofHousehold });
