import { format_date } from '../../protocol/dates.ts';
import { receiptStatus, voucherKind } from '../../protocol/money/kinds.ts';
import { fullName } from '../../protocol/values.ts';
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
  const ready = () =>
    db.all<{ id: number; isReady: number }>`
      select id, ready_on != '' as isReady from invoices where bill_id = ${bill_id} ${ofUnit}`;
  const askedBefore = asked();
  const readyBefore = new Map(ready().map(({ id, isReady }) => [id, isReady]));

  return (withOtherWallet: readonly number[]) => {
    // A bill that nobody has heard of yet is no news, but what it does to the others is.
    const isNews = !bill || !!bill.is_notified;
    const newIds = ready().filter(({ id, isReady }) => isNews && (readyBefore.get(id) ?? -1) < isReady);
    const invoices = newIds.length ? standings(sender, sql`id in ${anyOf(newIds.map(({ id }) => id))}`) : [];
    if (invoices.length) notifyOfInvoices(sender, db.get(Bills, bill_id), invoices, 'issued');

    const askedNow = asked();
    const stateOf = (from: typeof askedNow, id: number) => JSON.stringify(from.get(id));
    const changed = [...new Set([...askedBefore.keys(), ...askedNow.keys()])].filter(
      id => stateOf(askedBefore, id) !== stateOf(askedNow, id),
    );
    const told = new Set(invoices.map(invoice => invoice.unit_id));
    const news = receiptNews(sender, receipt);
    const concerned = [...changed, ...(isNews ? withOtherWallet : []), ...(news ? [unit_id!] : [])];
    const messages = [...new Set(concerned).difference(told)].map(id => {
      const { due = 0, dueFrom = '', dueUntil = '' } = askedNow.get(id) ?? {};
      const by = `${dueFrom === dueUntil ? '' : ', the first part'} by ${format_date(dueFrom)}`;
      const balance = unspentOf(unspentReceiptsOf(db, id));
      const wallet = balance ? ` Rs ${money(balance)} is in your wallet.` : '';
      const message = `${news?.text ?? ''}${unitLabel(db, id)}: ${due ? `Rs ${money(due)} is due${by}` : 'nothing is due'}.${wallet}`;
      return { unit_id: id, message };
    });
    if (messages.length) tellOfDues(sender, news?.subject ?? 'Your dues have changed', messages);
  };
}
