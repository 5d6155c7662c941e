import { BILL_DETAILS_URL } from '../../protocol/collection/invoices.ts';
import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import { PAYMENT_RECEIPT } from '../../protocol/collection/receipts.ts';
import { WALLET_MEMBER_ADVANCED_URL } from '../../protocol/collection/wallet.ts';
import { oldestBill, request, type Trail } from '../trails.ts';

const allDates = { start_date: '', end_date: '', ledger_account_id: '0' };
const newest = async () => (await request('admin', PAYMENT_RECEIPT, allDates)).data[0];
const withReceipt = async () => ({ data: await newest() });
const moneyForm = async () => ({ data: await newest(), account: [], payment_mode: [], view: 'BillUnit' });

const ownInvoice = async () => (await request('user', BILLS_URL, { month: '', year: '' })).paid![0];
async function paidInvoice() {
  const [{ id: generate_bill_id }, { unit_id }] = [await oldestBill(), await newest()];
  return { data: (await request('admin', BILL_DETAILS_URL, { generate_bill_id, unit_id, view: 'individual' })).bill };
}

/** A bill's row in the transactions of its book. */
const rowOf = (bill: number, book: number) => ({
  data: { id: -bill, notes: 'Collected', name: 'Collected', amount: '100.00' },
  balancesheet: { id: book },
});
async function billRow() {
  const { id, balancesheet_id } = await oldestBill();
  return rowOf(id, balancesheet_id);
}
async function ownRow() {
  const { generate_bill_id, balancesheet_id } = await ownInvoice();
  return rowOf(generate_bill_id, balancesheet_id);
}
async function fromBook() {
  const { data: selected_data, balancesheet } = await billRow();
  return { data: allDates, selected_data, balancesheet, category_id: 0 };
}
async function aShare() {
  const { balancesheet_id } = await ownInvoice();
  return { data: (await request('user', WALLET_MEMBER_ADVANCED_URL, { ...allDates, balancesheet_id })).data[0] };
}

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminBillSummary', steps: ['Filter', 'Go', /^RC-/] },
  { role: 'admin', from: 'AdminEditMontyWallet', params: withReceipt },
  { role: 'admin', from: 'AdminWallet', params: withReceipt, steps: [/^Payment RC-/] },
  { role: 'admin', from: 'AdminWalletBillReceipt', params: paidInvoice, steps: [/^Payment RC-/] },
  { role: 'admin', from: 'AdminWalletChequeBounce', params: withReceipt },
  { role: 'admin', from: 'AdminAddMontyWallet', params: moneyForm },
  { role: 'admin', from: 'AdminWalletRefundAmount', params: moneyForm },
  { role: 'admin', from: 'AdminMemberLedgerAccount', params: withReceipt },
  { role: 'admin', from: 'AdminUserReceiptList', params: withReceipt, steps: [/^RC-/] },
  { role: 'admin', from: 'AdminTransactionBillReceipt', params: fromBook, steps: [/ - Maintenance/] },
  { role: 'admin', from: 'AdminBillPaymentReceipt', params: billRow },
  { role: 'admin', from: 'AdminTransactionAdvancedList', params: fromBook, steps: [/\(deposit\)/] },
  {
    role: 'user',
    from: 'UserBillReceipt',
    params: async () => ({ data: await ownInvoice() }),
    steps: [/^Payment RC-/],
  },
  { role: 'user', from: 'UserWallet', steps: [/^Payment RC-/] },
  { role: 'user', from: 'UserTransactionAdvancedList', params: ownRow },
  { role: 'user', from: 'UserTransactionAdvancedView', params: aShare },
  { role: 'user', from: 'UserBillPaymentReceiptView', params: aShare },
];
