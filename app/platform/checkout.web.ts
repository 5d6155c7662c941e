import type { CheckoutOptions, CheckoutOutcome } from './checkout.ts';

type Failed = { error: { code: string; description: string } };
type Checkout = { open: () => void; on: (event: 'payment.failed', listener: (failed: Failed) => void) => void };
const page = window as { Razorpay?: new (options: object) => Checkout };

const loadScript = () =>
  new Promise((onload, onerror) => {
    const src = 'https://checkout.razorpay.com/v1/checkout.js';
    document.head.append(Object.assign(document.createElement('script'), { src, onload, onerror }));
  });

export async function openCheckout(options: CheckoutOptions): Promise<CheckoutOutcome> {
  try {
    if (!page.Razorpay) await loadScript();
    return await new Promise(resolve => {
      // After a failure the checkout stays open for another try, so only closing it ends the payment.
      let failure: CheckoutOutcome = { code: 0, description: 'The payment was cancelled.' };
      const checkout = new page.Razorpay!({
        ...options,
        handler: resolve,
        modal: { ondismiss: () => resolve(failure) },
      });
      checkout.on('payment.failed', ({ error }) => (failure = error));
      checkout.open();
    });
  } catch {
    return { code: 0, description: 'The checkout could not be opened. Please check your connection.' };
  }
}
