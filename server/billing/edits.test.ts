import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  BILL_TYPE_DETAILS_URL,
  BILL_TYPE_LIST_URL,
  BILL_TYPE_NOT_REGULAR_SAVE_URL,
  BILL_TYPES_SAVE_DRAFT_URL,
  GENERATE_BILL_EDIT_DETAILS,
  GENERATE_BILL_UPDATE_URL,
  GENERATE_SCHEDULE_BILL_URL,
  type BillRecord,
} from '../../protocol/billing/bill-forms.ts';
import { BILL_ITEM_SAVE_URL, BILL_TYPE_ITEM_LIST_URL } from '../../protocol/billing/item-templates.ts';
import {
  BILL_READING_DOWNLOAD_URL,
  BILL_READING_UPLOAD_URL,
  GENERATE_VARIABLE_BILL_URL,
  readingKeys,
  WATER_PREVIOUS_READING_LIST_URL,
  WATER_SAVE_BULK_READING_URL,
  type MeterReading,
} from '../../protocol/billing/meters.ts';
import { BILL_SETTINGS_SAVE_URL, BILL_SETTINGS_URL } from '../../protocol/billing/settings.ts';
import { BILL_UNIT_ALL_ITEM_SAVE_URL } from '../../protocol/billing/unit-bills.ts';
import { BILL_DETAILS_URL } from '../../protocol/collection/invoices.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { UnitInvoiceItem } from '../../protocol/money/records.ts';
import { issueBill } from '../money/bills.ts';
import { moneyServer } from '../money/money.testing.ts';
import { BillLines } from '../money/tables.ts';
import { checkOldForm } from '../testing-forms.ts';
import { attempt, httpRequest } from '../testing.ts';

function setUp() {
  const server = moneyServer();
  const { db, request, enter, members, a, b, bills, on, transaction } = server;
  const as = { token: enter(members.committee) };
  const ask = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object = {}) =>
    request('admin', endpoint, body, as);
  on('2027-05-02');
  const { id } = transaction(work => issueBill(work, bills.may, [a.id, b.id])).bill;
  const item_id = db.find(BillLines, { bill_id: id, type: priceType.metered })!.id;
  return { ...server, as, ask, bill: { id, item_id } };
}

const line = { name: 'Lift', type: 1, amount: '10', rent_amount: '20', closed_amount: '5' };
const dearer = { name: 'Garden', desc: 'Weekly', amount: '11.00', rent_amount: '21.00', closed_amount: '6.00' };

