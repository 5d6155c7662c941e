import type { TransactionEntry } from '../../protocol/accounting/transactions.ts';
import { paymentMode, voucherKind } from '../../protocol/money/kinds.ts';
import { paymentMethod } from '../../protocol/options.ts';
import type { RouteName } from '../../protocol/routes.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import type { Page } from '../core/documents/documents.ts';
import { gone } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { own } from '../core/requests/rights.ts';
import { versionOf } from '../core/requests/versions.ts';
import { unitLabel } from '../core/society/layout.ts';
import { Societies, type Membership, type Society } from '../core/society/records.ts';
import { money } from '../money/amounts.ts';
import { rupeesCell } from '../money/documents.ts';
import { inWords } from '../money/in-words.ts';
import { modeName, moneyColors, receiptNumber } from '../money/receipt-records.ts';
import { Accounts, Books, Vouchers, type Voucher } from '../money/tables.ts';
import type { Direction } from '../money/transactions.ts';
import { isManual, turned } from '../money/vouchers.ts';

/** Vouchers as responses and documents carry them. */

export const attachmentFolder = '/uploads/expense/';

export const VoucherAttachments = table(
  'voucher_attachments',
  { id: types.id, society_id: types.of(Societies), voucher_id: types.of(Vouchers, 'cascade'), file: types.text },
  {
    indexes: ['voucher_id'],
    // A voucher also goes with its book, so no single handler could delete the file.
    triggers: {
      voucher_attachment_removed: `after delete on voucher_attachments begin
        delete from files where path = '${attachmentFolder}' || old.file; end`,
    },
  },
);

export const attachmentsOf = (db: ReadOnlyDatabase, voucher_id: number) =>
  db.findAll(VoucherAttachments, { voucher_id }).map(({ file }) => ({ file }));

/** The voucher with a posted id, to be changed. Receipts and refunds have screens and rights of their own. */
export function ownManualVoucher(call: MemberCall, posted: unknown) {
  const voucher = own(call, Vouchers, posted);
  if (!isManual(voucher.kind)) throw gone();
  return turned(call.db, voucher);
}

/** Of the fields of both forms that edit a manual voucher, which are the committee's. */
export const voucherVersion = (member: Membership, voucher: Voucher) =>
  member.role === 'admin' && isManual(voucher.kind)
    ? versionOf(voucher, ['from_id', 'to_id', 'amount', 'date', 'notes', 'payment_notes', 'mode'])
    : undefined;

/** `prefix` goes before the number, and `route` is the form that edits the kind. */
export const voucherKinds: Record<number, { name: string; prefix?: string; route?: RouteName }> = {
  [voucherKind.expense]: { name: 'Expense', prefix: 'EX', route: 'VoucherPayment' },
  [voucherKind.income]: { name: 'Income', prefix: 'IN', route: 'VoucherIncome' },
  [voucherKind.capitalReceipt]: { name: 'Receipt', prefix: 'CR', route: 'VoucherReceipt' },
  [voucherKind.purchase]: { name: 'Purchase', prefix: 'PU', route: 'VoucherPurchase' },
  [voucherKind.journal]: { name: 'Journal', prefix: 'JV', route: 'VoucherJournal' },
  [voucherKind.cashWithdrawal]: { name: 'Cash Withdrawal', prefix: 'CW', route: 'VoucherContra' },
  [voucherKind.cashDeposit]: { name: 'Cash Deposit', prefix: 'CD', route: 'VoucherContra' },
  [voucherKind.cashTransfer]: { name: 'Cash Transfer', prefix: 'CT', route: 'VoucherContra' },
  [voucherKind.bankTransfer]: { name: 'Bank Transfer', prefix: 'BT', route: 'VoucherContra' },
  [voucherKind.refund]: { name: 'Refund' },
  [voucherKind.billCollection]: { name: 'Bill Collection' },
  [voucherKind.receipt]: { name: 'Member Receipts' },
  [voucherKind.memberAdvance]: { name: 'Member Advances' },
};

export function voucherNumber(voucher: Pick<Voucher, 'kind' | 'number'>) {
  const { prefix } = voucherKinds[voucher.kind];
  return prefix ? `${prefix}-${voucher.number}` : receiptNumber(voucher);
}

/** The `payment_method` of each `paymentMode`: the two number cheques and transfers the other way round. */
export const methodOfMode: Record<number, string | undefined> = {
  [paymentMode.cash]: paymentMethod.cash,
  [paymentMode.transfer]: paymentMethod.online,
  [paymentMode.cheque]: paymentMethod.cheque,
};

export const directionColors: Record<Direction, string> = {
  in: moneyColors.credit,
  out: moneyColors.debit,
  within: moneyColors.neutral,
};

/** A refund's own notes are the unit's business, whereas all members may read the books. */
const narrationOf = (db: ReadOnlyDatabase, { unit_id, notes }: Voucher) =>
  unit_id ? `Refunded to ${unitLabel(db, unit_id)}` : notes;

/** A manual voucher or a refund as a row of a list. Here and below its accounts are as people name them (`turned`). */
export const voucherEntry = (db: ReadOnlyDatabase, voucher: Voucher, direction: Direction): TransactionEntry => ({
  id: voucher.id,
  voucher_type_id: voucher.kind,
  vname: voucherKinds[voucher.kind].name,
  show_invoice_id: voucherNumber(voucher),
  debit_name: db.get(Accounts, voucher.from_id!).name,
  credit_name: db.get(Accounts, voucher.to_id!).name,
  amount: money(voucher.amount),
  color: directionColors[direction],
  transaction_date: voucher.date,
  notes: narrationOf(db, voucher),
});

/** A manual voucher or a refund, to be signed and filed. */
export function voucherPage(db: ReadOnlyDatabase, society: Society, voucher: Voucher): Page {
  const { vname, show_invoice_id, debit_name, credit_name, notes } = voucherEntry(db, voucher, 'within');
  const amount = rupeesCell(voucher.amount);
  const { from_id, to_id } = turned(db, voucher);
  const texts = {
    'Amount in Words': inWords(voucher.amount),
    Narration: notes,
    'Payment Note': voucher.unit_id ? '' : voucher.payment_notes,
  };
  return {
    society,
    title: `${vname} Voucher ${show_invoice_id}`,
    facts: {
      Date: { date: voucher.date },
      Book: db.get(Books, voucher.book_id!).name,
      'Paid From': debit_name,
      'Paid To': credit_name,
      'Payment Mode': modeName(voucher),
      'Entered By': voucher.created_by,
      Attachments: attachmentsOf(db, voucher.id).length || '',
      'Registration No.': society.register_no,
    },
    body: [
      {
        columns: ['Account', 'Debit', 'Credit'],
        rows: [
          [db.get(Accounts, to_id!).name, amount, ''],
          [db.get(Accounts, from_id!).name, '', amount],
        ],
        totals: [{ Account: 'Total', Debit: amount, Credit: amount }],
      },
      ...Object.entries(texts).flatMap(([title, text]) => (text ? { title, text } : [])),
      {
        text: '\n\nTreasurer ____________________     Secretary ____________________     Receiver ____________________',
      },
    ],
  };
}
