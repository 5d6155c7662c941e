import { BALANCE_SHEET_STATEMENT_LIST_URL } from '../../../protocol/accounting/statements.ts';
import { request, type Trail } from '../../trails.ts';

async function book() {
  const { balancesheet } = await request('admin', BALANCE_SHEET_STATEMENT_LIST_URL, { month: '0', year: '0' });
  return { data: balancesheet[0], balancesheet: balancesheet[0] };
}

export const trails: Trail[] = (['Admin', 'User'] as const).flatMap(prefix => {
  const opened = { role: prefix === 'Admin' ? 'admin' : 'user', params: book } as const;
  return [
    { ...opened, from: `${prefix}AccoutingReportBS` },
    { ...opened, from: `${prefix}AccoutingReportPL` },
    { ...opened, from: `${prefix}BalanceStatement`, steps: ['Bank Interest'] },
  ];
});
