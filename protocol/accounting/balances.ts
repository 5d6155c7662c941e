import { post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { AccountingBook } from './books.ts';

/** A credit or debit of the balance manager, which is kept apart from the books. `type` is an `entryType`. */
export type BalanceEntry = Versioned & {
  id: number;
  type: number;
  amount: string;
  desc: string;
  name: string;
  created_at: string;
};

type Balances<Row> = ListResponse<Row> & { current_balance?: string | number };

export const BALANCE_LIST_URL = post<{}, Balances<BalanceEntry>>('balance/all', { as: 'form' });
/** Residents get the books in place of the entries. */
export const RESIDENT_BALANCE_LIST_URL = post<{ month: string; year: string }, Balances<AccountingBook>>(
  'balance/all',
  {
    roles: ['user'],
    as: 'form',
  },
);
export const BALANCE_SAVE_URL = post<
  Partial<Pick<BalanceEntry, 'id' | 'type' | 'amount' | 'desc' | 'version'>>,
  ApiResponse
>('balance/save');
export const BALANCE_DELETE_URL = post<{ id: number }, ApiResponse>('balance/delete', { as: 'form' });
