import { download, post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';

/** One set of books. The committee calls it a balance sheet. */
export type AccountingBook = Versioned & {
  id: number;
  name: string;
  notes?: string;
  /** The figures on its card. */
  balance?: { name: string; amount: string | number; bg_color: string }[];
};

export const BALANCE_SHEET_LIST_URL = post<{}, ListResponse<AccountingBook>>('balancesheet/all', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const BALANCE_SHEET_SAVE_URL = post<Partial<AccountingBook> & { default_ledger_account?: number }, ApiResponse>(
  'balancesheet/save',
);
export const BALANCE_SHEET_DELETE_URL = post<{ id: number; password?: string }, ApiResponse>('balancesheet/delete');
export const DOWNLOAD_BALANCE_SHEET_URL = download(
  'download/balancesheet',
  ['token', 'month', 'year', 'balancesheet_id'],
  { roles: ['admin', 'user'] },
);
