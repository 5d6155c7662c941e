import { download, post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';
import type { AccountingBook } from './books.ts';

/** What a voucher has moved on an income or expense account. With a negative id, what was paid on a bill. */
export type BookStatementLine = {
  id: number;
  name: string;
  /** Who added it. */
  first_name: string;
  last_name: string;
  /** Negative where a journal takes something back. */
  amount: string;
  /** An `entryType`: income is a credit, an expense a debit. */
  type: number;
  created_at: string;
  transaction_date: string;
  /** An id of `PaymentMethodOptions`. */
  payment_method: string;
  desc: string;
  /** The payment notes. */
  notes: string;
};

export type ExpenseEntry = Versioned &
  BookStatementLine & {
    balancesheet_name: string;
    from_id: number;
    to_id: number;
    images?: { file: string }[];
  };

/** "0" stands for all months, years or books. */
export type MonthFilter = { month: string; year: string | number; balancesheet_id?: string | number };

export type Statement<Line> = ListResponse<Line> & {
  total_income: string;
  total_expense: string;
  /** With their notes, since the book form is opened on them. */
  balancesheet: AccountingBook[];
};

export const BALANCE_SHEET_STATEMENT_LIST_URL = post<MonthFilter, Statement<BookStatementLine>>(
  'balancesheet/statements',
  {
    roles: ['admin', 'user'],
    as: 'form',
  },
);

// The expense register; its entries are saved as vouchers.
export const EXPENSE_LIST_URL = post<MonthFilter, Statement<ExpenseEntry>>('expense/list', {
  roles: ['admin', 'user'],
});
export const EXPENSE_DELETE_URL = post<{ id: number }, ApiResponse>('expense/delete', { roles: ['admin', 'user'] });
export const EXPENSE_DOWNLOAD_URL = download('download/expenses', ['id', 'token']);
