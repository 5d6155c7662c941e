import { table, types } from '../core/database/schema.ts';
import { Societies } from '../core/society/records.ts';

const { id, text, of } = types;

export const BankDetails = table(
  'bank_details',
  {
    id,
    society_id: of(Societies),
    name: text,
    upi_id: text,
    account_name: text,
    account_no: text,
    ifsc_code: text,
    address: text,
  },
  { indexes: ['society_id'] },
);
