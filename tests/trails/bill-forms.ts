import { BILL_TYPE_NOT_REGULAR_LIST_URL } from '../../protocol/billing/bill-forms.ts';
import { oldestBill, request, type Trail } from '../trails.ts';

async function aSingleCharge() {
  const { data, category, wings, balancesheet } = await request('admin', BILL_TYPE_NOT_REGULAR_LIST_URL, {});
  return { data: data[0], category, wings, balancesheet };
}
const aBill = async () => ({ data: await oldestBill() });
const aSpecialBill = () => ({ data: { name: 'Remote', due_date: '2027-04-10' } });

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminBillTypes', steps: ['Update: Maintenance', 'Next'] },
  { role: 'admin', from: 'AdminBillTypes', steps: ['Draft', /^Create Bill: Painting/, 'Add Bill Item', /^Water/] },
  { role: 'admin', from: 'AdminBillTypeList', steps: ['Add BillType'] },
  { role: 'admin', from: 'AdminBillTypesNotRegular', steps: [/^Spare gate remote/] },
  { role: 'admin', from: 'AdminAdvancePayment', params: aSingleCharge, steps: ['Generate Bill'] },
  { role: 'admin', from: 'AdminGroupBillConfirmView', params: aSpecialBill },
  { role: 'admin', from: 'AdminBillDetailsView', params: aBill, steps: ['Edit'] },
  { role: 'admin', from: 'AdminGroupGeneratedBills', steps: [/^Second parking/, 'Menu', 'View Bill Details', 'Edit'] },
];
