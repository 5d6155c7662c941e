import { BILL_COLLECTION_LIST_URL, BILL_TYPE_PAID_LIST_URL } from '../../protocol/collection/collection.ts';
import { request, type Trail } from '../trails.ts';

/** The newest bill with this word in its name, as the lists of bills hand it on. */
const newest = (word: string) => async () => {
  const { generated_bills } = (await request('admin', BILL_COLLECTION_LIST_URL, {})).data;
  const { id } = generated_bills!.find(({ name }) => name.includes(word))!;
  const { bill } = (await request('admin', BILL_TYPE_PAID_LIST_URL, { generate_bill_id: id, wing_id: 0 })).data;
  return { data: bill, routeName: 'GeneratedBills' };
};

async function firstInvoice() {
  const { data } = await newest('Maintenance')();
  const { bills } = (await request('admin', BILL_TYPE_PAID_LIST_URL, { generate_bill_id: data!.id, wing_id: 0 })).data;
  return { data, floor_info: { id: Number(Object.keys(bills)[0].replace('unit_', '')) } };
}

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminBillPaid', params: newest('Maintenance'), steps: [/^302 /, 'Make Paid'] },
  { role: 'admin', from: 'AdminBillCollection', steps: [/^303 To approve/, /^Payment by UPI/, 'Accept'] },
  { role: 'admin', from: 'AdminBillsOverdue', params: newest('Maintenance'), steps: [/^302 /] },
  { role: 'admin', from: 'AdminBillsOverdue', params: newest('Water'), steps: [/^302 /] },
  { role: 'admin', from: 'AdminInvoiceGateway', params: firstInvoice, becomes: 'AdminInvoice' },
  { role: 'admin', from: 'AdminMemberList', steps: [/Owner/, 'Menu', 'Bill History', 'Paid'] },
  { role: 'user', from: 'UserBillCollection', steps: [/^302 /] },
];
