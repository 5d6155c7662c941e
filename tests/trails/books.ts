import type { Trail } from '../trails.ts';

const book = 'Main Accounts';
const voucherForms = [/^Expense/, /^Income/, /^Receipt/, /^Purchase/, /^Journal/, /^Cash Deposit/];

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminBalanceSheet', steps: [book, /^Opening Balances/] },
  {
    role: 'admin',
    from: 'AdminBalanceSheet',
    steps: [book, /^Manage Ledger/, /^Plant and Machinery/, 'Menu', 'Edit Ledger'],
  },
  { role: 'admin', from: 'AdminBalanceSheet', steps: [book, /^View Transaction/, /^Income - /, 'Menu', 'Edit'] },
  ...voucherForms.map((form): Trail => ({
    role: 'admin',
    from: 'AdminBalanceSheet',
    steps: [book, /^Create Accounting/, form],
  })),
  { role: 'admin', from: 'AdminBankList', steps: [/^City/, 'Edit'] },
  { role: 'user', from: 'UserBalanceSheet', steps: [book, /^View Transaction/, /^Income - /] },
  { role: 'user', from: 'UserBank', steps: [/^City/] },
];
