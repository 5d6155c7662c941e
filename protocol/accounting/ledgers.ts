import { post, type ApiResponse, type DataResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { Named } from '../options.ts';

export type LedgerGroup = Named;

export type LedgerAccount = Versioned & {
  id: number;
  name: string;
  category_id: number;
  /** The opening balance, and the day as on which it holds. */
  amount: string | number;
  transaction_date: string;
  notes: string;
  balancesheet_id: number;
  /** In the list of ledger accounts: the balance on the list's date, and its colour. */
  current_amount?: string | number;
  color?: string;
};

type InBook = { balancesheet_id: number };

export const LEDGER_ACCOUNT_LIST_URL = post<
  InBook & { filter_date: string },
  ListResponse<LedgerGroup & { accounts: LedgerAccount[] }> & { categories: LedgerGroup[] }
>('ledger/account/all');
/** The accounts that the two sides of a kind of voucher may name, or of the stored one with this `id`. */
export const LEDGER_ACCOUNT_DD_URL = post<
  Partial<InBook & { id: number; voucher_type_id: number; type: string | number }>,
  DataResponse<{ from_arr: Named[]; to_arr: Named[] }>
>('ledger/account/dd');
export const LEDGER_ACCOUNT_SAVE_URL = post<InBook & Partial<LedgerAccount>, ApiResponse>('ledger/account/save');
export const LEDGER_ACCOUNT_DELETE_URL = post<{ id: number }, ApiResponse>('ledger/account/delete', { as: 'form' });

/** An account's key in `open_arr`. Each opening balance is a value of its own in the list's `version`. */
export const openingKey = (account: { id: number }) => `md_${account.id}`;

export const LEDGER_OPENING_BALANCE_LIST_URL = post<InBook, ListResponse<LedgerAccount> & Versioned>(
  'ledger/account/opening/balance/all',
);
export const SAVE_LEDGER_OPENING_BALANCE_LIST_URL = post<
  InBook & Versioned & { open_arr: Record<string, string | number | undefined> },
  ApiResponse
>('ledger/account/opening/balance/save');
