import type { Period } from '../dates.ts';
import { download, post, type ApiResponse, type ListResponse } from '../endpoint.ts';
import type { GeneratedBill } from '../money/records.ts';
import type { Named } from '../options.ts';

/** `type` and `generate_amount` are the price type and the owners' price of the bill's first line. */
export type ListedBill = GeneratedBill & {
  paid_amount: string;
  unpaid_amount: string;
  type: number;
  generate_amount: string;
};

/** A period and a kind of bill, or else a month and a year, where "0" stands for all. */
type BillFilter = Partial<Period & { is_regular: number; month: string; year: string }>;

/** The figures of a bill in one wing or in all. `collection` is what each cash or bank account has received. */
export type BillStatistic = {
  id: number;
  name: string;
  bill_st?: { partial_paid_amount: string; partial_amount: string; total_amount: string };
  collection?: { name: string; total_amount: string }[];
};

export type BulkDownload = Period & { wing_id?: number; selectedItems?: number[] };

export const GENERATE_BILL_NOTIFY_UPDATE_URL = post<{ generate_bill_id: number }>('bills/notify/update', {
  as: 'form',
});

export const GENERATED_BILLS_LIST_URL = post<BillFilter, ListResponse<ListedBill>>('bills/generate', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const GENERATED_BILLS_ST_URL = post<{ generate_bill_id: number }, ApiResponse & { bill_st?: BillStatistic[] }>(
  'bills/statistics',
  { as: 'form' },
);
export const GENERATED_BILLS_DELETE_URL = post<{ id: number; password?: string }>('bills/generate/delete');
/** `data` has the wings, and `wing_id` names the one to start with. */
export const DD_BILLS_URL = post<BulkDownload, ApiResponse & { data: Named[]; wing_id?: number; bills?: Named[] }>(
  'bills/dd/lists',
);
export const DOWNLOAD_BILLS_URL = download('download/bills', [
  'token',
  'start_date',
  'end_date',
  'is_regular',
  'wing_id',
  'bill_id',
  'month',
  'year',
]);
export const BILLS_DOWNLOAD_ALL_URL = download('bills/download/all/pdf', ['token', 'month', 'year']);
