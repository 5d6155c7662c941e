import { BALANCE_LIST_URL } from '../../../protocol/accounting/balances.ts';
import { BALANCE_SHEET_STATEMENT_LIST_URL } from '../../../protocol/accounting/statements.ts';
import { request, type Trail } from '../../trails.ts';

async function book() {
  const { balancesheet } = await request('admin', BALANCE_SHEET_STATEMENT_LIST_URL, { month: '0', year: '0' });
  return { data: balancesheet[0], balancesheet: balancesheet[0] };
}

const twins: Trail[] = (['Admin', 'User'] as const).flatMap(prefix => {
  const opened = { role: prefix === 'Admin' ? 'admin' : 'user', params: book } as const;
  return [
    ...['Balance Sheet', 'Income & Expenditure', 'Cash Book', 'Bank Book'].map((report): Trail => ({
      ...opened,
      from: `${prefix}AccoutingReport`,
      steps: [report],
    })),
    { ...opened, from: `${prefix}BalanceStatement`, steps: ['Bank Interest'] },
  ];
});

const entry = async () => ({ data: (await request('admin', BALANCE_LIST_URL, {})).data[0] });

export const trails: Trail[] = [
  ...twins,
  { role: 'admin', from: 'AdminBalance', steps: ['Medals and refreshments'] },
  { role: 'user', from: 'UserBalanceView', params: entry },
];
