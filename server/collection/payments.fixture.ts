import * as at from '../../protocol/collection/payments.ts';
import { billed } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { PaymentChoices } from './ways-to-pay.ts';

export const choice = fixture('society', ({ db, society }) =>
  db.insert(PaymentChoices, { society_id: society.id, payment_type_id: 1, is_on: 0 }),
);

export const proof = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'proof.jpg', { type: 'image/jpeg' });

access('admin', at.PG_SETTING_URL, 164);
access('admin', at.PG_SETTING_SAVE_URL, 164, { sample: () => ({ pg_settings: { md1: 1, md2: 0 } }) });
access('user', at.MAKE_PAYMENT_GET_URL, 'none', { household: { shows: ['total_due'] } });
access('user', at.PAYMENT_REQUEST_URL, 'none', { sample: () => ({ total_amount_paid: '500' }) });
access('user', at.GET_PAYMENT_MODE_URL, 'none');
access('user', at.BILL_RECEIPT_SAVE_URL, 'none', {
  sample: ({ today }) => ({ payment_mode: 2, total_amount_paid: '500', payment_date: today, image: proof }),
});
access('user', at.RAZORPAY_BILL_PAYMENT_REQUEST_URL, 'none');
for (const report of [at.RAZORPAY_BILL_PAYMENT_STATUS_SUCCESS_URL, at.RAZORPAY_BILL_PAYMENT_STATUS_ERROR_URL])
  access('user', report, 'none', { sample: ({ get }) => ({ payment_id: get(billed).checkout.txn_id }) });
for (const page of [at.ICICI_PAYMENT_URL, at.EASEBUZZ_PAYMENT_URL, at.PAYTM_PAYMENT_URL]) access('user', page, 'none');
