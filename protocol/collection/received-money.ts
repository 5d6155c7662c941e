import { ledgerGroup, paymentMode } from '../money/kinds.ts';
import { same } from '../values.ts';

type Id = number | string;

/** A cash or bank account that a payment form offers; `category_id` is its `ledgerGroup`. */
export type PaymentAccount = { id: number; name: string; category_id: number };

/** The fields of every form that records money: Make Paid, an advance or deposit, a refund, the edit of a receipt. */
export type ReceivedMoney = {
  total_amount_paid: string;
  payment_date: string;
  /** Despite its name, the account. */
  payment_method?: Id;
  /** A `paymentMode`. */
  payment_mode_id?: Id;
  /** Only Make Paid asks for it. */
  is_cleared_cheque?: number;
  bank_name?: string;
  cheque_number?: string;
  custom_receipt?: string;
  /** Make Paid's note, and that of the other forms. */
  payment_notes?: string;
  receipt_notes?: string;
};

/** Only a bank account has a payment mode, and so only a bank account takes a cheque. */
export function askedFor({ payment_method, payment_mode_id }: ReceivedMoney, accounts: readonly PaymentAccount[]) {
  const mode = accounts.some(({ id, category_id }) => same(id, payment_method) && same(category_id, ledgerGroup.bank));
  return { mode, cheque: mode && same(payment_mode_id, paymentMode.cheque) };
}

/** The values to post: without those of the fields that a later choice has hidden. */
export function withoutHidden<Values extends ReceivedMoney>(
  values: Values,
  accounts: readonly PaymentAccount[],
): Values {
  const { mode, cheque } = askedFor(values, accounts);
  return {
    ...values,
    ...(!mode && { payment_mode_id: undefined }),
    ...(!cheque && { bank_name: undefined, cheque_number: undefined }),
    ...(!cheque && values.is_cleared_cheque === 0 && { is_cleared_cheque: 1 }),
  };
}
