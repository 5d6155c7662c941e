import { BALANCE_SHEET_STATEMENT_LIST_URL } from '../../protocol/accounting/statements.ts';
import { request, type Trail } from '../trails.ts';

async function book(role: 'admin' | 'user') {
  const { balancesheet } = await request(role, BALANCE_SHEET_STATEMENT_LIST_URL, { month: '0', year: '0' });
  return { data: balancesheet[0], balancesheet: balancesheet[0] };
}

const twins: Trail[] = (['Admin', 'User'] as const).flatMap(prefix => {
  const role = prefix === 'Admin' ? 'admin' : 'user';
  const opened = { role, params: () => book(role) } as const;
  return [
    ...['Balance Sheet', 'Income & Expenditure', 'Cash Book', 'Bank Book'].map((report): Trail => ({
      ...opened,
      from: `${prefix}AccoutingReport`,
      steps: [report],
    })),
    { ...opened, from: `${prefix}BalanceStatement`, steps: ['Bank Interest'] },
  ];
});

/** No list hands residents an entry. */
const entry = () => ({
  data: { id: 1, type: 2, amount: '40.00', desc: 'Medals', name: 'Asha Rao', created_at: '2027-04-01 18:15:00' },
});

export const trails: Trail[] = [
  ...twins,
  { role: 'admin', from: 'AdminBalance', steps: ['Medals and refreshments'] },
  { role: 'user', from: 'UserBalanceView', params: entry },
];
