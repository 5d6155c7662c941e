import type { Trail } from '../trails.ts';

const paying = (...steps: string[]): Trail => ({
  role: 'user',
  from: 'UserBills',
  steps: ['Pay Now', ['Amount', '10'], 'Make Payment', ...steps],
});
const data = { payment_date: '2027-04-01', total_amount_paid: '10' };
const payment = { txn_id: 'T1', amount: '10.00', created_at: '2027-04-01 10:00:00' };

export const trails: Trail[] = [
  ...['Bank Transfer', 'Cheque', 'Card, UPI or Net Banking', 'ICICI', 'Easebuzz', 'Paytm'].map(way => paying(way)),
  {
    role: 'user',
    from: 'UserMobiKwik',
    params: () => ({ data, payment_mode: { id: 8, name: 'MobiKwik' }, unit: { consumer_id: 'C101' } }),
  },
  ...(['UserBillSuccess', 'UserBillError'] as const).map((from): Trail => ({
    role: 'user',
    from,
    params: () => ({ data: payment }),
  })),
];
