import { voucherKind } from '../../protocol/money/kinds.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { Accounts, Books, type Account, type Voucher } from '../money/tables.ts';
import { accountChoices } from '../money/vouchers.ts';

/** The expense register's form names neither a kind of voucher nor a book. Both follow from its two accounts. */

const kinds: number[] = [voucherKind.expense, voucherKind.income, voucherKind.journal];

export const isRegisterEntry = (body: { voucher_type_id: unknown; balancesheet_id: unknown }) =>
  !id(body.voucher_type_id) && !id(body.balancesheet_id);

/** With several books, each account is named with its own. */
export function registerChoices({ db, society }: MemberCall) {
  const books = db.findAll(Books, { society_id: society.id });
  const side = (name: 'from' | 'to') =>
    books.flatMap(book => {
      const accounts = kinds.flatMap(kind => accountChoices(db, book.id, kind)[name]);
      return [...new Map(accounts.map(account => [account.id, account])).values()].map(account =>
        books.length > 1 ? { ...account, name: `${account.name} (${book.name})` } : account,
      );
    });
  return { from: side('from'), to: side('to') };
}

/** The book and the kind of the voucher between these accounts. One that is edited keeps its kind if it can. */
export function placeOfEntry(
  { db, society }: MemberCall,
  { from_id, to_id }: { from_id: number; to_id: number },
  before?: Voucher,
) {
  const from = db.find(Accounts, { id: from_id, society_id: society.id });
  if (!from) throw new Refusal('From Account: please choose one of the list.');
  const has = (accounts: Account[], wanted: number) => accounts.some(account => account.id === wanted);
  const kind = [before?.kind ?? kinds[0], ...kinds].find(kind => {
    const choices = accountChoices(db, from.book_id, kind, before);
    return has(choices.from, from.id) && has(choices.to, to_id);
  });
  if (!kind) throw new Refusal('To Account: please choose one that suits From Account, of the same balance sheet.');
  return { book_id: from.book_id, kind };
}
