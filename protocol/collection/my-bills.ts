import { post, type ApiResponse } from '../endpoint.ts';
import type { BillPayment, UnitBalances, UnitInvoice, UnitInvoiceItem } from '../money/records.ts';

/** A flag that is 0 hides its button; a missing one shows it. */
type Buttons = { [Name in 'visible_pay_now' | 'visible_wallet' | 'visible_statement']?: number | string };

export type MyBills = ApiResponse &
  UnitBalances &
  Buttons & { unpaid: UnitInvoice[]; paid: UnitInvoice[]; unpaid_message: string; paid_message: string };

/** An invoice as a notification carries it. Here `image` is the full address of the meter's photo. */
export type NotifiedInvoice = Partial<
  UnitInvoice & Pick<UnitInvoiceItem, 'previous_reading' | 'unit' | 'unit_price'> & { bill_payments: BillPayment[] }
>;

export const BILLS_URL = post<{ month: string; year: string }, MyBills>('bills', { roles: ['user'], as: 'form' });
