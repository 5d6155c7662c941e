import { BILL_SAVE_URL } from '../../protocol/billing/meters.ts';
import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import { billed } from '../money/money.fixture.ts';
import { InvoiceLines } from '../money/tables.ts';
import { access } from '../scenarios/access.ts';

const image = new File([new Uint8Array([0xff, 0xd8, 0xff])], 'meter.jpg');

access('user', BILLS_URL, 'none', { household: { shows: ['unpaid', 'paid', 'total_due'] } });
// Whoever lives in a unit may enter its reading.
access('user', BILL_SAVE_URL, 'none', {
  sample: ({ get }) => ({ id: get(billed).meteredLine, unit: '120', image }),
  household: { shows: ['message', 'is_outdated'], changes: [InvoiceLines] },
});
