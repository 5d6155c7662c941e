import { post, type ApiResponse, type ListResponse, type Versioned } from '../endpoint.ts';

/** Tells members where to pay. It is no ledger account. */
export type BankDetail = Versioned & {
  id: number;
  name: string;
  upi_id: string;
  account_name: string;
  account_no: string;
  ifsc_code: string;
  address: string;
};

export const BANK_LIST_URL = post<{}, ListResponse<BankDetail>>('bank/all', { roles: ['admin', 'user'] });
export const BANK_SAVE_URL = post<Partial<BankDetail>, ApiResponse>('bank/save');
export const BANK_DELETE_URL = post<{ id?: number }, ApiResponse>('bank/delete');
