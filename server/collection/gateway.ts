import { dayOf, zonedClock } from '../core/clock.ts';
import { Refusal } from '../core/refusal.ts';
import type { Settings } from '../core/settings.ts';
import type { Society } from '../core/society/records.ts';

/** The client of the card gateway's API. Amounts are paise. */

const gatewayOrigin = 'https://api.razorpay.com';
const currency = 'INR';

export type OrderPayment = {
  id: string;
  order_id: string;
  amount: number | string;
  currency: string;
  status: 'created' | 'authorized' | 'captured' | 'refunded' | 'failed';
  method: string;
  error_description?: string | null;
  /** When the payer paid, in seconds since 1970. */
  created_at: number;
};

/** What the gateway says of an order. While it is `undecided`, the payer's money may be on its way. */
export type Verdict =
  | { is: 'paid'; txn_ref: string; transfer_kind: string; date: string }
  | { is: 'unpaid'; reason: string }
  | { is: 'undecided' };

const methodNames: Record<string, string> = { card: 'Card', upi: 'UPI', netbanking: 'Net Banking' };

/** The gateway with the society's account there, or nothing if it has none. `patience` is in ms, for all calls together. */
export function gatewayOf(settings: Settings, society: Society, patience = 15_000) {
  const { practiceGateway, gatewayAccounts, timeZone } = settings;
  const account = practiceGateway?.account ?? gatewayAccounts?.[society.code];
  if (!account) return undefined;
  const authorization = `Basic ${btoa(`${account.key_id}:${account.key_secret}`)}`;
  const deadline = Date.now() + patience;

  async function request<Result>(path: string, body?: object): Promise<Result> {
    const signal = AbortSignal.timeout(Math.max(deadline - Date.now(), 0));
    const response = await (practiceGateway?.fetch ?? fetch)(
      new Request(`${gatewayOrigin}/v1/${path}`, {
        method: body ? 'POST' : 'GET',
        headers: { authorization, 'content-type': 'application/json' },
        body: body && JSON.stringify(body),
        signal,
      }),
    );
    const result = await response.json();
    if (!response.ok) throw new Error(`${response.status} ${result.error?.description ?? ''}`);
    return result;
  }
  const warn = (error: Error) => console.warn(`The card gateway failed for society ${society.id}: ${error.message}`);

  /** Returns the order's id. An order charges nothing. */
  async function createOrder(amount: number, receipt: string) {
    const order = await request<{ id: string }>('orders', { amount, currency, receipt }).catch(warn);
    if (!order?.id)
      throw new Refusal(
        "The payment gateway can't take this payment right now. Nothing was charged. Please try later.",
      );
    return order.id;
  }

  async function verdictOn(order_id: string, amount: number): Promise<Verdict> {
    const { items } = await request<{ items: OrderPayment[] }>(`orders/${encodeURIComponent(order_id)}/payments`);
    const exact = items.filter(
      one => one.order_id === order_id && Number(one.amount) === amount && one.currency === currency,
    );
    let payment = exact.find(one => one.status === 'captured') ?? exact.find(one => one.status === 'authorized');
    if (payment?.status === 'authorized') {
      const path = `payments/${encodeURIComponent(payment.id)}`;
      // The gateway, or another request of ours, may have captured it in the meantime.
      payment = await request<OrderPayment>(`${path}/capture`, { amount, currency }).catch(() =>
        request<OrderPayment>(path),
      );
    }
    if (payment?.status === 'captured') {
      const { id, method, created_at } = payment;
      const date = dayOf(zonedClock(() => new Date(created_at * 1000), timeZone)());
      return { is: 'paid', txn_ref: id, transfer_kind: methodNames[method] ?? 'Online', date };
    }
    // Somebody has paid and gets no receipt, so whoever runs the server must hear of it.
    const odd = items.find(({ status }) => status === 'captured');
    if (odd) throw new Error(`Payment ${odd.id} differs from its order ${order_id}, and was not credited.`);
    if (items.some(({ status }) => status !== 'failed' && status !== 'refunded')) return { is: 'undecided' };
    return { is: 'unpaid', reason: items[0]?.error_description ?? '' };
  }

  return {
    key_id: account.key_id,
    createOrder,
    /** Captures a payment that is only authorized. Returns nothing when the gateway gives no answer. */
    ask: (order_id: string, amount: number) => verdictOn(order_id, amount).catch(error => void warn(error)),
  };
}
