import { ledgerGroup as group } from '../../protocol/money/kinds.ts';

export type Nature = 'liability' | 'asset' | 'income' | 'expense';

/** The ledger groups, in the order in which lists and reports show them, with the accounts that a new book can start with. */
export const ledgerGroups: readonly { id: number; name: string; nature: Nature; defaults: readonly string[] }[] = [
  { id: group.cash, name: 'Cash in Hand', nature: 'asset', defaults: ['Cash'] },
  { id: group.bank, name: 'Bank Accounts', nature: 'asset', defaults: ['Bank'] },
  { id: group.investments, name: 'Investments', nature: 'asset', defaults: ['Fixed Deposits'] },
  {
    id: group.fixedAssets,
    name: 'Fixed Assets',
    nature: 'asset',
    defaults: ['Furniture and Fixtures', 'Plant and Machinery'],
  },
  { id: group.currentAssets, name: 'Deposits and Advances Given', nature: 'asset', defaults: ['Utility Deposits'] },
  {
    id: group.funds,
    name: 'Capital and Funds',
    nature: 'liability',
    defaults: ['Share Capital', 'Reserve Fund', 'Sinking Fund', 'Repair Fund'],
  },
  { id: group.loans, name: 'Loans Taken', nature: 'liability', defaults: [] },
  { id: group.currentLiabilities, name: 'Current Liabilities', nature: 'liability', defaults: ['Sundry Creditors'] },
  {
    id: group.memberIncome,
    name: 'Income from Members',
    nature: 'income',
    defaults: ['Maintenance', 'Water', 'Parking', 'Non-Occupancy Charges', 'Transfer Fees', 'Late Fees'],
  },
  {
    id: group.otherIncome,
    name: 'Other Income',
    nature: 'income',
    defaults: ['Bank Interest', 'Hall Rent', 'Miscellaneous Income'],
  },
  {
    id: group.runningCosts,
    name: 'Running Costs',
    nature: 'expense',
    defaults: ['Electricity', 'Water Supply', 'Security', 'Housekeeping', 'Gardening', 'Salaries'],
  },
  { id: group.repairs, name: 'Repairs and Upkeep', nature: 'expense', defaults: ['Repairs', 'Lift Maintenance'] },
  {
    id: group.administration,
    name: 'Administration',
    nature: 'expense',
    defaults: [
      'Audit Fees',
      'Bank Charges',
      'Insurance',
      'Property Tax',
      'Printing and Stationery',
      'Festivals and Meetings',
    ],
  },
];

type Kind = { group_id: number; built_in: string };

export const natureOf = ({ group_id }: Pick<Kind, 'group_id'>) =>
  ledgerGroups.find(({ id }) => id === group_id)!.nature;

/** Assets and expenses grow by debits; liabilities and income by credits. */
export const growsByDebit = (account: Pick<Kind, 'group_id'>) => ['asset', 'expense'].includes(natureOf(account));

export const isCashOrBank = ({ group_id }: Pick<Kind, 'group_id'>) =>
  group_id === group.cash || group_id === group.bank;

/** These two hold the units' wallets and deposits, so only receipts, refunds and settlements move them. */
export const isMemberAccount = ({ built_in }: Kind) => built_in === 'advances' || built_in === 'deposits';

/** Whether a bill's lines, tax and penalty may be booked to it. */
export const isBillable = (account: Kind) => !isCashOrBank(account) && !isMemberAccount(account);
