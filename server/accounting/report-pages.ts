import type { ReportRequest } from '../../protocol/accounting/reports.ts';
import { format_date } from '../../protocol/dates.ts';
import type { Page } from '../core/documents/documents.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { choice, date, id, required } from '../core/requests/read.ts';
import { own } from '../core/requests/rights.ts';
import { Accounts, Books, type Book } from '../money/tables.ts';

/** The book and the period that a report is asked for. */
export function readReport(call: MemberCall<ReportRequest>) {
  const { start_date, end_date, balancesheet_id } = call.body;
  const book = own(call, Books, balancesheet_id);
  const day = (value: unknown, label: string) => required(date(value, label), label);
  const period = { from: day(start_date, 'The start date'), to: day(end_date, 'The end date') };
  if (period.to < period.from) throw new Refusal('The end date must not be before the start date.');
  return { book, period };
}

export type Report = ReturnType<typeof readReport>;

export const reportPage = (
  { society, now }: MemberCall,
  title: string,
  { book, period }: Report,
  body: Page['body'],
): Page => ({
  society,
  title,
  facts: {
    Book: book.name,
    Period: `${format_date(period.from)} to ${format_date(period.to)}`,
    Basis: 'Cash (bills count when paid)',
    'Prepared On': { date: now },
    'Registration No.': society.register_no,
  },
  body,
});

/** The book's accounts of a group, and the ids of those that the request asks for: one, or all. */
export function readAccounts({ db, body }: MemberCall<{ ledger_account_id: string }>, book: Book, group_id: number) {
  const offered = db.findAll(Accounts, { book_id: book.id, group_id });
  const ids = offered.map(account => account.id);
  return { offered, ids: id(body.ledger_account_id) ? [choice(body.ledger_account_id, ids, 'Select Ledger')] : ids };
}
