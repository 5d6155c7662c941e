import { paymentMode, receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import {
  entryType,
  type NotifiedReceipt,
  type PaymentReceipt,
  type WaitingPayment,
} from '../../protocol/money/records.ts';
import { palette } from '../../protocol/palette.ts';
import { pick, shorten } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, constant, sql } from '../core/database/sql.ts';
import { Units, type Membership } from '../core/society/records.ts';
import { money } from './amounts.ts';
import { cashAndBankAccountsOf } from './books.ts';
import { namedContactOf, seenBy } from './payers.ts';
import { waitingPaymentsOf } from './standing.ts';
import { Accounts, Bills, Invoices, type Voucher } from './tables.ts';

/** Receipts, refunds and wallets as responses carry them. */

/** Of amounts and statuses. They are darker than the app's own green and red, which are hard to read in long lists. */
export const moneyColors = {
  credit: palette.green,
  debit: palette.red,
  waiting: palette.amber,
  neutral: palette.indigo,
};

export const paymentModes = [
  { id: paymentMode.cash, name: 'Cash' },
  { id: paymentMode.transfer, name: 'Bank Transfer' },
  { id: paymentMode.cheque, name: 'Cheque' },
];

export function modeName({ mode, transfer_kind }: Pick<Voucher, 'mode' | 'transfer_kind'>) {
  return transfer_kind || (paymentModes.find(({ id }) => id === mode)?.name ?? '');
}

/** The same as an expression on `vouchers`. */
export const modeNameInSql = sql`iif(transfer_kind != '', transfer_kind, case mode ${paymentModes.reduce(
  (cases, { id, name }) => sql`${cases} when ${constant(id)} then ${name}`,
  sql``,
)} else '' end)`;

/** The accounts that a payment form offers. With several books, each is named with its own. */
export function paymentAccountChoices(db: ReadOnlyDatabase, society_id: number, firstBook?: number) {
  const accounts = cashAndBankAccountsOf(db, society_id, firstBook);
  const hasSeveralBooks = accounts.some(({ book_id }) => book_id !== accounts[0].book_id);
  return accounts.map(({ id, name, book_name, group_id }) => ({
    id,
    name: hasSeveralBooks ? `${name} (${book_name})` : name,
    category_id: group_id,
  }));
}

const statuses = {
  [receiptStatus.waiting]: { status_name: 'Waiting for approval', color: moneyColors.waiting },
  [receiptStatus.approved]: { status_name: 'Approved', color: moneyColors.credit },
  [receiptStatus.rejected]: { status_name: 'Rejected', color: moneyColors.debit },
} as Record<number, { status_name: string; color: string }>;

export const receiptPrefix = 'RC-';
export const receiptNumber = ({ kind, number }: Pick<Voucher, 'kind' | 'number'>) =>
  number ? `${kind === voucherKind.refund ? 'RF-' : receiptPrefix}${number}` : '';

/** For whom a payment is shown. */
type Reader = { db: ReadOnlyDatabase; member: Membership };

function purposeOf({ kind, is_deposit }: Voucher) {
  if (kind === voucherKind.refund) return 'Refund';
  return is_deposit ? 'Deposit' : 'Payment';
}

/** A receipt, a refund or a waiting payment. `billing_name` is whom it names, who may have moved away since. */
export function receiptRecord({ db, member }: Reader, payment: Voucher): PaymentReceipt {
  const voucher = seenBy(member, payment);
  const isRefund = voucher.kind === voucherKind.refund;
  const account = db.find(Accounts, { id: isRefund ? voucher.from_id : voucher.to_id });
  const receipt_number = receiptNumber(voucher);
  return {
    ...namedContactOf(db, voucher),
    id: voucher.id,
    wing_id: db.get(Units, voucher.unit_id!).wing_id,
    balancesheet_id: voucher.book_id ?? 0,
    voucher_type_id: voucher.kind,
    type: isRefund ? entryType.debit : entryType.credit,
    name: `${purposeOf(voucher)} ${receipt_number || `by ${modeName(voucher)}`}`,
    voucher_text: isRefund ? 'Refunded to' : 'Received from',
    receipt_number,
    amount: money(voucher.amount),
    payment_date: voucher.date,
    status_id: voucher.status,
    ...statuses[voucher.status],
    ...(isRefund && { color: moneyColors.debit }),
    voucher_color: isRefund ? moneyColors.debit : statuses[voucher.status].color,
    is_deposit: voucher.is_deposit,
    txn_id: voucher.txn_id || receipt_number,
    txn_ref_id: voucher.txn_ref,
    ledger_account_id: account?.id ?? 0,
    ledger_account_name: account?.name ?? '',
    payment_mode: account?.name ?? '',
    payment_method: voucher.mode,
    payment_method_name: modeName(voucher),
    bank_name: voucher.bank_name,
    cheque_number: voucher.cheque_number,
    custom_receipt: voucher.custom_number,
    receipt_notes: voucher.notes,
    payment_notes: voucher.payment_notes,
    receiver_name: voucher.created_by,
    reject_reason: voucher.reject_reason,
    receipt_image: voucher.image,
  };
}

