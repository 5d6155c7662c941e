import { GENERATE_BILL_NOTIFY_UPDATE_URL, GENERATED_BILLS_DELETE_URL } from '../../protocol/billing/generated-bills.ts';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_MAKE_PAID_ALL_URL,
  BILL_MAKE_PAID_URL,
  BILL_OVERDUES_LIST_URL,
  BILL_REMINDER_URL,
  BILL_STATUS_UPDATE_URL,
  BILL_TYPE_PAID_LIST_URL,
  BILL_UNIT_HISTORY_LIST,
  BILL_UNIT_LIST,
} from '../../protocol/collection/collection.ts';
import { billed, book } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import type { HomeScope } from '../scenarios/fixtures.ts';

const bill = ({ get }: HomeScope) => ({ generate_bill_id: get(billed).bill });
const unit = (home: HomeScope) => ({ id: home.unit.id });
const payment = ({ get, today }: HomeScope) => ({
  total_amount_paid: '50',
  payment_date: today,
  payment_method: get(book).bank,
});

access('admin', BILL_TYPE_PAID_LIST_URL, 144, { sample: home => ({ ...bill(home), wing_id: home.wing.id }) });
access('admin', BILL_COLLECTION_LIST_URL, 46, { sample: () => ({}) });
access('user', BILL_COLLECTION_LIST_URL, 215, { neighbour: { shows: ['data'] } });
access('admin', BILL_OVERDUES_LIST_URL, 46);

access('admin', BILL_REMINDER_URL, 144, { sample: home => ({ ...bill(home), reminder_type: 'bill' }) });
access('admin', BILL_REMINDER_URL, 46, { sample: () => ({ reminder_type: 'bill_all' }) });
access('admin', GENERATE_BILL_NOTIFY_UPDATE_URL, 47, { sample: bill });
access('admin', GENERATED_BILLS_DELETE_URL, 146, {
  sample: ({ get }) => ({ id: get(billed).bill, password: 'secret' }),
});

access('admin', BILL_UNIT_LIST, 46, { sample: unit });
access('user', BILL_UNIT_LIST, 'none', { sample: home => ({ id: home.extraUnit.id }) });
access('user', BILL_UNIT_LIST, 215, {
  sample: ({ rentedUnit }) => ({ id: rentedUnit.id }),
  neighbour: {
    shows: [
      'billing_details',
      'data',
      'message',
      'total_due',
      'total_user_balance',
      'total_user_deposit',
      'total_amount_pending_approval',
    ],
  },
});
access('admin', BILL_UNIT_HISTORY_LIST, 135, { sample: unit });

// Receipts are numbered through the whole society.
const otherWing = { shows: ['message'] };
access('admin', BILL_MAKE_PAID_URL, 45, {
  otherWing,
  sample: home => ({ ...payment(home), id: home.get(billed).invoice }),
});
access('admin', BILL_MAKE_PAID_ALL_URL, 45, {
  otherWing,
  sample: home => ({ ...payment(home), unit_id: home.unit.id, billArr: { [`md${home.get(billed).invoice}`]: 1 } }),
});
access('admin', BILL_STATUS_UPDATE_URL, 45, {
  otherWing,
  sample: home => ({ ...payment(home), id: home.get(billed).waiting, status_id: 2, is_bill_settlement: 1 }),
});
