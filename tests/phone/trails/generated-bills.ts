import { testZone } from '../../../server/testing-zone.ts';
import type { Trail } from '../../trails.ts';

const from = { role: 'admin', from: 'AdminGeneratedBills' } as const;
const newBill = () => ({ data: { id: 1 }, balancesheet_id: 1, unit_details: { id: 1 } });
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
