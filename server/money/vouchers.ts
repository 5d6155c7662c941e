import { noticeKinds } from '../../protocol/community/notifications.ts';
import { ledgerGroup, voucherKind } from '../../protocol/money/kinds.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { deleteNotifications } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { checkPositive, nextNumber, type MoneyWork } from './amounts.ts';
import { accountsOf } from './books.ts';
import { growsByDebit, isCashOrBank, isMemberAccount, natureOf, type Nature } from './chart.ts';
import { correct, invoicesPaidBy } from './settling.ts';
import { Accounts, Allocations, Vouchers, type Account, type Book, type Voucher } from './tables.ts';

type Fits = (account: Account) => boolean;
const cash: Fits = ({ group_id }) => group_id === ledgerGroup.cash;
const bank: Fits = ({ group_id }) => group_id === ledgerGroup.bank;
const other =
  (...natures: Nature[]): Fits =>
  account =>
    !isCashOrBank(account) && natures.includes(natureOf(account));
const anyOther = other('asset', 'liability', 'income', 'expense');

/** The kinds that the committee records itself: which accounts each side takes, and the form's labels for the two. */
const paid = ['Paid From', 'Paid To'];
const contra = ['Account From', 'Account To'];
const manualKinds: Record<number, { from: Fits; to: Fits; labels: string[] }> = {
  [voucherKind.expense]: { from: isCashOrBank, to: other('expense', 'liability', 'income'), labels: paid },
  [voucherKind.income]: { from: other('income'), to: isCashOrBank, labels: ['Account', 'Payment Received'] },
  [voucherKind.capitalReceipt]: { from: other('liability', 'asset'), to: isCashOrBank, labels: paid },
  [voucherKind.purchase]: { from: isCashOrBank, to: other('asset'), labels: paid },
  [voucherKind.journal]: { from: anyOther, to: anyOther, labels: paid },
  [voucherKind.cashWithdrawal]: { from: bank, to: cash, labels: contra },
  [voucherKind.cashDeposit]: { from: cash, to: bank, labels: contra },
  [voucherKind.cashTransfer]: { from: cash, to: cash, labels: contra },
  [voucherKind.bankTransfer]: { from: bank, to: bank, labels: contra },
};

export const isManual = (kind: number) => Object.hasOwn(manualKinds, kind);

/**
 * The accounts that the two sides of a manual voucher may name, those for expenses first. `before` keeps its own, also
 * after they have changed their group.
 */
export function accountChoices(db: ReadOnlyDatabase, book_id: number, kind: number, before?: Voucher) {
  if (!isManual(kind)) throw new Refusal("This kind of voucher can't be recorded by hand.");
  const isExpense = (account: Account) => Number(natureOf(account) === 'expense');
  const accounts = accountsOf(db, book_id)
    .filter(account => !isMemberAccount(account))
    .toSorted((one, other) => isExpense(other) - isExpense(one));
  const { from, to } = manualKinds[kind];
  return {
    from: accounts.filter(account => from(account) || account.id === before?.from_id),
    to: accounts.filter(account => to(account) || account.id === before?.to_id),
  };
}

type Sides = Pick<Voucher, 'kind' | 'from_id' | 'to_id'>;

/**
 * People name first the account that the amount leaves, and then the one that it reaches. In a journal, a fund that it
 * leaves is debited, and so is any liability or income if the other account is one too. This turns such a voucher from how
 * it is stored to how people name it, and back. One with an asset is stored as it is named, as is a bill that is still unpaid.
 */
export function turned<Row extends Sides>(db: ReadOnlyDatabase, voucher: Row): Row {
  const { kind, from_id, to_id } = voucher;
  if (kind !== voucherKind.journal) return voucher;
  const accounts = [from_id, to_id].map(id => db.get(Accounts, id!));
  const hasFund = accounts.some(({ group_id }) => group_id === ledgerGroup.funds);
  const hasAsset = accounts.some(account => natureOf(account) === 'asset');
  const isTurned = hasFund ? !hasAsset : !accounts.some(growsByDebit);
  return isTurned ? { ...voucher, from_id: to_id, to_id: from_id } : voucher;
}

type VoucherFields = Pick<Voucher, 'kind' | 'amount' | 'date'> & { from_id: number; to_id: number } & Partial<
    Pick<Voucher, 'notes' | 'payment_notes' | 'mode' | 'created_by'>
  >;

/** Records a manual voucher in the book, or changes `before`, which keeps its kind and number. Returns its id. */
export function saveVoucher(work: MoneyWork, book: Book, fields: VoucherFields, before?: Voucher): number {
  const { db, now, today } = work;
  const { kind, from_id, to_id } = fields;
  if (before && (before.kind !== kind || before.book_id !== book.id))
    throw new Refusal('A voucher keeps its kind and its balance sheet.');
  const choices = accountChoices(db, book.id, kind, before);
  const [fromLabel, toLabel] = manualKinds[kind].labels;
  if (!choices.from.some(({ id }) => id === from_id)) throw new Refusal(`${fromLabel}: please choose one of the list.`);
  if (!choices.to.some(({ id }) => id === to_id)) throw new Refusal(`${toLabel}: please choose one of the list.`);
  if (from_id === to_id) throw new Refusal(`${fromLabel} and ${toLabel} must be different accounts.`);
  checkPositive(fields.amount);
  if (!fields.date) throw new Refusal('Transaction Date is required.');
  if (fields.date > today) throw new Refusal("Transaction Date can't be in the future.");

  const voucher = turned(db, fields);
  if (before) {
    db.update(Vouchers, before.id, voucher);
    return before.id;
  }
  const { society_id } = book;
  const number = nextNumber(work, society_id, `book ${book.id} kind ${kind}`);
  return db.insert(Vouchers, { ...voucher, society_id, book_id: book.id, number, created_at: now });
}

/** Deletes a voucher of any kind. What a receipt had paid is due again; a refund's money returns to the wallet. */
export function deleteVoucher(work: MoneyWork, voucher: Voucher) {
  const { db } = work;
  const { id, unit_id } = voucher;
  checkNotRefunded(db, voucher, 'be deleted');
  deleteNotifications(db, noticeKinds.payment, id);
  db.run`delete from allocations where refund_id = ${id}`;
  const remove = () => db.delete(Vouchers, id);
  if (unit_id) correct(work, unit_id, invoicesPaidBy(db, id), remove);
  else remove();
}

export function checkNotRefunded(db: ReadOnlyDatabase, { id }: Voucher, what: string) {
  if (db.findAll(Allocations, { receipt_id: id }).some(({ refund_id }) => refund_id))
    throw new Refusal(`A refund was paid from this receipt, so it can't ${what}. Delete the refund first.`);
}
