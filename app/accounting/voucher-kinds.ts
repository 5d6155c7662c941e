import { voucherKind } from '../../protocol/money/kinds.ts';

export type VoucherForm = {
  /** The `voucher_type_id`, and the word that goes with it as `type`. */
  kind: number;
  type: string;
  title: string;
  /** The title of an edit, and of the alerts about loading and saving. Each is the page's title unless given. */
  editTitle?: string;
  loadAlert?: string;
  saveAlert?: string;
  /** The labels of the two account pickers. */
  from: string;
  to: string;
  hasPaymentNote: boolean;
};

const paid = { from: 'Paid From', to: 'Paid To', hasPaymentNote: true };
const titled = (title: string, editTitle: string) => ({ title, editTitle, loadAlert: title, saveAlert: title });

/** The forms that record one kind each, by their routes. */
export const voucherForms: Record<string, VoucherForm | undefined> = {
  VoucherPayment: { ...paid, kind: voucherKind.expense, type: 'expense', ...titled('Expense', 'Update Payment') },
  VoucherReceipt: {
    ...paid,
    kind: voucherKind.capitalReceipt,
    type: 'receipt',
    ...titled('Receipt', 'Update Receipt'),
  },
  VoucherIncome: {
    kind: voucherKind.income,
    type: 'income',
    ...titled('Income', 'Update Income'),
    saveAlert: 'Balance Manager',
    from: 'Account',
    to: 'Payment Received',
    hasPaymentNote: true,
  },
  VoucherPurchase: {
    ...paid,
    kind: voucherKind.purchase,
    type: 'purchase',
    title: 'Purchase',
    editTitle: 'Update Purchase',
  },
  VoucherJournal: { ...paid, kind: voucherKind.journal, type: 'journal', ...titled('Journal', 'Update Journal') },
};

const contra = { from: 'Account From', to: 'Account To', hasPaymentNote: false };

/** The kinds of the route `VoucherContra`. An unknown kind counts as the first. */
export const contraForms: VoucherForm[] = [
  { ...contra, kind: voucherKind.cashWithdrawal, type: 'cash_withdrawal', title: 'Cash Withdrwal' },
  { ...contra, kind: voucherKind.cashDeposit, type: 'cash_deposit', title: 'Cash Deposit' },
  { ...contra, kind: voucherKind.cashTransfer, type: 'cash_transfer', title: 'Cash to Cash Transfer' },
  { ...contra, kind: voucherKind.bankTransfer, type: 'bank_transfer', title: 'Bank to Bank Transfer' },
];

const notes = { icon: 'money', type: 'FontAwesome' } as const;
const transfer = { route: 'VoucherContra', icon: 'exchange', type: 'FontAwesome' } as const;

export const Voucher_Menu = [
  {
    name: 'Expense',
    route: 'VoucherPayment',
    icon: 'credit-card',
    desc: 'Create credible vouchers for different expenses including salaries to society staff, service providers, etc.',
  },
  {
    ...notes,
    name: 'Income',
    route: 'VoucherIncome',
    desc: 'Create income receipts affect income expenditure. As an example, sale of products, the commission received etc.',
  },
  {
    ...notes,
    name: 'Receipt',
    route: 'VoucherReceipt',
    desc: 'Create Captital receipts voucher that reflect in balancesheet.',
  },
  {
    name: 'Purchase',
    route: 'VoucherPurchase',
    icon: 'basket-loaded',
    desc: 'Record asset purchases with Purchase Voucher, easily. Add an entry for any kind of purchase you make on behalf of society.',
  },
  {
    name: 'Journal',
    route: 'VoucherJournal',
    icon: 'refresh',
    desc: 'Records to adjust the debit and credit amounts without using the cash or bank accounts.',
  },
  {
    name: 'Cash Withdrawal',
    route: 'VoucherContra',
    icon: 'arrow-up-circle',
    desc: 'Records Cash Withdrawal from Bank account.',
    voucher_id: voucherKind.cashWithdrawal,
  },
  {
    name: 'Cash Deposit',
    route: 'VoucherContra',
    icon: 'arrow-down-circle',
    desc: 'Records Cash Deposit to Bank account.',
    voucher_id: voucherKind.cashDeposit,
  },
  {
    ...transfer,
    name: 'Cash to Cash Transfer',
    desc: 'Records Cash to Cash tranfer.',
    voucher_id: voucherKind.cashTransfer,
  },
  {
    ...transfer,
    name: 'Bank to Bank Transfer',
    desc: 'Records Bank to Bank Transfer.',
    voucher_id: voucherKind.bankTransfer,
  },
] as const;
