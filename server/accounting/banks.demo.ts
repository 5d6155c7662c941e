import type { Demo } from '../scenarios/demo.ts';
import { BankDetails } from './bank-records.ts';

export default function banks({ db, meadows }: Demo) {
  db.insert(BankDetails, {
    society_id: meadows.id,
    name: 'City Co-operative Bank',
    upi_id: 'greenmeadows@example',
    account_name: meadows.name,
    account_no: '000123456789',
    ifsc_code: 'DEMO0001234',
    address: 'Station Road Branch\nPune 411001',
  });
}
