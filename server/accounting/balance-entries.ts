import { entryType } from '../../protocol/money/records.ts';
import { table, types } from '../core/database/schema.ts';
import { Societies } from '../core/society/records.ts';

const { id, text, amount, of } = types;

/** The balance manager's credits and debits. They are no part of the books. */
export const BalanceEntries = table(
  'balance_entries',
  {
    id,
    society_id: of(Societies),
    type: types.oneOf<number>(Object.values(entryType)),
    amount,
    notes: text,
    created_by: text,
    created_at: text,
  },
  { indexes: ['society_id'], checks: ['amount > 0'] },
);
