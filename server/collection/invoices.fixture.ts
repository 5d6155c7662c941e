import {
  BILL_PDF_DOWNLOAD_UNIT_ALL_URL,
  BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_ALL_URL,
  BILLS_PDF_DOWNLOAD_UNIT_URL,
} from '../../protocol/collection/collection.ts';
import {
  BILL_DETAILS_URL,
  BILL_DOWNLOAD,
  BILL_PDF_DOWNLOAD_UNIT_URL,
  BILL_USER_DELETE_URL,
} from '../../protocol/collection/invoices.ts';
import { billed } from '../money/money.fixture.ts';
import { access } from '../scenarios/access.ts';
import type { HomeScope } from '../scenarios/fixtures.ts';

const invoice = ({ get }: HomeScope) => ({ id: get(billed).invoice });
const bill = ({ get }: HomeScope) => ({ id: get(billed).bill });

for (const view of ['individual', undefined])
  access('admin', BILL_DETAILS_URL, [144, 46], {
    sample: ({ get, unit }) => ({ generate_bill_id: get(billed).bill, unit_id: unit.id, view }),
  });
access('user', BILL_DETAILS_URL, 'none', { sample: bill, household: { shows: ['bill', 'data', 'bill_payments'] } });
access('admin', BILL_USER_DELETE_URL, 146, { sample: invoice });

access('admin', BILL_PDF_DOWNLOAD_UNIT_URL, [144, 46], { sample: invoice });
access('admin', BILL_DOWNLOAD, [144, 46], { sample: invoice });
for (const status_id of [1, 2])
  access('user', BILL_DOWNLOAD, 'none', {
    sample: home => ({ ...invoice(home), status_id }),
    household: { shows: ['document'] },
  });
access('admin', BILLS_PDF_DOWNLOAD_UNIT_URL, 46, { sample: ({ unit }) => ({ unit_id: unit.id }) });
access('admin', BILL_PDF_DOWNLOAD_UNIT_ALL_URL, 49, { sample: bill });
access('admin', BILLS_EXCEL_DOWNLOAD_UNIT_ALL_URL, 49, { sample: () => ({ bill_id: '""' }) });
access('admin', BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, [49, 125], { sample: ({ get }) => ({ bill_id: [get(billed).bill] }) });
access('admin', BILLS_PDF_DOWNLOAD_UNIT_ALL_URL, [49, 125], {
  sample: ({ today, wing }) => ({ start_date: today, end_date: today, wing_id: wing.id, bill_id: [] }),
});
