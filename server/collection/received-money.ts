import type { ReceivedMoney } from '../../protocol/collection/received-money.ts';
import { paymentMode } from '../../protocol/money/kinds.ts';
import { fullName } from '../../protocol/values.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { choice, date, id, text } from '../core/requests/read.ts';
import { amount } from '../money/amounts.ts';
import type { PaymentFields } from '../money/payments.ts';

/**
 * Reads a form that records money, for `receive`, `refund` and `editReceipt`. They check the account, and drop the mode
 * and the cheque where these don't apply. An edit should keep the receipt's own `payment_notes`, and its `authorsOf`.
 */
export function readReceivedMoney({ body, member }: MemberCall<ReceivedMoney>) {
  return {
    amount: amount(body.total_amount_paid),
    date: date(body.payment_date, 'Payment Date'),
    accountId: id(body.payment_method),
    details: {
      mode: id(body.payment_mode_id) && choice(body.payment_mode_id, Object.values(paymentMode), 'Payment mode'),
      bank_name: text(body.bank_name, 'Bank Name', 100),
      cheque_number: text(body.cheque_number, 'Cheque No.', 40),
      custom_number: text(body.custom_receipt, 'Custom Voucher No.', 40),
      notes: text(body.receipt_notes, 'Payment Notes'),
      payment_notes: text(body.payment_notes, 'Note'),
      created_by: fullName(member),
    },
  } satisfies PaymentFields;
}
