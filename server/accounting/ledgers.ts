import {
  LEDGER_ACCOUNT_DELETE_URL,
  LEDGER_ACCOUNT_LIST_URL,
  LEDGER_ACCOUNT_SAVE_URL,
  LEDGER_OPENING_BALANCE_LIST_URL,
  openingKey,
  SAVE_LEDGER_OPENING_BALANCE_LIST_URL,
} from '../../protocol/accounting/ledgers.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { outdated } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { date, integer, record, required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, merged, versionOf } from '../core/requests/versions.ts';
import { amount, money } from '../money/amounts.ts';
import { accountsOf, deleteAccount, saveAccount, setOpening } from '../money/books.ts';
import { isMemberAccount, natureOf } from '../money/chart.ts';
import { moneyColors } from '../money/receipt-records.ts';
import { accountBalances, balanceSheet, type AccountAmount } from '../money/reports.ts';
import { Accounts, Books, type Account } from '../money/tables.ts';
import { accountRecord, groupChoices } from './book-records.ts';

/** What the society has or has earned is green, what it has spent or overdrawn red. Its funds are neither. */
function colorOf(account: AccountAmount) {
  const nature = natureOf(account);
  if (!account.amount || nature === 'liability') return moneyColors.neutral;
  const isGood = nature === 'expense' ? account.amount < 0 : account.amount > 0;
  return isGood ? moneyColors.credit : moneyColors.debit;
}

const message = 'No ledger accounts yet.';

answer('admin', LEDGER_ACCOUNT_LIST_URL, { permission: adminMay.seeLedgerAccounts }, call => {
  const { db, body } = call;
  const balances = accountBalances(db, own(call, Books, body.balancesheet_id), date(body.filter_date, 'The date'));
  const data = groupChoices
    .map(group => ({
      ...group,
      accounts: balances
        .filter(({ group_id }) => group_id === group.id)
        .map(account => ({
          ...accountRecord(account),
          current_amount: money(account.amount),
          color: colorOf(account),
        })),
    }))
    .filter(({ accounts }) => accounts.length);
  return { total: data.length, data, categories: groupChoices, message };
});

const mayWrite = [adminMay.addLedgerAccount, adminMay.editLedgerAccount] as const;

answer('admin', LEDGER_ACCOUNT_SAVE_URL, { permission: mayWrite }, call => {
  const { today, body } = call;
  const before = edited(call, Accounts, mayWrite);
  const fields = {
    name: required(body.name, 'Name', 100),
    group_id: integer(body.category_id, 'Ledger Group'),
    opening: amount(body.amount, 'Opening Balance', { isSigned: true }),
    opening_date: date(body.transaction_date, 'As on Date') || today,
    notes: text(body.notes, 'Note'),
  };
  const book = own(call, Books, before?.book_id ?? body.balancesheet_id);
  saveAccount(call, book, merged(call, before, fields), before);
  return { message: before ? 'Ledger account saved.' : 'Ledger account added.' };
});

answer('admin', LEDGER_ACCOUNT_DELETE_URL, { permission: adminMay.deleteLedgerAccount }, call => {
  const account = own(call, Accounts, call.body.id);
  deleteAccount(call, account);
  return { message: 'Ledger account deleted.' };
});

/** Each account's opening balance is a value of its own. */
const openingsOf = (accounts: readonly Account[]) =>
  Object.fromEntries(accounts.map(account => [openingKey(account), account.opening]));

const openingRights = { permission: adminMay.editOpeningBalances };

answer('admin', LEDGER_OPENING_BALANCE_LIST_URL, openingRights, call => {
  const book = own(call, Books, call.body.balancesheet_id);
  const accounts = accountsOf(call.db, book.id).filter(account => !isMemberAccount(account));
  const openings = openingsOf(accounts);
  return {
    total: accounts.length,
    data: accounts.map(accountRecord),
    version: versionOf(openings),
    message,
  };
});

answer('admin', SAVE_LEDGER_OPENING_BALANCE_LIST_URL, openingRights, call => {
  const { db, body } = call;
  const book = own(call, Books, body.balancesheet_id);
  const accounts = accountsOf(db, book.id);
  const posted: Record<string, number> = {};
  for (const [key, typed] of Object.entries(record(body.open_arr, 'The opening balances'))) {
    const account = accounts.find(one => openingKey(one) === key);
    if (!account) throw outdated('One of these ledger accounts no longer exists. Please open this page again.');
    posted[key] = amount(typed, account.name, { isSigned: true });
  }
  const nameOf = (key: string) => accounts.find(one => openingKey(one) === key)!.name;
  const changes = edits(call, openingsOf(accounts), posted, nameOf);
  for (const account of accounts) {
    const opening = changes[openingKey(account)];
    if (opening !== undefined) setOpening(call, account, opening);
  }
  const difference = balanceSheet(db, book).openingDifference;
  const hint = ` The two sides differ by Rs ${money(Math.abs(difference))}, which the balance sheet shows as a row of its own.`;
  return { message: `Opening balances saved.${difference ? hint : ''}` };
});
