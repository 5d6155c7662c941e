import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import { request, type Trail } from '../trails.ts';

const notified = (word: string) => async () => {
  const { unpaid } = await request('user', BILLS_URL, { month: '0', year: '0' });
  return { data: unpaid.find(({ name }) => name.includes(word)) };
};

export const trails: Trail[] = [
  { role: 'user', from: 'UserBills', steps: [/^Water/, 'Add Reading'] },
  { role: 'user', from: 'UserInvoice', params: notified('Maintenance'), steps: [] },
  { role: 'user', from: 'UserInvoiceVariable', params: notified('Water'), steps: [] },
];
