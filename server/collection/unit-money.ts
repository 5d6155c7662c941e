import type { UnitMoney } from '../../protocol/collection/invoices.ts';
import { unitBalances, type Viewing } from '../money/invoice-records.ts';
import { unitsThatHavePaid } from '../money/penalty.ts';
import { paymentModes, waitingRecordsOf } from '../money/receipt-records.ts';

export const rejectReasons = [
  { id: 1, name: 'The money has not reached our account' },
  { id: 2, name: 'The cheque has bounced' },
  { id: 3, name: 'The amount is not right' },
  { id: 4, name: 'The proof of payment is not readable' },
  { id: 5, name: 'This payment was recorded already' },
  { id: 6, name: 'Another reason' },
];

/** The app fills a waiting payment's row with its `color`, under dark text. */
const rowColor = '#FFF4DF';

export const unitMoneyOf = (viewing: Viewing, unit_id: number): UnitMoney => ({
  ...unitBalances(viewing, unit_id),
  has_paid: unitsThatHavePaid(viewing, viewing.member.society_id, unit_id).length,
  refunds_deposits: 1,
  uncleared_balance: waitingRecordsOf(viewing, unit_id).map(payment => ({ ...payment, color: rowColor })),
  payment_mode: paymentModes,
  reject_reason: rejectReasons,
});
