import { PAYMENT_RECEIPT } from '../../protocol/collection/receipts.ts';
import { testZone } from '../../server/testing-zone.ts';
import { oldestBill, request, type Trail } from '../trails.ts';

const from = { role: 'admin', from: 'AdminGeneratedBills' } as const;
const newBill = async () => {
  const data = await oldestBill();
  const [{ unit_id }] = (
    await request('admin', PAYMENT_RECEIPT, { start_date: '', end_date: '', ledger_account_id: 0 })
  ).data;
  return { data, balancesheet_id: data.balancesheet_id, unit_details: { id: unit_id } };
};
/** In a month's first days the list has last month's water bill too, whose readings are all entered. */
const water = new RegExp(`^Water ${new Date().toLocaleString('en', { month: 'long', timeZone: testZone })}`);

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminBillsIndex', steps: [/^Print Bills/] },
  { ...from, steps: [/^Maintenance/, 'Menu', 'Statistics'] },
  { ...from, steps: [water, 'Update Reading', 'Add Reading'] },
  { ...from, steps: [water, /^302 /, 'Add Reading'] },
  { ...from, steps: [water, /^302 /, 'Menu', 'Edit', 'Edit Water'] },
  { role: 'admin', from: 'AdminBillView', params: () => ({ data: { previous_reading: 387, unit: 402 } }) },
  { role: 'admin', from: 'AdminBillUnitNew', params: newBill, steps: ['Add Bill Item', /^Water/] },
];
