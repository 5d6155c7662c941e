import type { Trail } from '../phone.ts';

const paying = (...steps: string[]): Trail => ({
  role: 'user',
  from: 'UserBills',
  steps: ['Pay Now', ['Amount', '10'], 'Make Payment', ...steps],
});
const data = { payment_date: '2027-04-01', total_amount_paid: '10' };

export const trails: Trail[] = [
  ...['Bank Transfer', 'ICICI', 'Easebuzz', 'Paytm'].map(way => paying(way)),
  {
    role: 'user',
    from: 'UserMobiKwik',
    params: async () => ({ data, payment_mode: { id: 8, name: 'MobiKwik' }, unit: { consumer_id: 'C101' } }),
  },
  { role: 'user', from: 'UserBillError', params: async () => ({ data: { txn_id: 'T1', amount: '10.00' } }) },
  paying('Card, UPI or Net Banking'),
];
