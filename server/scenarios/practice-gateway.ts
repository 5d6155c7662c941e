import { randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import { basicAuth } from 'hono/basic-auth';
import type { OrderPayment } from '../collection/gateway.ts';
import type { PracticeGateway } from '../core/settings.ts';
import { money } from '../money/amounts.ts';

type Charge = { amount: number; currency: string };

const newId = (kind: string) => `${kind}_practice${randomBytes(8).toString('hex')}`;
const checkoutPath = (order_id: string) => `/practice-gateway/${order_id}`;
const refusal = (description: string) => Response.json({ error: { description } }, { status: 400 });

/** A gateway that only pretends, for the demo and the tests. It speaks the real one's API, and a restart empties it. */
export function openPracticeGateway() {
  const account = { key_id: 'practice', key_secret: newId('secret') };
  const orders = new Map<string, number>();
  const payments: OrderPayment[] = [];
  const paymentsOf = (order_id: string) => payments.filter(payment => payment.order_id === order_id);

  /** What a payer does in the checkout. `changes` make a payment that differs from the order. */
  function pay(order_id: string, changes: Partial<OrderPayment> = {}) {
    const payment = { id: newId('pay'), order_id, amount: orders.get(order_id)!, currency: 'INR', method: 'card' };
    payments.unshift({ ...payment, status: 'authorized', created_at: Math.floor(Date.now() / 1000), ...changes });
    return payment.id;
  }
  const page = (order_id: string) => checkoutPage(checkoutPath(order_id), orders.get(order_id)!);

  const app = new Hono()
    .use('/v1/*', basicAuth({ username: account.key_id, password: account.key_secret }))
    .post('/v1/orders', async context => {
      const id = newId('order');
      const order = await context.req.json<Charge>();
      orders.set(id, order.amount);
      return context.json({ ...order, id, status: 'created' });
    })
    .get('/v1/orders/:id/payments', context => context.json({ items: paymentsOf(context.req.param('id')) }))
    .get('/v1/payments/:id', context => context.json(payments.find(({ id }) => id === context.req.param('id'))))
    .post('/v1/payments/:id/capture', async context => {
      const { amount, currency } = await context.req.json<Charge>();
      const payment = payments.find(({ id }) => id === context.req.param('id'));
      if (payment?.status !== 'authorized') return refusal('Only an authorized payment can be captured.');
      if (amount !== payment.amount || currency !== payment.currency) return refusal('The amount differs.');
      return context.json(Object.assign(payment, { status: 'captured' }));
    })
    .use('/practice-gateway/:order/*', async (context, next) =>
      orders.has(context.req.param('order')) ? next() : refusal('There is no such order.'),
    )
    .get('/practice-gateway/:order', context => context.html(page(context.req.param('order'))))
    .post('/practice-gateway/:order/pay', context => {
      const order_id = context.req.param('order');
      const earlier = paymentsOf(order_id).find(({ status }) => status !== 'failed');
      return context.json({ razorpay_payment_id: earlier?.id ?? pay(order_id) });
    })
    .post('/practice-gateway/:order/fail', context => {
      const description = 'The practice bank has declined this payment.';
      pay(context.req.param('order'), { status: 'failed', error_description: description });
      return context.json({ code: 'BAD_REQUEST_ERROR', description });
    })
    .post('/practice-gateway/:order/cancel', context =>
      context.json({ code: 0, description: 'The payment was cancelled.' }),
    );

  const gateway: PracticeGateway = { account, fetch: async request => app.fetch(request), page, checkoutPath };
  return { ...gateway, pay, payments };
}

/** Posts the checkout's outcome, as JSON, to the app that shows it. */
const checkoutPage = (path: string, paise: number) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Practice gateway</title>
<style>
  body { max-width: 360px; margin: 0 auto; padding: 24px; font: 16px/1.4 system-ui, sans-serif; color: #22263A; background: #fff }
  h1 { font-size: 20px }
  .notice { padding: 12px; border-radius: 8px; background: #FFF4DF }
  .amount { font-size: 28px; font-weight: 600 }
  button { width: 100%; height: 48px; margin-bottom: 12px; border: 1px solid #5F6472; border-radius: 6px; font: inherit; color: inherit; background: none }
  [value=pay] { border: 0; color: #fff; background: #1E7B45 }
</style>
<h1>Practice gateway</h1>
<p class="notice">This is no real payment: no card is asked for and no money moves. Choose how it ends.</p>
<p class="amount">Rs ${money(paise)}</p>
<button value="pay">Pay</button><button value="fail">Fail</button><button value="cancel">Cancel</button>
<p role="alert"></p>
<script>
  for (const button of document.querySelectorAll('button'))
    button.onclick = async () => {
      try {
        const response = await fetch('${path}/' + button.value, { method: 'POST' });
        if (!response.ok) throw new Error();
        const outcome = await response.text();
        if (window.ReactNativeWebView) window.ReactNativeWebView.postMessage(outcome);
        else window.parent.postMessage(outcome, '*');
      } catch {
        document.querySelector('[role=alert]').textContent = 'The practice gateway did not respond. Please try again.';
      }
    };
</script>
</html>`;
