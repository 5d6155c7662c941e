import { BANK_DELETE_URL, BANK_LIST_URL, BANK_SAVE_URL } from '../../protocol/accounting/banks.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { id, required, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { BankDetails } from './bank-records.ts';

const rights = { permission: adminMay.editBankDetails };

const formFields = ['name', 'upi_id', 'account_name', 'account_no', 'ifsc_code', 'address'] as const;

const banksOf = ({ db, society }: MemberCall) =>
  db.findAll(BankDetails, { society_id: society.id }).map(({ society_id: _, ...bank }) => bank);

answer('admin', BANK_LIST_URL, rights, call => {
  const data = banksOf(call).map(bank => withVersion(bank, formFields));
  return { total: data.length, data, message: 'No bank details yet. Add the account that members pay into.' };
});

answer('user', BANK_LIST_URL, { permission: residentMay.seeBankDetails }, call => {
  const data = banksOf(call);
  return { total: data.length, data, message: 'The committee has not shared any bank details yet.' };
});

/** Members send money by these values, so one that can't be right is refused. */
function shaped(value: unknown, label: string, shape: RegExp, expected: string) {
  const read = text(value, label, 100);
  if (read && !shape.test(read)) throw new Refusal(`${label} must ${expected}.`);
  return read;
}

answer('admin', BANK_SAVE_URL, rights, call => {
  const { db, society, body } = call;
  const before = id(body.id) ? own(call, BankDetails, body.id) : undefined;
  const fields = {
    name: required(body.name, 'Bank Name', 100),
    upi_id: shaped(body.upi_id, 'UPI Id', /^[^\s@]+@[^\s@]+$/, 'look like name@bank'),
    account_name: text(body.account_name, 'Account Name', 200),
    account_no: shaped(body.account_no, 'Account Number', /^[a-z\d /-]+$/i, 'have only digits and letters'),
    ifsc_code: shaped(
      body.ifsc_code,
      'IFSC Code',
      /^[a-z]{4}0[a-z\d]{6}$/i,
      'be four letters, a zero and six letters or digits',
    ).toUpperCase(),
    address: text(body.address, 'Address', 500),
  };
  if (before) db.update(BankDetails, before.id, edits(call, before, fields));
  else db.insert(BankDetails, { society_id: society.id, ...fields });
  return { message: before ? 'Bank details saved.' : 'Bank details added.' };
});

answer('admin', BANK_DELETE_URL, rights, call => {
  call.db.delete(BankDetails, own(call, BankDetails, call.body.id).id);
  return { message: 'Bank details deleted.' };
});
