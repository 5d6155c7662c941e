/*
 * Times the requests by which a committee follows what was paid and what is owed, against a
 * society with a year of bills. `yearOfBills` supplies the database file, the token and the ids;
 * each entry turns the number of a turn into an endpoint and its fields, and `timeEveryday` sends
 * them.
 */
import { TRANSACTION_LIST_URL } from '../../protocol/accounting/transactions.ts';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_OVERDUES_LIST_URL,
  BILL_TYPE_PAID_LIST_URL,
  BILL_UNIT_LIST,
} from '../../protocol/collection/collection.ts';
import { BILL_DETAILS_URL } from '../../protocol/collection/invoices.ts';
import { PAYMENT_RECEIPT } from '../../protocol/collection/receipts.ts';
import { timeEveryday, type Everyday } from './requests.ts';
import { yearOfBills } from './year-of-bills.ts';

export async function benchCollection() {
  const { file, token, book, bills, wingIds, unitIds } = yearOfBills('collection');
  const generate_bill_id = bills.at(-1)!.id;
  const { start_date, end_date } = bills.at(-2)!;
  /** Those that never pay have the longest pages. */
  const owing = unitIds.filter(id => id % 20 === 0);
  // Wings are repeated when the turns outnumber them, but `owing` is not, so it needs at least as
  // many units as there are turns.
  const everyday: Everyday = {
    "a bill's grid": turn => [BILL_TYPE_PAID_LIST_URL, { generate_bill_id, wing_id: wingIds[turn % wingIds.length] }],
    'the collection grid': () => [BILL_COLLECTION_LIST_URL, {}],
    'the overdue grid': () => [BILL_OVERDUES_LIST_URL, {}],
    "a unit's bills": turn => [BILL_UNIT_LIST, { id: owing[turn] }],
    "a unit's invoice": turn => [BILL_DETAILS_URL, { generate_bill_id, unit_id: owing[turn], view: 'individual' }],
    "a month's receipts": turn => [PAYMENT_RECEIPT, { start_date, end_date, page_index: turn % 2 }],
    'the receipts of all dates': () => [PAYMENT_RECEIPT, { start_date: '', end_date: '' }],
    "a month's transactions": () => [TRANSACTION_LIST_URL, { start_date, end_date, balancesheet_id: book.id }],
  };
  await timeEveryday(file, token, everyday);
}
