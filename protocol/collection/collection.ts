import { download, post, type ApiResponse, type DataResponse } from '../endpoint.ts';
import type { BillingContact, GeneratedBill, UnitBalances, UnitInvoice } from '../money/records.ts';
import type { Named } from '../options.ts';
import type { ByUnit, UnitEntry, ViewData } from '../unit-status.ts';
import type { SentWing, UnitLegend } from '../units.ts';
import type { UnitMoney } from './invoices.ts';
import type { PaymentAccount, ReceivedMoney } from './received-money.ts';

/** `receiptArr` and `advancedArr` cover all wings. */
export type MoneyGrid = Pick<ViewData, 'receiptArr' | 'advancedArr'> & {
  wings: SentWing[];
  legend: UnitLegend[];
  bills: ByUnit<UnitEntry>;
};

/** A metered line of a bill. */
export type VariableItem = Named & { bill_type_item_id: number };

/** `bills` holds the invoices of the wing that was asked for, or of the first. `bill` is the bill as it is now. */
type BillGrid = MoneyGrid & { variable_items: VariableItem[]; bill?: GeneratedBill };

/** `bills` holds the units that owe something, each with its own `id`. */
type DuesGrid = MoneyGrid & { generated_bills?: Named[] };

export const BILL_TYPE_PAID_LIST_URL = post<
  { generate_bill_id: number; wing_id: number | string },
  DataResponse<BillGrid>
>('bills', { roles: ['admin', 'user'], as: 'form' });
/** `selectedItems` narrows the dues to these bills. */
export const BILL_COLLECTION_LIST_URL = post<{ selectedItems?: number[] }, DataResponse<DuesGrid>>(
  'bills/collections',
  { roles: ['admin', 'user'] },
);
export const BILL_OVERDUES_LIST_URL = post<{}, DataResponse<DuesGrid>>('bills/overdues', { as: 'form' });

/** A bill's unpaid invoices, its missing readings, or all dues. */
export const reminderTypes = ['bill', 'meter', 'bill_all'] as const;
export type Reminder = { generate_bill_id?: number; reminder_type: (typeof reminderTypes)[number] };
export const BILL_REMINDER_URL = post<Reminder, ApiResponse>('bills/reminder', { as: 'form' });

/** A unit's unpaid invoices. Residents get none of the optional fields. */
type UnitBills = DataResponse<UnitInvoice[]> &
  UnitBalances &
  Partial<UnitMoney> & {
    billing_details: BillingContact;
    /** What is due on the listed invoices, and the part of it that is penalty. */
    total_amount?: string;
    total_penalty_amount?: string;
    is_due?: number;
    /** Despite its name, the accounts that can receive a payment. */
    balancesheets?: PaymentAccount[];
    /** 1: the invoices belong to several books. */
    is_multiple_bc?: number;
  };
export const BILL_UNIT_LIST = post<{ id: number }, UnitBills>('bills/unit', { roles: ['admin', 'user'] });

type UnitHistory = ApiResponse &
  UnitBalances & { unpaid: UnitInvoice[]; paid: UnitInvoice[]; unpaid_message: string; paid_message: string };
export const BILL_UNIT_HISTORY_LIST = post<{ type: 'history'; id: number }, UnitHistory>('bills/unit/history');

/** Without an account in `payment_method`, only the wallet pays. */
export type MakePaidForm = ReceivedMoney & { exclude_penalty: number };

/** `partial_amount` and `total_amount` tell what was due on the screen. A request for another amount is outdated. */
type PayOne = { id: number; partial_amount: number; penalty_amount: number; start_date: ''; end_date: '' };
/** `billArr` has "md" and an invoice's id, with 1 for those to pay. `type` is the id that was ticked or unticked last. */
type PayAll = { unit_id: number; total_amount?: string; billArr: Record<string, number>; type?: number };
export const BILL_MAKE_PAID_URL = post<MakePaidForm & PayOne, ApiResponse>('bills/make/paid', {
  roles: ['admin', 'user'],
});
export const BILL_MAKE_PAID_ALL_URL = post<MakePaidForm & PayAll, ApiResponse>('bills/make/paid/all');

export const paymentDecision = { accept: 2, reject: 5 } as const;

/** The committee's decision on the waiting payment with this `id`. `payment_method` is the account. */
export type PaymentDecision = {
  id: number;
  status_id: number;
  /** As it was shown. */
  amount?: string;
  payment_method?: number | string;
  payment_date: string;
  payment_notes?: string;
  is_bill_settlement: number;
  reject_reason_id: number | string;
};
export const BILL_STATUS_UPDATE_URL = post<PaymentDecision, ApiResponse>('bill/update/status');

export const BILL_PDF_DOWNLOAD_UNIT_ALL_URL = download('bill/download/unit/all/pdf', ['token', 'id']);
export const BILLS_PDF_DOWNLOAD_UNIT_URL = download('bills/download/unit/pdf', ['unit_id', 'token']);
export const BILLS_PDF_DOWNLOAD_UNIT_ALL_URL = download('bills/download/unit/all/pdf', [
  'token',
  'start_date',
  'end_date',
  'is_regular',
  'wing_id',
  'bill_id',
]);
export const BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL = download('download/defaulter/excel', ['token', 'bill_id']);
