export type CheckoutOptions = {
  key: string;
  order_id?: string;
  /** In paise. */
  amount: number;
  currency: string;
  name: string;
  description: string;
  prefill: Record<string, string | undefined>;
  theme: { color: string };
};

/** A cancelled payment is an error too, and its `code` may be 0. */
export type CheckoutOutcome = { razorpay_payment_id: string } | { code: number | string; description: string };

type CheckoutError = { code?: number | string; description?: string } | undefined;

/** Opens the card gateway's checkout above the app, and returns how it ended. It never throws. */
export const openCheckout = (options: CheckoutOptions): Promise<CheckoutOutcome> =>
  import('react-native-razorpay')
    .then(({ default: checkout }) => checkout.open(options))
    .catch((error: CheckoutError) => ({
      code: error?.code ?? 0,
      description: error?.description ?? 'The checkout could not be opened.',
    }));
