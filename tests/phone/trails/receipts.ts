import { BILLS_URL } from '../../../protocol/collection/my-bills.ts';
import { PAYMENT_RECEIPT } from '../../../protocol/collection/receipts.ts';
import { WALLET_MEMBER_ADVANCED_URL } from '../../../protocol/collection/wallet.ts';
import { request, type Trail } from '../../trails.ts';

const allDates = { start_date: '', end_date: '', ledger_account_id: '0' };
const newest = async () => (await request('admin', PAYMENT_RECEIPT, allDates)).data[0];
const withReceipt = async () => ({ data: await newest() });
const moneyForm = async () => ({ data: await newest(), account: [], payment_mode: [], view: 'BillUnit' });

/** The rows of the demo's first book and its first bill. */
const [balancesheet, row] = [{ id: 1 }, { id: -1, notes: 'Collected', name: 'Collected', amount: '100.00' }];
const fromBook = () => ({ data: allDates, selected_data: row, balancesheet, category_id: 0 });
const aShare = async () => ({
  data: (await request('user', WALLET_MEMBER_ADVANCED_URL, { ...allDates, balancesheet_id: 1 })).data[0],
});
const invoice = () => ({ data: { id: 1, unit_id: 1, show_number: 'A 101' } });
const ownInvoice = async () => ({ data: (await request('user', BILLS_URL, { month: '', year: '' })).paid![0] });

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminBillSummary', steps: ['Filter', 'Go', /^RC-/] },
  { role: 'admin', from: 'AdminEditMontyWallet', params: withReceipt },
  { role: 'admin', from: 'AdminWallet', params: withReceipt, steps: [/^Payment RC-/] },
  { role: 'admin', from: 'AdminWalletBillReceipt', params: invoice, steps: [/^Payment RC-/] },
  { role: 'admin', from: 'AdminWalletChequeBounce', params: withReceipt },
  { role: 'admin', from: 'AdminAddMontyWallet', params: moneyForm },
  { role: 'admin', from: 'AdminWalletRefundAmount', params: moneyForm },
  { role: 'admin', from: 'AdminMemberLedgerAccount', params: withReceipt },
  { role: 'admin', from: 'AdminUserReceiptList', params: withReceipt, steps: [/^RC-/] },
  { role: 'admin', from: 'AdminTransactionBillReceipt', params: fromBook, steps: [/ - Maintenance/] },
  { role: 'admin', from: 'AdminBillPaymentReceipt', params: () => ({ data: row }) },
  { role: 'admin', from: 'AdminTransactionAdvancedList', params: fromBook, steps: [/\(deposit\)/] },
  { role: 'user', from: 'UserBillReceipt', params: ownInvoice, steps: [/^Payment RC-/] },
  { role: 'user', from: 'UserWallet', steps: [/^Payment RC-/] },
  { role: 'user', from: 'UserTransactionAdvancedList', params: () => ({ data: row, balancesheet }) },
  { role: 'user', from: 'UserTransactionAdvancedView', params: aShare },
  { role: 'user', from: 'UserBillPaymentReceiptView', params: aShare },
];
