import type { Period } from '../dates.ts';
import { download, post, type ApiResponse, type Versioned } from '../endpoint.ts';
import type { PaymentReceipt, UnitBalances } from '../money/records.ts';
import type { Named } from '../options.ts';
import type { ReceiptFilter, ReceiptShares } from './receipts.ts';
import type { PaymentAccount, ReceivedMoney } from './received-money.ts';

type Wallet = Pick<UnitBalances, 'total_user_balance' | 'total_amount_pending_approval'> & {
  transactions?: PaymentReceipt[];
  /** For residents: 0 when the society offers no way to pay. */
  visible_pay_now?: number | string;
};

type StatementEntry = Named & { date: string; total_amount: string; voucher_color: string };

/** Credit and debit are those of the period. `total_due` is what the unit owes today. */
type Statement = {
  total: number;
  transactions?: StatementEntry[];
  total_credit: string;
  total_debit: string;
  total_due: string;
};

/** The committee names the unit; a resident's is their own. */
type OfUnit = { unit_id?: number };

export const WALLET_URL = post<OfUnit, ApiResponse & Wallet>('wallet/all', { roles: ['admin', 'user'], as: 'form' });
/** The committee posts a period as JSON, residents a month as a form. */
export const WALLET_MEMBER_ADVANCED_URL = post<
  Partial<ReceiptFilter> & {
    payment_year?: string;
    payment_month?: string;
    category_id?: number | string;
  },
  ReceiptShares
>('wallet/member/advanced', { roles: ['admin', 'user'], alsoAs: 'form' });
export const WALLET_ADD_MONEY = post<ReceivedMoney & OfUnit & { is_deposit: number }>('wallet/add/money', {
  roles: ['admin', 'user'],
});
export const WALLET_EDIT_VIEW_URL = post<
  { id: number; edit: true },
  ApiResponse & { data: PaymentReceipt & Versioned; ledger_accounts?: PaymentAccount[]; payment_mode?: Named[] }
>('wallet/edit/view');
export const WALLET_UPDATE_MONEY = post<ReceivedMoney & Versioned & { id: number }>('wallet/update');
export const WALLET_DELETE_MONEY = post<{ id: number }>('wallet/delete/money');
export const WALLET_REFUND_MONEY_SAVE = post<ReceivedMoney & OfUnit & { is_deposit?: number }>('wallet/refund/save');
export const MEMBER_WALLET_STATEMENT_LIST_URL = post<OfUnit & Period, ApiResponse & Statement>(
  'wallet/member/statement',
  {
    roles: ['admin', 'user'],
    as: 'form',
  },
);
export const MEMBER_WALLET_STATEMENT_DOWNLOAD_URL = download(
  'wallet/member/statement/download',
  ['token', 'start_date', 'end_date', 'unit_id'],
  { roles: ['admin', 'user'] },
);
