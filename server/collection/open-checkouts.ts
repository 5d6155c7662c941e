import type { MemberCall, ReadOnly, Work } from '../core/requests/answer.ts';
import { dailyJob } from '../core/requests/jobs.ts';
import type { Settings } from '../core/settings.ts';
import { Societies, type Society } from '../core/society/records.ts';
import { finishCheckout, markAsked } from '../money/checkouts.ts';
import { notifyOfPayment } from '../money/notices.ts';
import { isWatched } from '../money/standing.ts';
import { Vouchers, type Checkout } from '../money/tables.ts';
import { gatewayOf, type Verdict } from './gateway.ts';

/** A payment is credited even if the app never reports it: the server asks the gateway by itself. */

export type Asked = { checkout: Checkout; verdict?: Verdict };

export const askAbout = async (
  { settings, society }: { settings: Settings; society: Society },
  checkout: Checkout,
  patience?: number,
): Promise<Asked> => ({
  checkout,
  verdict: await gatewayOf(settings, society, patience)?.ask(checkout.order_ref, checkout.amount),
});

/** Makes a receipt for each checkout that the gateway has confirmed, unless it has one by now. */
export function creditConfirmed(work: Work & { society: Society }, asked: readonly Asked[]) {
  for (const { checkout, verdict } of asked) {
    if (verdict?.is === 'unpaid') markAsked(work, checkout);
    if (verdict?.is !== 'paid') continue;
    const { txn_ref, transfer_kind, date } = verdict;
    const receipt_id = finishCheckout(work, checkout.txn_id, { txn_ref, transfer_kind, date });
    if (receipt_id) notifyOfPayment(work, work.db.get(Vouchers, receipt_id));
  }
}

/** The `prepare` of a resident's balances; the handler passes its result to `creditConfirmed`. It waits 3 s at most. */
export function askAboutOpenCheckouts(call: ReadOnly<MemberCall>) {
  const open = call.db.all<Checkout>`
    select * from checkouts where unit_id = ${call.member.unit_id} and ${isWatched(call.today)} order by id desc limit 5`;
  return Promise.all(open.map(checkout => askAbout(call, checkout, 3000)));
}

dailyJob('ask the gateway about open checkouts', async ({ db, today, transaction }) => {
  const settings = transaction(work => work.settings);
  for (const checkout of db.all<Checkout>`select * from checkouts where ${isWatched(today)}`) {
    const society = db.get(Societies, checkout.society_id);
    const asked = await askAbout({ settings, society }, checkout);
    transaction(work => creditConfirmed({ ...work, society }, [asked]), society.id);
  }
});
