import { randomBytes } from 'node:crypto';
import { ledgerGroup, paymentMode } from '../../protocol/money/kinds.ts';
import { dayOf } from '../core/clock.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { Refusal } from '../core/refusal.ts';
import { Units, type Membership, type UnitRow } from '../core/society/records.ts';
import { checkPositive, latest, type MoneyWork } from './amounts.ts';
import { cashAndBankAccountsOf } from './books.ts';
import { billingName } from './payers.ts';
import { receive } from './payments.ts';
import { bookToPay, openInvoicesOf } from './standing.ts';
import { Checkouts, type Checkout } from './tables.ts';

export const newTxnId = () => `T${randomBytes(8).toString('hex').toUpperCase()}`;

/** The first bank account of the book that the payment is meant for, else of the newest book that has one. */
const checkoutAccountOf = (db: ReadOnlyDatabase, { id, society_id }: UnitRow) =>
  cashAndBankAccountsOf(db, society_id, bookToPay(db, id)).find(({ group_id }) => group_id === ledgerGroup.bank);

/** Fixes the amount and the account before the payer is sent to the gateway. */
export function startCheckout(
  work: MoneyWork,
  unit: UnitRow,
  payer: Membership,
  { amount, txn_id = newTxnId(), order_ref, notes }: Pick<Checkout, 'amount'> & Partial<Checkout>,
): Checkout {
  const { db, now } = work;
  checkPositive(amount);
  const account = checkoutAccountOf(db, unit);
  if (!account) throw new Refusal("The society's books have no bank account for online payments yet.");
  const from = {
    society_id: unit.society_id,
    unit_id: unit.id,
    membership_id: payer.id,
    payer_name: billingName(payer),
  };
  const id = db.insert(Checkouts, {
    ...from,
    txn_id,
    order_ref,
    notes,
    amount,
    account_id: account.id,
    created_at: now,
  });
  return db.get(Checkouts, id);
}

export function markAsked({ db, today }: MoneyWork, { id, asked_on }: Checkout) {
  if (asked_on !== today) db.update(Checkouts, id, { asked_on: today });
}

/** A success must come from the gateway itself, never from the app. `date` is the day of payment: today unless given. */
export type Outcome = 'failed' | { txn_ref: string; transfer_kind: string; date?: string };

/** A success makes one receipt and settles all open invoices. Returns that receipt's id, or nothing if none was made now. */
export function finishCheckout(work: MoneyWork, txn_id: string, outcome: Outcome): number | undefined {
  const { db, today } = work;
  const checkout = db.find(Checkouts, { txn_id });
  if (!checkout || checkout.status === 'paid') return;
  if (outcome === 'failed') return void db.update(Checkouts, checkout.id, { status: 'failed' });

  const { amount, unit_id, membership_id: payer_id, payer_name, notes } = checkout;
  // A payment that is found out late costs no penalty. The gateway's clock may differ a little from ours.
  const { date: paidOn = today, ...reference } = outcome;
  const date = paidOn > today ? today : latest(paidOn, dayOf(checkout.created_at));
  const details = {
    ...reference,
    mode: paymentMode.transfer,
    txn_id,
    payer_id,
    payer_name,
    notes,
    created_by: 'Online payment',
  };
  const receipt_id = receive(work, db.get(Units, unit_id), {
    amount,
    date,
    accountId: checkout.account_id,
    details,
    intended: openInvoicesOf(work, unit_id).map(({ id }) => id),
  });
  db.update(Checkouts, checkout.id, { status: 'paid', receipt_id });
  return receipt_id;
}