// prettier-ignore
const notified = [
  'id', 'name', 'amount', 'payment_date', 'status_id', 'status_name', 'color', 'txn_id', 'txn_ref_id', 'payment_method',
  'payment_method_name', 'bank_name', 'cheque_number', 'custom_receipt', 'receiver_name', 'reject_reason', 'receipt_image',
] as const;

/** What `WalletView` shows a resident. The notes are cut, because a push holds only 4 kB. */
export function notifiedReceipt(reader: Reader, payment: Voucher): NotifiedReceipt {
  const record = receiptRecord(reader, payment);
  return {
    ...pick(record, notified),
    receipt_notes: shorten(record.receipt_notes, 200),
    payment_notes: shorten(record.payment_notes, 200),
  };
}

/** A unit's `uncleared_balance`. */
export const waitingRecordsOf = (reader: Reader, unit_id: number): WaitingPayment[] =>
  waitingPaymentsOf(reader.db, unit_id).map(payment => ({
    ...receiptRecord(reader, payment),
    payment_mode: payment.mode,
  }));

/** What a receipt has paid, by invoice and day. */
export const billsPaidBy = (db: ReadOnlyDatabase, receipt_id: number) =>
  db.all<{ id: number; name: string; show_invoice_id: string; amount: number; payment_date: string }>`
    select min(allocations.id) as id, bills.name, number as show_invoice_id, sum(amount) as amount, date as payment_date
    from allocations join invoices on invoices.id = invoice_id join bills on bills.id = invoices.bill_id
    where receipt_id = ${receipt_id} group by invoice_id, date order by 1`.map(paid => ({
    ...paid,
    amount: money(paid.amount),
  }));

/** The receipts that have paid an invoice, newest first. */
export const receiptsOfInvoice = (reader: Reader, invoice_id: number) =>
  reader.db.all<Voucher>`
    select * from vouchers where id in (select receipt_id from allocations where invoice_id = ${invoice_id})
    order by date desc, id desc`.map(receipt => receiptRecord(reader, receipt));

/** A unit's wallet, newest first: receipts, refunds, and with a negative id what it has paid by invoice and day. */
export function walletEntriesOf(reader: Reader, unit_id: number): PaymentReceipt[] {
  const { db } = reader;
  const records = db.all<Voucher>`select * from vouchers where unit_id = ${unit_id} order by id desc`.map(voucher =>
    receiptRecord(reader, voucher),
  );
  const settlements = db.all<{ id: number; receipt_id: number; invoice_id: number; date: string; amount: number }>`
    select max(id) as id, receipt_id, invoice_id, date, sum(amount) as amount from allocations
    where receipt_id in ${anyOf(records.map(({ id }) => id))} and invoice_id is not null
    group by invoice_id, date order by id desc`.map(({ id, receipt_id, invoice_id, date, amount }): PaymentReceipt => {
    const invoice = db.get(Invoices, invoice_id);
    return {
      ...records.find(receipt => receipt.id === receipt_id)!,
      ...paidFromWallet,
      id: -id,
      name: `Paid for ${db.get(Bills, invoice.bill_id).name}`,
      txn_id: invoice.number,
      amount: money(amount),
      payment_date: date,
    };
  });
  return [...settlements, ...records].toSorted((one, other) => other.payment_date.localeCompare(one.payment_date));
}

const paidFromWallet = {
  voucher_type_id: voucherKind.settlement,
  type: entryType.debit,
  color: moneyColors.debit,
  voucher_color: moneyColors.debit,
  receipt_number: '',
  txn_ref_id: '',
  ledger_account_id: 0,
  ledger_account_name: '',
  payment_mode: '',
  payment_method: 0,
  payment_method_name: 'Wallet',
  bank_name: '',
  cheque_number: '',
  custom_receipt: '',
  receipt_notes: '',
  payment_notes: '',
  receipt_image: '',
};
