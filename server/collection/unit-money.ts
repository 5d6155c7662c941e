import type { UnitMoney } from '../../protocol/collection/invoices.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { unitBalances } from '../money/invoice-records.ts';
import { unitsThatHavePaid } from '../money/penalty.ts';
import { paymentModes, waitingRecordsOf } from '../money/receipt-records.ts';
import type { Reading } from '../money/standing.ts';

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

export const unitMoneyOf = (reading: Reading & Pick<MemberCall, 'member'>, unit_id: number): UnitMoney => ({
  ...unitBalances(reading, unit_id),
  has_paid: unitsThatHavePaid(reading, reading.member.society_id, unit_id).length,
  refunds_deposits: 1,
  uncleared_balance: waitingRecordsOf(reading, unit_id).map(payment => ({ ...payment, color: rowColor })),
  payment_mode: paymentModes,
  reject_reason: rejectReasons,
});
