import { addDays } from '../../protocol/dates.ts';
import { entryType } from '../../protocol/money/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { BalanceEntries } from './balance-entries.ts';

export default function balances({ db, meadows, today }: Demo) {
  const entries = [
    [12, entryType.credit, 8500_00, 'Collected for the sports day'],
    [5, entryType.debit, 3240_50, 'Medals and refreshments'],
  ] as const;
  for (const [daysAgo, type, amount, notes] of entries) {
    const created_at = `${addDays(today, -daysAgo)} 18:15:00`;
    db.insert(BalanceEntries, { society_id: meadows.id, type, amount, notes, created_by: 'Asha Rao', created_at });
  }
}
