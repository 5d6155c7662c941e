import { ledgerGroup, paymentMode, penaltyType, priceType, voucherKind } from '../../protocol/money/kinds.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { issueBill } from './bills.ts';
import { createBook, saveAccount } from './books.ts';
import { startCheckout } from './checkouts.ts';
import { BillSettings } from './documents.ts';
import { makePaid, receive, refund } from './payments.ts';
import { InvoiceLines, Invoices } from './tables.ts';
import { saveVoucher } from './vouchers.ts';

/** A small book with one expense. Nothing refers to `spare`, so it can be deleted. */
export const book = fixture('society', work => {
  const { db, society, tag, today } = work;
  db.insert(BillSettings, { society_id: society.id, instruction: `${tag} instruction` });
  const made = createBook(work, society.id, {
    name: `${tag} book`,
    notes: '',
    created_by: tag,
    hasDefaultAccounts: false,
  });
  const [cash, bank, income, expenses, spare] = (
    ['cash', 'bank', 'memberIncome', 'repairs', 'otherIncome'] as const
  ).map(group =>
    saveAccount(work, made, {
      name: `${tag} ${group}`,
      group_id: ledgerGroup[group],
      notes: '',
      opening: 0,
      opening_date: today,
    }),
  );
  const expense = {
    kind: voucherKind.expense,
    from_id: cash,
    to_id: expenses,
    amount: 70_00,
    date: today,
    notes: `${tag} repair`,
  };
  return {
    id: made.id,
    cash,
    bank,
    income,
    expenses,
    spare,
    voucher: saveVoucher(work, made, { ...expense, created_by: tag }),
  };
});

/**
 * Two bills for `unit` and `rentedUnit`. `unit` has paid part of `invoice`, has money in its wallet, a refund and an open
 * checkout, and `meteredLine` needs its reading. `rentedUnit` has a payment that waits.
 */
export const billed = fixture('home', work => {
  const { db, society, wing, unit, rentedUnit, resident, tag, today, get } = work;
  const { id: book_id, income, bank } = get(book);
  const issue = (name: string, type: number) => {
    const lines = [{ name, type, account_id: income, owner_price: 500_00, rented_price: 600_00, closed_price: 0 }];
    const penalty = { penalty_type: penaltyType.fixed, penalty_value: 10_00, penalty_account_id: income };
    const head = {
      society_id: society.id,
      book_id,
      name,
      is_regular: 1,
      selection: String(wing.id),
      created_by: tag,
      ...penalty,
    };
    const dates = { start_date: today, end_date: today, invoice_date: today, due_date: today };
    const bill_id = issueBill(work, { ...head, ...dates, lines }, [unit.id, rentedUnit.id]).bill.id;
    return [bill_id, db.find(Invoices, { bill_id, unit_id: unit.id })!.id];
  };
  const [bill, invoice] = issue(`${tag} upkeep`, priceType.fixed);
  const [meteredBill, meteredInvoice] = issue(`${tag} water`, priceType.metered);
  const payment = {
    date: today,
    accountId: bank,
    details: { mode: paymentMode.cheque, cheque_number: `${tag} cheque`, created_by: tag },
  };
  return {
    bill,
    invoice,
    meteredBill,
    meteredInvoice,
    meteredLine: db.find(InvoiceLines, { invoice_id: meteredInvoice })!.id,
    receipt: makePaid(work, unit, [invoice], { date: today, receipt: { ...payment, amount: 200_00 } }).receipt_id!,
    advance: receive(work, unit, { ...payment, amount: 90_00 }),
    refund: refund(work, unit, { ...payment, amount: 20_00 }),
    waiting: receive(work, rentedUnit, { ...payment, amount: 600_00, isWaiting: true }),
    checkout: startCheckout(work, unit, resident, { amount: 300_00, txn_id: `T${resident.id}` }),
  };
});
