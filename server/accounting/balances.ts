import {
  BALANCE_DELETE_URL,
  BALANCE_LIST_URL,
  BALANCE_SAVE_URL,
  RESIDENT_BALANCE_LIST_URL,
} from '../../protocol/accounting/balances.ts';
import { entryType } from '../../protocol/money/records.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { fullName } from '../../protocol/values.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { id, integer, text } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { money, positiveAmount } from '../money/amounts.ts';
import { authorsOf } from '../money/authors.ts';
import { Books } from '../money/tables.ts';
import { BalanceEntries } from './balance-entries.ts';
import { bookRecord } from './book-records.ts';

const currentBalance = ({ db, society }: MemberCall) =>
  money(
    db.value<number>`
      select sum(iif(type = ${entryType.credit}, amount, -amount)) from balance_entries where society_id = ${society.id}` ??
      0,
  );

answer('admin', BALANCE_LIST_URL, { permission: adminMay.seeBooks }, call => {
  const data = call.db
    .findAll(BalanceEntries, { society_id: call.society.id })
    .toReversed()
    .map(entry => ({
      id: entry.id,
      type: entry.type,
      amount: money(entry.amount),
      desc: entry.notes,
      name: entry.created_by,
      created_at: entry.created_at,
      version: versionOf(entry, ['type', 'amount', 'notes']),
    }));
  return { total: data.length, data, current_balance: currentBalance(call), message: 'No credits or debits yet.' };
});

answer('user', RESIDENT_BALANCE_LIST_URL, { permission: residentMay.seeBooks }, call => {
  const { db, society, body, today } = call;
  const year = integer(body.year, 'Year', 0, 9999);
  const month = integer(body.month, 'Month', 0, 12) || 12;
  // Dates compare as texts, so the 31st ends every month.
  const end = `${year}-${`${month}`.padStart(2, '0')}-31`;
  const data = db
    .findAll(Books, { society_id: society.id })
    .map(book => bookRecord(db, book, year && end < today ? end : today));
  return {
    total: data.length,
    data,
    current_balance: currentBalance(call),
    message: 'The society keeps no books here yet.',
  };
});

const changing = { permission: adminMay.editExpense };

answer('admin', BALANCE_SAVE_URL, changing, call => {
  const { db, society, member, body, now } = call;
  const before = id(body.id) ? own(call, BalanceEntries, body.id) : undefined;
  const type = Object.values(entryType).find(type => `${type}` === text(body.type));
  if (!type) throw new Refusal('Please choose Credit or Debit.');
  const entered = { type, amount: positiveAmount(body.amount), notes: text(body.desc, 'Notes') };
  const fields = merged(call, before, entered);
  if (before) db.update(BalanceEntries, before.id, { ...fields, created_by: authorsOf(call, before, fields) });
  else db.insert(BalanceEntries, { ...fields, society_id: society.id, created_by: fullName(member), created_at: now });
  return { message: before ? 'Entry saved.' : 'Entry added.' };
});

answer('admin', BALANCE_DELETE_URL, changing, call => {
  call.db.delete(BalanceEntries, own(call, BalanceEntries, call.body.id).id);
  return { message: 'Entry deleted.' };
});