test('an old form of the bill settings, of an item or of a bill that is not issued yet undoes nothing', async () => {
  const { ask, account, book, addBook, wingA, wing, home } = setUp();
  await checkOldForm(
    async () => (await ask(BILL_SETTINGS_URL)).data,
    form => ask(BILL_SETTINGS_SAVE_URL, form),
    { bill_instruction: 'By cheque only' },
  );
  await ask(BILL_ITEM_SAVE_URL, line);
  await checkOldForm(
    async () => (await ask(BILL_TYPE_ITEM_LIST_URL)).data[0],
    form => ask(BILL_ITEM_SAVE_URL, form),
    { ...dearer, type: 2, is_minimum: 1, minimum_amount: 5, is_free: 1, free_usage_amount: 2 },
  );

  const other = wing(home, { name: 'B', floors: 1, units: 1 });
  const bill = {
    balancesheet_id: book.id,
    selectedItems: [wingA.id],
    bill_item: [{ ...line, ledger_account_id: account.Maintenance }],
  };
  const changes: BillRecord = {
    name: 'Upkeep',
    desc: 'Monthly',
    selectedItems: [wingA.id, other.id],
    penalty_enabled: '1',
    penalty_type_id: '1',
    penalty: '50',
    penalty_time: '1',
    penalty_ledger_account_id: String(account['Late Fees']),
    tax_enabled: '1',
    tax: '18',
    tax_desc: 'GST',
    is_advanced_settlement: '1',
  };
  const kinds = [
    {
      list: 'draft',
      endpoint: BILL_TYPES_SAVE_DRAFT_URL,
      more: {
        start_date: '2027-05-01',
        end_date: '2027-05-31',
        due_date: '2027-05-20',
        invoice_date: '2027-05-03',
        balancesheet_id: String(addBook('Other').id),
      },
    },
    {
      list: 'schedules',
      endpoint: GENERATE_SCHEDULE_BILL_URL,
      timing: { schedule_start_from: '2028-01-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 },
      more: { schedule_start_from: '2028-02-01', schedule_duration_month: '3', schedule_due_day_of_month: '15' },
    },
  ] as const;
  for (const { list, endpoint, more, ...kind } of kinds) {
    await ask(endpoint, { ...bill, name: list, is_regular: 1, ...('timing' in kind && kind.timing) });
    const [{ id }] = (await ask(BILL_TYPE_LIST_URL, { is_regular: 1 }))[list]!;
    await checkOldForm(
      async () => {
        const { data, bill_item } = await ask(BILL_TYPE_DETAILS_URL, { id, is_regular: 1 });
        return { ...data, bill_item };
      },
      form => ask(endpoint, form),
      { ...changes, ...more, bill_item: [{ ...bill.bill_item[0], ...dearer }] as never },
    );
  }
  const single = { ...line, desc: 'For the lift', number_of_due_days: 15 };
  await ask(BILL_TYPE_NOT_REGULAR_SAVE_URL, single);
  await checkOldForm<BillRecord>(
    async () => (await ask(BILL_TYPE_LIST_URL, { is_regular: 0 })).data[0],
    form => ask(BILL_TYPE_NOT_REGULAR_SAVE_URL, form),
    { name: 'Ramp', desc: 'For the ramp', amount: '12', number_of_due_days: '20', penalty: '5', tax: '18' },
  );
});

test("an old form of a generated bill, of one unit's bill or of a reading undoes nothing", async () => {
  const { db, ask, account, bill, a } = setUp();
  const [fixed, metered] = db.findAll(BillLines, { bill_id: bill.id });
  await checkOldForm<BillRecord & { lines: object[] }>(
    async () => {
      const { data, bill_item } = await ask(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: bill.id, is_regular: 1 });
      const lines = bill_item!.map(item => ({ ...item, is_dirty: 2 }));
      return { ...data, penalty_enabled: data.is_penalty, lines };
    },
    ({ lines, ...form }) => ask(GENERATE_BILL_UPDATE_URL, { ...form, bill_item: lines }),
    {
      name: 'Water',
      desc: 'And more',
      start_date: '2027-05-01',
      end_date: '2027-05-31',
      due_date: '2027-05-20',
      penalty_type_id: 1,
      penalty: '50.00',
      penalty_time: 2,
      penalty_days: 15,
      lines: [fixed, metered].map(({ id }) => ({ ...dearer, id, ledger_account_id: account.Parking, is_dirty: 2 })),
    },
  );

  const invoice = async () => {
    const details = await ask(BILL_DETAILS_URL, { generate_bill_id: bill.id, unit_id: a.id, view: 'individual' });
    return { bill: details.bill!, lines: details.data as UnitInvoiceItem[] };
  };
  const [{ id }, meter] = (await invoice()).lines;
  const own = { name: 'Own', desc: 'Only here', ledger_account_id: account.Maintenance, index: 0 };
  const minimum = { is_minimum: 1, minimum_amount: 30 };
  await checkOldForm(
    async () => {
      const { bill, lines } = await invoice();
      return { ...bill, lines: lines.map((line, index) => ({ ...line, index })) as object[] };
    },
    ({ lines, ...form }) => ask(BILL_UNIT_ALL_ITEM_SAVE_URL, { ...form, bill_item: lines }),
    {
      member_notes: 'Meter is new',
      lines: [
        { ...own, id, amount: '7' },
        { ...own, ...minimum, id: meter.id, type: 2, unit_price: '3', previous_reading: '5', current_reading: '25' },
      ],
    },
  );
  await checkOldForm(
    async () => {
      const { bill, lines } = await invoice();
      return { ...(lines[1] as MeterReading), version: bill.version };
    },
    form => ask(GENERATE_VARIABLE_BILL_URL, form),
    { unit: 35, previous_reading: 6, member_notes: 'Read again' },
  );
});

test('two people read the meters of a wing at once, and a sheet that is hours old puts no reading back', async () => {
  const { ask, fetch, as, bill, wingA } = setUp();
  const list = () => ask(WATER_PREVIOUS_READING_LIST_URL, { ...bill, wing_id: wingA.id });
  const { data, version } = await list();
  const [one, other] = data.map(({ id }) => id);
  const enter = (readings: Record<number, [string, string]>, typedOver = version) => {
    const typed = Object.entries(readings).flatMap(([id, row]) =>
      readingKeys(Number(id)).map((key, at) => [key, row[at]]),
    );
    const form = { ...bill, version: typedOver, open_arr: Object.fromEntries(typed) };
    return attempt<ApiResponse & { version?: string }>(ask(WATER_SAVE_BULK_READING_URL, form));
  };
  const readings = async () => (await list()).data.map(({ previous_unit, unit }) => [previous_unit, unit]);
  await enter({ [one]: ['5', '20'] });
  await enter({ [other]: ['7', '30'], [one]: ['5', ''] });
  assert.deepEqual(await readings(), [
    [5, 20],
    [7, 30],
  ]);

  const sheet = await (
    await fetch(
      httpRequest('admin', BILL_READING_DOWNLOAD_URL, { ...as, item_id: bill.item_id, generate_bill_id: bill.id }),
    )
  ).arrayBuffer();
  const refused = await enter({ [one]: ['5', '22'] });
  assert.match(refused.message!, /^A 101 has been changed/);
  await enter({ [one]: ['5', '22'] }, refused.version);
  assert.deepEqual(await readings(), [
    [5, 22],
    [7, 30],
  ]);

  const upload = async (file: BlobPart) =>
    (
      await attempt(
        ask(BILL_READING_UPLOAD_URL, {
          file: new File([file], 'readings.xlsx'),
          item_id: bill.item_id,
          generate_bill_id: bill.id,
        }),
      )
    ).message!;
  assert.match(await upload(sheet), /no new reading/);
  const edited = (downloaded: string) =>
    `Unit,Previous Reading,Current Reading,As Downloaded\nA 101,5,24,${downloaded}`;
  assert.match(await upload(edited('5 to 20')), /Row 2 \(A 101\): 22 was entered since/);
  assert.match(await upload(edited('')), /for 1 unit/);
  assert.deepEqual(await readings(), [
    [5, 24],
    [7, 30],
  ]);
});
