import { BANK_DELETE_URL, BANK_LIST_URL, BANK_SAVE_URL } from '../../protocol/accounting/banks.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { BankDetails } from './bank-records.ts';

const bank = fixture('society', ({ db, society, tag }) =>
  db.insert(BankDetails, { society_id: society.id, name: `${tag} bank` }),
);

access('admin', BANK_LIST_URL, 138);
access('user', BANK_LIST_URL, 55);
access('admin', BANK_SAVE_URL, 138, { sample: ({ get }) => ({ id: get(bank), name: 'City Bank' }) });
access('admin', BANK_DELETE_URL, 138, { sample: ({ get }) => ({ id: get(bank) }) });
