import {
  BILLS_DOWNLOAD_ALL_URL,
  DD_BILLS_URL,
  DOWNLOAD_BILLS_URL,
  GENERATED_BILLS_LIST_URL,
  GENERATED_BILLS_ST_URL,
} from '../../protocol/billing/generated-bills.ts';
import {
  BILL_READING_DOWNLOAD_URL,
  BILL_READING_UPLOAD_URL,
  BILL_SAVE_URL,
  GENERATE_VARIABLE_BILL_URL,
  GET_PREVIOUS_UNIT_URL,
  WATER_PREVIOUS_READING_LIST_URL,
  WATER_SAVE_BULK_READING_URL,
} from '../../protocol/billing/meters.ts';
import { BILL_SETTINGS_SAVE_URL, BILL_SETTINGS_URL } from '../../protocol/billing/settings.ts';
import {
  BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL,
  BILL_UNIT_ALL_ITEM_SAVE_URL,
  BILL_UNIT_GENERATE_NEW_DETAILS_URL,
  BILL_UNIT_GENERATE_NEW_SAVE_URL,
  BILL_UNIT_ITEM_SAVE_URL,
} from '../../protocol/billing/unit-bills.ts';
import { unitLabel } from '../core/society/layout.ts';
import { issueBill } from '../money/bills.ts';
import { billed, book } from '../money/money.fixture.ts';
import { BillLines, InvoiceLines } from '../money/tables.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { readLine } from './item-records.ts';
import { sampleLine } from './item-templates.fixture.ts';

const metered = fixture('home', ({ db, get, unit }) => ({
  item_id: db.find(BillLines, { bill_id: get(billed).meteredBill })!.id,
  label: unitLabel(db, unit.id),
}));

/** A bill in which `unit` has no invoice. */
const partial = fixture('home', work => {
  const { society, rentedUnit, tag, today, get } = work;
  const head = { society_id: society.id, book_id: get(book).id, name: `${tag} partial` };
  const fields = { ...head, invoice_date: today, due_date: today, lines: [readLine(sampleLine(work))] };
  return issueBill(work, fields, [rentedUnit.id]).bill.id;
});

const period = ({ today }: HomeScope) => ({ start_date: today, end_date: today });

access('admin', GENERATED_BILLS_LIST_URL, 144, { sample: home => ({ ...period(home), is_regular: 1 }) });
access('admin', GENERATED_BILLS_ST_URL, 147, { sample: ({ get }) => ({ generate_bill_id: get(billed).bill }) });
access('admin', DD_BILLS_URL, [125, 49], { sample: period });
access('admin', DOWNLOAD_BILLS_URL, 49, {
  sample: home => ({ ...period(home), wing_id: home.wing.id, bill_id: '[]' }),
});
access('admin', BILLS_DOWNLOAD_ALL_URL, 49, { sample: () => ({ month: 0, year: 0 }) });
access('admin', BILL_SETTINGS_URL, 145);
access('admin', BILL_SETTINGS_SAVE_URL, 145, { sample: () => ({ bill_instruction: 'Pay at the office.' }) });

const image = new File([new Uint8Array([0xff, 0xd8, 0xff])], 'meter.jpg');
const table = ({ get, wing }: HomeScope) => ({
  id: get(billed).meteredBill,
  item_id: get(metered).item_id,
  wing_id: wing.id,
});
const sheet = ({ get }: HomeScope) => ({ generate_bill_id: get(billed).meteredBill, item_id: get(metered).item_id });

access('admin', WATER_PREVIOUS_READING_LIST_URL, 166, { sample: table });
access('admin', WATER_SAVE_BULK_READING_URL, 166, {
  sample: home => ({ ...table(home), open_arr: { [`md_previous_reading_${home.get(billed).meteredLine}`]: '7' } }),
});
access('admin', BILL_READING_DOWNLOAD_URL, 166, { sample: sheet });
access('admin', BILL_READING_UPLOAD_URL, 166, {
  sample: home => ({
    ...sheet(home),
    file: new File([`Unit,Previous Reading,Current Reading\n${home.get(metered).label},1,2`], 'readings.xlsx'),
  }),
});
access('admin', GENERATE_VARIABLE_BILL_URL, [166, 47], {
  sample: ({ get }) => ({ id: get(billed).meteredLine, previous_reading: '1', unit: '2', water_image: image }),
});
// Whoever only reads meters sets no amounts.
access('admin', GENERATE_VARIABLE_BILL_URL, 47, {
  sample: ({ db, get }) => ({ id: db.find(InvoiceLines, { invoice_id: get(billed).invoice })!.id, amount: '5' }),
});
access('admin', BILL_SAVE_URL, 166, { sample: () => ({ unit: '2', image }) });

const place = ({ get, unit }: HomeScope) => ({ generate_bill_id: get(partial), unit_id: unit.id });

access('admin', GET_PREVIOUS_UNIT_URL, [28, 47], { sample: place });
access('admin', BILL_UNIT_ITEM_SAVE_URL, [28, 47], { sample: home => ({ ...sampleLine(home), ...place(home) }) });
access('admin', BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL, 47, { sample: ({ get }) => ({ balancesheet_id: get(book).id }) });
access('admin', BILL_UNIT_ALL_ITEM_SAVE_URL, 47, {
  alsoNeeds: [64],
  sample: home => ({ id: home.get(billed).invoice, bill_item: [sampleLine(home)] }),
});
access('admin', BILL_UNIT_GENERATE_NEW_DETAILS_URL, 28, { sample: place });
access('admin', BILL_UNIT_GENERATE_NEW_SAVE_URL, 28, {
  alsoNeeds: [64],
  sample: home => ({ ...place(home), bill_item: [sampleLine(home)] }),
});
