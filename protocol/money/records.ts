import { paise, same } from '../values.ts';
import { penaltyOccurrence, penaltyType } from './kinds.ts';

/** The records that billing, collection and the residents' screens share. Amounts are texts such as "1200.00". */

export type BillingContact = {
  unit_id: number;
  /** The unit's name, "A 101". */
  show_number: string;
  billing_name: string;
  country_code_billing?: string;
  billing_mobile: string;
  billing_email: string;
  /** The file name of the payer's picture. */
  image: string;
};

export type UnitBalances = {
  total_due: string;
  total_user_balance: string;
  total_user_deposit: string;
  total_amount_pending_approval: string;
};

export type PenaltyFields = {
  penalty_type_id: number | string;
  /** An amount or a percentage. */
  penalty: string;
  penalty_time: number | string;
  penalty_days: number | string;
};

export function penaltySentence({ penalty_type_id, penalty, penalty_time, penalty_days }: PenaltyFields) {
  const step = same(penalty_type_id, penaltyType.fixed) ? `Rs ${penalty}` : `${penalty}%`;
  const first = `Penalty of ${step} will be applied after due date`;
  return same(penalty_time, penaltyOccurrence.once)
    ? first
    : `${first} + ${step} after every ${penalty_days} days of due date`;
}

export type GeneratedBill = PenaltyFields & {
  id: number;
  name: string;
  desc: string;
  is_regular: number;
  balancesheet_id: number;
  start_date: string;
  end_date: string;
  invoice_date: string;
  due_date: string;
  /** A regular bill's wings, joined by commas. */
  wing_id: string;
  is_penalty: number;
  penalty_msg: string;
  penalty_ledger_account_id: number | '';
  is_tax: number;
  tax: string;
  tax_desc: string;
  tax_ledger_account_id: number | '';
  is_advanced_settlement: number;
  /** 1 once the members were notified. */
  notify_member: number;
  /** Who generated it. */
  member_name: string;
  created_at: string;
  may_change?: number;
};

/** One unit's bill. */
export type UnitInvoice = BillingContact & {
  id: number;
  generate_bill_id: number;
  wing_id: number;
  balancesheet_id: number;
  balancesheet_name: string;
  /** The invoice's number, under both of its names; so is the bill's name. */
  show_invoice_id: string;
  invoice_id: string;
  name: string;
  bill_type_name: string;
  interval_text: string;
  /** The invoice date. */
  created_at: string;
  due_date: string;
  /** Days past the due date, negative before it. */
  number_of_days: number;
  status_id: number;
  notes: string;
  member_notes: string;
  /** Whom it was made out to, who may have moved away since. */
  member_name: string;
  is_penalty: number;
  penalty_msg: string;
  /** 1 while it is overdue. */
  is_due: number;
  /** With tax and penalty. */
  total_amount: string;
  /** What is still due, what was paid, and the part of the former that is penalty. */
  partial_amount: string;
  partial_paid_amount: string;
  penalty_amount: string;
  /**
   * The penalty while it still grows, for the committee: what has fallen on which day, and what is excluded or paid of it.
   * Other servers send none.
   */
  penalty_so_far?: { fallen: { date: string; amount: string }[]; less: string };
  /** Of the last payment. */
  payment_date: string;
  receiver_name: string;
};

/** What is due of a bill's penalty if the rest is paid on this date, in paise. It counts until the last payment. */
function penaltyOn(date: string, { penalty_amount, penalty_so_far, payment_date }: UnitInvoice) {
  if (!penalty_so_far) return paise(penalty_amount);
  const lastDay = date > payment_date ? date : payment_date;
  const fallen = penalty_so_far.fallen.filter(penalty => penalty.date <= lastDay);
  return Math.max(fallen.reduce((total, { amount }) => total + paise(amount), 0) - paise(penalty_so_far.less), 0);
}

/** What these bills ask for if they are paid on this date, and the part of it that is penalty, in paise. */
export function owedOn(date: string, bills: readonly UnitInvoice[]) {
  let due = 0;
  let penalty = 0;
  for (const bill of bills) {
    const asked = penaltyOn(date, bill);
    due += paise(bill.partial_amount) - paise(bill.penalty_amount) + asked;
    penalty += asked;
  }
  return { due, penalty };
}

/** A line of a unit's bill. A missing reading is the empty text; screens read the readings under two names each. */
export type UnitInvoiceItem = {
  id: number;
  /** 1 for tax and penalty, which follow from the other lines and can't be edited. */
  is_computed: number;
  user_bill_id: number;
  generate_bill_id: number;
  unit_id: number;
  show_number: string;
  balancesheet_id: number;
  bill_type_item_id: number;
  ledger_account_id: number;
  name: string;
  desc: string;
  member_notes: string;
  type: number;
  status_id: number;
  amount: string;
  total_amount: string;
  unit_price: string;
  previous_reading: number | '';
  previous_unit: number | '';
  current_reading: number | '';
  unit: number | '';
  is_demanged: number;
  is_minimum: number;
  minimum_amount: number;
  is_free: number;
  free_usage_amount: number;
  /** The file name of the meter's photo. */
  image: string;
};

/** What was paid on an invoice on one day. */
export type BillPayment = { id: number; payment_date: string; amount: string };

/** The `type` of a wallet's entry. */
export const entryType = { credit: 1, debit: 2 } as const;

/** A receipt, a refund or a waiting payment, as wallets and receipt lists show it. */
export type PaymentReceipt = BillingContact & {
  id: number;
  wing_id: number;
  balancesheet_id: number;
  voucher_type_id: number;
  type: number;
  name: string;
  voucher_text: string;
  receipt_number: string;
  amount: string;
  payment_date: string;
  /** A `receiptStatus`. `color` is the status's, `voucher_color` the amount's. */
  status_id: number;
  status_name: string;
  color: string;
  voucher_color: string;
  is_deposit: number;
  txn_id: string;
  txn_ref_id: string;
  ledger_account_id: number;
  ledger_account_name: string;
  /** Despite their names, the account's name and the `paymentMode`. */
  payment_mode: string;
  payment_method: number;
  payment_method_name: string;
  bank_name: string;
  cheque_number: string;
  custom_receipt: string;
  /** The payer's note, and the one of the committee's decision. */
  receipt_notes: string;
  payment_notes: string;
  receiver_name: string;
  reject_reason: string;
  receipt_image: string;
};

/** A receipt as a notification carries it. */
export type NotifiedReceipt = Pick<PaymentReceipt, 'id'> & Partial<PaymentReceipt>;

/** An entry of `uncleared_balance`. Here `payment_mode` is the `paymentMode`. */
export type WaitingPayment = Omit<PaymentReceipt, 'payment_mode'> & { payment_mode: number };
