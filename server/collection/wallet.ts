import { WALLET_BILL_RECEIPT_URL } from '../../protocol/collection/receipts.ts';
import {
  WALLET_ADD_MONEY,
  WALLET_DELETE_MONEY,
  WALLET_EDIT_VIEW_URL,
  WALLET_REFUND_MONEY_SAVE,
  WALLET_UPDATE_MONEY,
  WALLET_URL,
} from '../../protocol/collection/wallet.ts';
import { paymentMode, voucherKind } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { sentences } from '../billing/issuing.ts';
import { deleteFile } from '../core/documents/files.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { flag } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { edits, versionOf } from '../core/requests/versions.ts';
import { money } from '../money/amounts.ts';
import { authorsOf } from '../money/authors.ts';
import { withEffects } from '../money/effects.ts';
import { notifyOfPayment } from '../money/notices.ts';
import { editReceipt, receive, refund } from '../money/payments.ts';
import { paymentModes, receiptRecord, receiptsOfInvoice, walletEntriesOf } from '../money/receipt-records.ts';
import { balances } from '../money/standing.ts';
import { Vouchers, type Voucher } from '../money/tables.ts';
import { deleteVoucher } from '../money/vouchers.ts';
import { unitOf } from '../society/residents.ts';
import { effectsNotice } from './effects-notice.ts';
import { askAboutOpenCheckouts, creditConfirmed } from './open-checkouts.ts';
import { invoiceAskedFor, paymentOf, receivingAccounts, seesInvoices, unitAskedFor } from './receipt-queries.ts';
import { readReceivedMoney } from './received-money.ts';
import { visiblePayNow } from './ways-to-pay.ts';

function wallet(call: MemberCall<{ unit_id?: number }>) {
  const unit = unitAskedFor(call, call.body.unit_id);
  const { balance, uncleared } = balances(call, unit.id);
  return {
    transactions: walletEntriesOf(call, unit.id),
    total_user_balance: money(balance),
    total_amount_pending_approval: money(uncleared),
    message: 'Nothing has been paid into this wallet yet.',
  };
}

answer('admin', WALLET_URL, { permission: adminMay.seeWallet }, wallet);
answer('user', WALLET_URL, { prepare: askAboutOpenCheckouts }, (call, asked) => {
  creditConfirmed(call, asked);
  return { ...wallet(call), visible_pay_now: visiblePayNow(call) };
});

const invoiceReceipts = (call: MemberCall<{ id: number }>) => ({
  transactions: receiptsOfInvoice(call, invoiceAskedFor(call, call.body.id).id),
  message: 'Nothing has been paid on this bill yet.',
});

answer('admin', WALLET_BILL_RECEIPT_URL, { permission: seesInvoices }, invoiceReceipts);
answer('user', WALLET_BILL_RECEIPT_URL, {}, invoiceReceipts);

answer('admin', WALLET_ADD_MONEY, { permission: adminMay.receiveAdvance }, call => {
  const { db, body } = call;
  const isDeposit = flag(body.is_deposit);
  const unit = unitOf(call, body.unit_id);
  const before = balances(call, unit.id).balance;
  const receipt = db.get(Vouchers, receive(call, unit, { ...readReceivedMoney(call), isDeposit }));
  notifyOfPayment(call, receipt);
  const what = isDeposit ? 'deposit' : 'advance';
  // What it has paid in place of later money is in the wallet again.
  const used = isDeposit ? 0 : before + receipt.amount - balances(call, unit.id).balance;
  return {
    message: sentences(
      `The ${what} of Rs ${money(receipt.amount)} is recorded.`,
      used > 0 && `Rs ${money(used)} of it has paid open bills.`,
    ),
  };
});

answer('admin', WALLET_REFUND_MONEY_SAVE, { permission: adminMay.refund }, call => {
  const { db, body } = call;
  const refund_id = refund(call, unitOf(call, body.unit_id), readReceivedMoney(call), flag(body.is_deposit));
  const voucher = db.get(Vouchers, refund_id);
  notifyOfPayment(call, voucher);
  return {
    message: `The refund of Rs ${money(voucher.amount)}${voucher.is_deposit ? ' from the deposit' : ''} is recorded.`,
  };
});

/**
 * A receipt's values as its form edits them. The account and how the money came there are one: only a bank's receipt has a
 * mode, for which the form doesn't ask otherwise, and only a cheque has a number. An upload keeps its own while no account
 * is chosen.
 */
const formValues = ({ to_id, mode, bank_name, cheque_number, amount, date, custom_number, notes }: FormValues) => ({
  way: to_id ? [to_id, mode === paymentMode.cash ? 0 : mode, bank_name, cheque_number] : undefined,
  amount,
  date,
  custom_number,
  notes,
});
type FormValues = Pick<
  Voucher,
  'to_id' | 'mode' | 'bank_name' | 'cheque_number' | 'amount' | 'date' | 'custom_number' | 'notes'
>;

/** Until it is accepted, a payment is no receipt. */
function nameOf({ kind, number }: Voucher) {
  if (kind === voucherKind.refund) return 'Refund';
  return number ? 'Receipt' : 'Entry';
}

const editing = { permission: adminMay.editReceipt };

answer('admin', WALLET_EDIT_VIEW_URL, editing, call => {
  const { db, society, body } = call;
  const receipt = paymentOf(call, body.id);
  return {
    data: {
      ...receiptRecord(call, receipt),
      version: versionOf(formValues(receipt)),
    },
    // A receipt stays in its book.
    ledger_accounts: receivingAccounts(db, society.id, receipt.book_id),
    payment_mode: paymentModes,
  };
});

answer('admin', WALLET_UPDATE_MONEY, editing, call => {
  const receipt = paymentOf(call, call.body.id);
  const { accountId, details, ...received } = readReceivedMoney(call);
  const posted = { ...received, ...details, to_id: accountId };
  const { way, ...changes } = edits(call, formValues(receipt), formValues(posted));
  const { to_id, mode, bank_name, cheque_number } = way ? posted : receipt;
  const { amount, date, custom_number, notes } = { ...receipt, ...changes };
  const created_by = authorsOf(call, receipt, { amount, date, to_id });
  const entered = { mode, bank_name, cheque_number, custom_number, notes, created_by };
  const correct = () => editReceipt(call, receipt, { amount, date, accountId: to_id ?? undefined, details: entered });
  const { effects } = withEffects(call, correct, { unit_id: receipt.unit_id, receipt });
  return { message: sentences(`${nameOf(receipt)} saved.`, effectsNotice(call.db, effects)) };
});

answer('admin', WALLET_DELETE_MONEY, editing, call => {
  checkRight(call, adminMay.deleteReceiptOrAnnouncement);
  const voucher = paymentOf(call, call.body.id);
  const { effects } = withEffects(call, () => deleteVoucher(call, voucher), {
    unit_id: voucher.unit_id,
    receipt: voucher,
  });
  deleteFile(call.db, '/uploads/receipt/', voucher.image);
  return { message: sentences(`${nameOf(voucher)} deleted.`, effectsNotice(call.db, effects)) };
});
