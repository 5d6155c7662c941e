import { format_date } from '../../protocol/dates.ts';
import { receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { fullName } from '../../protocol/values.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { anyOf, sql, when } from '../core/database/sql.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { unitLabel } from '../core/society/layout.ts';
import { money } from './amounts.ts';
import { notifyOfInvoices, tellOfDues, type Sender } from './notices.ts';
import { receiptNumber } from './receipt-records.ts';
import { unspentOf, unspentReceiptsOf } from './settling.ts';
import { dues, standings } from './standing.ts';
import { Bills, Vouchers, type Voucher } from './tables.ts';

/** What a correction is about: an invoice, a whole bill, or a receipt or refund as it was before. */
export type About = { unit_id?: number | null; bill_id?: number; receipt?: Voucher };
export type Corrector = Sender & Pick<MemberCall, 'member'>;

/** What has become of a receipt or a refund, and who did it, so that nobody takes a cheque that bounced for paid. */
function receiptNews({ db, member }: Corrector, before?: Voucher) {
  if (before?.status !== receiptStatus.approved) return;
  const what = before.kind === voucherKind.refund ? 'Refund' : 'Receipt';
  const news = (done: string, to = '') => ({
    subject: `${what} ${done}`,
    text: `${what} ${receiptNumber(before)} of Rs ${money(before.amount)} was ${done} by ${fullName(member)}${to}. `,
  });
  const after = db.find(Vouchers, { id: before.id });
  if (!after) return news('withdrawn');
  const changes = [
    after.amount !== before.amount && `Rs ${money(after.amount)}`,
    after.date !== before.date && format_date(after.date),
  ].filter(Boolean);
  return changes.length ? news('corrected', ` to ${changes.join(' of ')}`) : undefined;
}

/** What a unit owes, if anything, and what is in its wallet. */
function duesText(db: ReadOnlyDatabase, unit_id: number, owed?: ReturnType<typeof dues>[number]) {
  const label = unitLabel(db, unit_id);
  const balance = unspentOf(unspentReceiptsOf(db, unit_id));
  const wallet = balance ? ` Rs ${money(balance)} is in your wallet.` : '';
  if (!owed) return `${label}: nothing is due.${wallet}`;
  const part = owed.dueFrom === owed.dueUntil ? '' : ', the first part';
  return `${label}: Rs ${money(owed.due)} is due${part} by ${format_date(owed.dueFrom)}.${wallet}`;
}

/**
 * Notes what units have been asked for before a correction. The function that it returns then tells each of them once what
 * is due now: of a bill that is new to them, or has all its readings now, and else where their dues or their wallet have
 * changed, or a receipt was. Nobody hears of a bill before its members are notified of it.
 */
export function noteDues(sender: Corrector, { unit_id, bill_id = 0, receipt }: About) {
  const { db, society } = sender;
  const bill = db.find(Bills, { id: bill_id });
  const ofUnit = when(unit_id, sql`and unit_id = ${unit_id ?? 0}`);
  const asked = () => {
    const known = db.findAll(Bills, { society_id: society.id, is_notified: 1 }).map(({ id }) => id);
    return new Map(dues(sender, society.id, known, ofUnit).map(row => [row.unit_id, row]));
  };
  const invoicesOfBill = () =>
    db.all<{ id: number; isReady: number }>`
      select id, ready_on != '' as isReady from invoices where bill_id = ${bill_id} ${ofUnit}`;
  const askedBefore = asked();
  const readyBefore = new Map(invoicesOfBill().map(({ id, isReady }) => [id, isReady]));

  return (withOtherWallet: readonly number[]) => {
    // A bill that nobody has heard of yet is no news, but what it does to the others is.
    const isNews = !bill || !!bill.is_notified;
    const newIds = invoicesOfBill()
      .filter(({ id, isReady }) => !readyBefore.has(id) || (isReady && !readyBefore.get(id)))
      .map(({ id }) => id);
    const invoices = isNews && newIds.length ? standings(sender, sql`id in ${anyOf(newIds)}`) : [];
    if (invoices.length) notifyOfInvoices(sender, db.get(Bills, bill_id), invoices, 'issued');

    const askedNow = asked();
    const isAskedOtherwise = (id: number) => JSON.stringify(askedNow.get(id)) !== JSON.stringify(askedBefore.get(id));
    const news = receiptNews(sender, receipt);
    const concerned = new Set([...askedBefore.keys(), ...askedNow.keys()].filter(isAskedOtherwise));
    if (isNews) for (const id of withOtherWallet) concerned.add(id);
    if (news) concerned.add(unit_id!);
    for (const invoice of invoices) concerned.delete(invoice.unit_id);
    const messages = [...concerned].map(id => ({
      unit_id: id,
      message: `${news?.text ?? ''}${duesText(db, id, askedNow.get(id))}`,
    }));
    if (messages.length) tellOfDues(sender, news?.subject ?? 'Your dues have changed', messages);
  };
}
