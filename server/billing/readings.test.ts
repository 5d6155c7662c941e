import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateRawSync } from 'node:zlib';
import {
  DOWNLOAD_BILLS_URL,
  GENERATED_BILLS_LIST_URL,
  GENERATED_BILLS_ST_URL,
} from '../../protocol/billing/generated-bills.ts';
import {
  BILL_READING_DOWNLOAD_URL,
  BILL_READING_UPLOAD_URL,
  GENERATE_VARIABLE_BILL_URL,
  readingKeys,
  WATER_PREVIOUS_READING_LIST_URL,
  WATER_SAVE_BULK_READING_URL,
} from '../../protocol/billing/meters.ts';
import {
  BILL_UNIT_ALL_ITEM_SAVE_URL,
  BILL_UNIT_GENERATE_NEW_DETAILS_URL,
  BILL_UNIT_GENERATE_NEW_SAVE_URL,
} from '../../protocol/billing/unit-bills.ts';
import { BILL_DETAILS_URL, invoiceStatus } from '../../protocol/collection/invoices.ts';
import type { ApiResponse, Download, Endpoint } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import type { UnitInvoiceItem } from '../../protocol/money/records.ts';
import { spreadsheet } from '../core/documents/documents.ts';
import { deleteBill, issueBill, type BillFields } from '../money/bills.ts';
import { itemsOf } from '../money/invoice-records.ts';
import { checkInvariants, moneyServer } from '../money/money.testing.ts';
import { makePaid } from '../money/payments.ts';
import { standing } from '../money/standing.ts';
import { BillLines, Bills, InvoiceLines, Invoices } from '../money/tables.ts';
import { readDocument } from '../testing-documents.ts';
import { attempt, httpRequest } from '../testing.ts';
import { invoiceVersion } from './unit-forms.ts';

function society() {
  const server = moneyServer();
  const { db, a, b, c, bills, members, transaction } = server;
  const as = { token: server.enter(members.committee) };
  const post = <Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: object) =>
    server.request('admin', endpoint, body, as);
  const download = async (endpoint: Download, query: object) =>
    new Uint8Array(await (await server.fetch(httpRequest('admin', endpoint, { ...query, ...as }))).arrayBuffer());
  server.on('2027-05-02');

  /** Maintenance of 1,000, 1,200 or 500, and water at 2.50. */
  function issue(changes: Partial<BillFields> = {}, units = [a, b, c]) {
    const { id } = transaction(work =>
      issueBill(
        work,
        { ...bills.may, ...changes },
        units.map(unit => unit.id),
      ),
    ).bill;
    const item_id = db.find(BillLines, { bill_id: id, type: priceType.metered })?.id;
    const invoiceOf = (unit = a) => standing(server.asOf(), db.find(Invoices, { bill_id: id, unit_id: unit.id })!.id);
    const meterOf = (unit = a) => db.find(InvoiceLines, { invoice_id: invoiceOf(unit).id, type: priceType.metered })!;
    const read = async (previous_reading: string, unit: string, more = {}, of = a) =>
      (await post(GENERATE_VARIABLE_BILL_URL, { id: meterOf(of).id, previous_reading, unit, ...more })).message!;
    const upload = async (content: string | Uint8Array) => {
      const file = new File([content as string], 'readings.xlsx');
      return (await attempt(post(BILL_READING_UPLOAD_URL, { file, item_id, generate_bill_id: id }))).message!;
    };
    return { id, item_id, invoiceOf, meterOf, read, upload };
  }
  return { ...server, post, download, issue };
}

test("a line's amount follows the occupancy, the area, the minimum and the free units", async () => {
  const { a, b, c, line, issue } = society();
  const water = line('Water', priceType.metered, 2_50, 3_00);
  // Each meter has run 30 units. The closed unit pays fixed amounts only.
  const cases: [BillFields['lines'][number], number[]][] = [
    [line('Parking', priceType.fixed, 100_00, 0, 50_00), [100_00, 0, 50_00]],
    [line('Sinking Fund', priceType.byArea, 25, 33), [150_00, 280_67, 0]],
    [line('Sinking Fund', priceType.byArea, 16.67, 16.67), [100_02, 141_78, 0]],
    [water, [75_00, 90_00, 0]],
    [{ ...water, is_minimum: 1, minimum_units: 50 }, [125_00, 150_00, 0]],
    [{ ...water, is_free: 1, free_units: 10 }, [50_00, 60_00, 0]],
    [{ ...water, is_free: 1, free_units: 40 }, [0, 0, 0]],
    [{ ...water, is_minimum: 1, minimum_units: 20, is_free: 1, free_units: 10 }, [75_00, 90_00, 0]],
  ];
  for (const [charged, amounts] of cases) {
    const { read, invoiceOf } = issue({ lines: [line('Maintenance', priceType.fixed, 1), charged] });
    if (charged.type === priceType.metered) for (const unit of [a, b]) await read('0', '30', { is_demanged: 1 }, unit);
    assert.deepEqual(
      [a, b, c].map(unit => invoiceOf(unit).due - 1),
      amounts,
      JSON.stringify(charged),
    );
  }
});

test('the previous reading is carried over, and only a new meter replaces it', async () => {
  const { db, b, issue } = society();
  const first = issue();
  await assert.rejects(first.read('', '140'), /Previous Reading is required/);
  assert.match(await first.read('100', '140'), /Rs 1100.00 is due/);
  const { read } = issue();
  const cases: [previous: string, current: string, is_demanged: number, RegExp][] = [
    ['140', '', 0, /Current Reading is required/],
    ['140', '139', 0, /below the previous one, 140/],
    ['0', '8', 0, /only for a new or damaged meter/],
    ['', '150', 0, /Rs 1025.00 is due/],
    ['0', '8', 1, /Rs 1020.00 is due/],
    ['140', '144', 0, /Rs 1010.00 is due/],
  ];
  for (const [previous, current, is_demanged, message] of cases)
    assert.match(await read(previous, current, { is_demanged }).catch(String), message);

  // The form shows a previous reading of 0 as empty.
  await first.read('0', '20', {}, b);
  await first.read('', '25', { version: invoiceVersion(db, first.invoiceOf(b)) }, b);
  assert.deepEqual([first.meterOf(b).previous_reading, first.meterOf(b).current_reading], [0, 25]);
});

test('a reading that is entered late or corrected moves the next bill, so no unit on the meter is charged twice', async () => {
  const { issue } = society();
  await issue().read('90', '100');
  const [april, may, june] = [issue(), issue(), issue()];
  await june.read('0', '5', { is_demanged: 1 });
  await may.read('100', '160');
  const charged = () => [april, may].map(({ meterOf }) => meterOf().amount / 2_50);
  assert.match(await april.read('100', '130'), /Rs 1075.00 is due/);
  assert.deepEqual(charged(), [30, 30]);
  await april.read('100', '120');
  await assert.rejects(april.read('100', '170'), /above 160/);
  assert.deepEqual(charged(), [20, 40]);
  await may.read('0', '8', { is_demanged: 1 });
  await april.read('100', '170');
  assert.deepEqual(charged(), [70, 8]);
});

test('a bill that is made after a later one is read from the one before it, and the later one from there', async () => {
  const { db, issue, transaction } = society();
  const billFor = (month: string) => issue({ invoice_date: `2027-${month}-01`, due_date: `2027-${month}-10` });
  const [march, april] = [billFor('03'), billFor('04')];
  await march.read('90', '100');
  await april.read('100', '140');
  const june = billFor('06');
  await june.read('140', '200');
  // Made late, so its invoice date lies after its month.
  const period = { start_date: '2027-05-01', end_date: '2027-05-31' };
  const may = issue({ ...period, invoice_date: '2027-06-02', due_date: '2027-06-10' });
  assert.match(await may.read('140', '170'), /Rs 1075.00 is due/);
  transaction(work => deleteBill(work, db.get(Bills, april.id)));
  const again = billFor('04');
  await again.read('100', '150');
  const readings = [march, again, may, june].map(({ meterOf }) => [
    meterOf().previous_reading,
    meterOf().current_reading,
  ]);
  assert.deepEqual(readings, [
    [90, 100],
    [100, 150],
    [150, 170],
    [170, 200],
  ]);
});

test("two meters made from one item never get each other's reading", async () => {
  const { line, issue } = society();
  const cold = { ...line('Water', priceType.metered, 2_50), item_id: 7 };
  const hot = { ...cold, name: 'Hot water' };
  await issue({ lines: [cold, hot] }).read('100', '140');
  assert.match(await issue({ lines: [hot] }).read('5', '9'), /Rs 10.00 is due/);
});

test("a wing's readings are stored together or not at all, and an empty box erases none", async () => {
  const { b, wingA, post, issue } = society();
  await issue().read('100', '140');
  const { id, item_id, meterOf, read } = issue();
  const body = { id, item_id, wing_id: wingA.id };
  const table = async () =>
    (await post(WATER_PREVIOUS_READING_LIST_URL, body)).data.map(row => [
      row.billing_name.slice(0, 5),
      row.previous_unit,
      row.unit,
    ]);
  const save = async (ofA: string, ofB: string) => {
    const open_arr = {
      [`md_current_reading_${meterOf().id}`]: ofA,
      [`md_previous_reading_${meterOf(b).id}`]: '10',
      [`md_current_reading_${meterOf(b).id}`]: ofB,
    };
    return (await attempt(post(WATER_SAVE_BULK_READING_URL, { ...body, open_arr }))).message!;
  };
  assert.match(await save('150', '9'), /^A 102: The current reading is below/);
  assert.deepEqual(await table(), [
    ['A 101', 140, null],
    ['A 102', null, null],
  ]);
  await read('140', '151');
  // Where a meter starts may be entered before it is read.
  for (const ofB of ['', '12.5']) assert.equal(await save('', ofB), 'Readings saved for 1 unit.');
  assert.deepEqual(await table(), [
    ['A 101', 140, 151],
    ['A 102', 10, 12.5],
  ]);
});

test('a reading that is taken away leaves the line waiting again, unless the next bill was read from it', async () => {
  const server = society();
  const { a, account, wingA, post, issue, transaction } = server;
  const first = issue();
  await first.read('100', '140');
  transaction(work =>
    makePaid(work, a, [first.invoiceOf().id], {
      date: work.today,
      receipt: { amount: 1100_00, accountId: account.Cash },
    }),
  );
  const empty = async ({ id, item_id, meterOf }: typeof first) => {
    const body = { id, item_id, wing_id: wingA.id };
    const { version } = await post(WATER_PREVIOUS_READING_LIST_URL, body);
    const [previous, current] = readingKeys(meterOf().id);
    const open_arr = { [previous]: '100', [current]: '' };
    return (await attempt(post(WATER_SAVE_BULK_READING_URL, { ...body, version, open_arr }))).message!;
  };
  assert.equal(await empty(first), 'Readings saved for 1 unit. Rs 1100.00 more is in the wallet.');
  assert.deepEqual([first.invoiceOf().status, first.invoiceOf().due], [invoiceStatus.readingNeeded, 0]);
  checkInvariants(server);
  await first.read('100', '140');
  const place = { generate_bill_id: first.id, unit_id: a.id, view: 'individual' };
  const { bill, data } = await post(BILL_DETAILS_URL, place);
  const bill_item = (data as UnitInvoiceItem[]).map((line, index) => ({ ...line, current_reading: '', index }));
  await post(BILL_UNIT_ALL_ITEM_SAVE_URL, { ...bill, bill_item });
  assert.equal(first.meterOf().current_reading, null);
  await first.read('100', '140');
  await issue().read('140', '150');
  assert.match(await empty(first), /^A 101: The next bill was read from 140 on/);
});

/** An archive's first entry, which claims to be empty and unpacks to 40 MB. */
function zipBomb() {
  const header = Buffer.alloc(30);
  header.write('PK\x03\x04', 'latin1');
  header.writeUInt16LE(8, 8);
  return Buffer.concat([header, deflateRawSync(Buffer.alloc(40e6))]);
}

/** An archive's entry without a name or content, whose sizes take 8 bytes. */
const wideEntry = Buffer.from(`504b0304${'00'.repeat(14)}${'ff'.repeat(8)}0000140001001000${'00'.repeat(16)}`, 'hex');

test('a sheet is imported as xlsx or csv; a bad one is refused with its row and stores nothing', async () => {
  const { b, download, issue } = society();
  const { id, item_id, meterOf, upload } = issue();
  const head = 'Unit,Previous Reading,Current Reading,New Meter\nA 101,1,2,\n';
  const refused: [string | Uint8Array, RegExp][] = [
    [`${head}\nA 102,5,4`, /Row 4 \(A 102\): The current reading is below/],
    [`${head}A 102,5,six`, /Row 3 .*must be a number/],
    [`${head}A 102,5,6,perhaps`, /Row 3 .*Yes, No or empty/],
    [`${head}A 103,5,6`, /Row 3 .*No such unit/],
    [`${head}a  101,5,6`, /Row 3 .*twice/],
    ['Flat,Units\nA 101,2', /no columns/],
    [new Uint8Array([0xd0, 0xcf, 0x11, 0xe0]), /save it as xlsx or csv/],
    [zipBomb(), /too large/],
  ];
  for (const [file, message] of refused) assert.match(await upload(file), message);
  assert.equal(meterOf().current_reading, null);

  assert.match(
    await upload(
      '\uFEFFWater;;\r\nUnit;Name;Previous Reading;Current Reading\r\nA 101;"Rao; Anil";1;2,5\r\nA 102;Tara "T" Rao;;\r\n',
    ),
    /for 1 unit/,
  );
  const bytes = await download(BILL_READING_DOWNLOAD_URL, { item_id, generate_bill_id: id });
  assert.ok(readDocument(bytes).includes('2.5'));
  assert.match(await upload(bytes), /no new reading/);
  const filled = {
    heading: ['Water'],
    columns: ['Current Reading', 'Previous Reading', 'Unit', 'As Downloaded'],
    rows: [[20.1, 0, 'A 102', 'none to none']],
  };
  const sheet = Buffer.concat([wideEntry, await spreadsheet({ Readings: filled })]);
  assert.match(await upload(sheet), /for 1 unit/);
  assert.deepEqual([meterOf().amount, meterOf(b).amount], [3_75, 50_25]);
});

test("an edit of one unit's bill keeps a reading that came in meanwhile, and tax follows", async () => {
  const server = society();
  const { db, account, post, issue } = server;
  const taxAccount = account['Sundry Creditors'];
  const { invoiceOf, read } = issue({ tax_rate: 10_00, tax_account_id: taxAccount });
  const [maintenance, ...others] = itemsOf(db, invoiceOf());
  await read('100', '140');
  const save = (bill_item: object[], delete_item: object[] = []) =>
    post(BILL_UNIT_ALL_ITEM_SAVE_URL, { id: invoiceOf().id, bill_item, delete_item });
  const parking = { id: '', name: 'Parking', type: 1, amount: '200', ledger_account_id: account.Parking };
  await save([{ ...maintenance, amount: '900', index: 0 }, ...others, parking]);
  assert.equal(invoiceOf().due, 1320_00);
  await assert.rejects(save([], itemsOf(db, invoiceOf())), /at least one item/);
  await save([], [maintenance]);
  assert.equal(invoiceOf().due, 330_00);
  assert.equal(itemsOf(db, invoiceOf()).at(-1)!.ledger_account_id, taxAccount);
  checkInvariants(server);
});

test("a unit's bill is created once from the proposed lines, and joins the wing's readings", async () => {
  const { a, b, wingA, post, issue } = society();
  const { id, item_id, invoiceOf } = issue({}, [a]);
  const place = { generate_bill_id: id, unit_id: b.id };
  const [maintenance, water] = (await post(BILL_UNIT_GENERATE_NEW_DETAILS_URL, place)).bill_item!;
  const body = { ...place, bill_item: [maintenance, { ...water, previous_reading: '0' }], delete_item: [maintenance] };
  await post(BILL_UNIT_GENERATE_NEW_SAVE_URL, body);
  await assert.rejects(post(BILL_UNIT_GENERATE_NEW_SAVE_URL, body), /has this bill already/);
  assert.equal(invoiceOf(b).total, 1200_00);
  const { data } = await post(WATER_PREVIOUS_READING_LIST_URL, { id, item_id, wing_id: wingA.id });
  assert.deepEqual([data[1].previous_unit, data[1].status_id], [null, 7]);
});

test('list, statistics and spreadsheet agree on what was paid and what is due, penalty included', async () => {
  const { a, account, bills, on, post, download, transaction, issue } = society();
  const { id, invoiceOf } = issue(bills.april);
  issue({ is_regular: 0 });
  const receipt = { amount: 400_00, accountId: account.Cash };
  transaction(work => makePaid(work, a, [invoiceOf().id], { date: work.today, receipt }));
  on('2027-05-25');
  const listed = async (filter: object) =>
    (await post(GENERATED_BILLS_LIST_URL, filter)).data.map(bill => [bill.name, bill.paid_amount, bill.unpaid_amount]);
  // 1,150 + 1,412.63 + 500, and two steps of 50 for each of the three.
  const april = ['April', '400.00', '2962.63'];
  assert.deepEqual(await listed({ start_date: '2027-05-02', end_date: '2027-05-03', is_regular: 1 }), [april]);
  assert.deepEqual(await listed({ month: '4', year: '0' }), [april]);
  assert.deepEqual(await listed({ start_date: '2027-03-01', end_date: '2027-03-31', is_regular: 1 }), []);
  const [{ bill_st, collection }] = (await post(GENERATED_BILLS_ST_URL, { generate_bill_id: id })).bill_st!;
  assert.deepEqual(bill_st, { partial_paid_amount: '400.00', partial_amount: '2962.63', total_amount: '3362.63' });
  assert.deepEqual(collection, [{ name: 'Cash', total_amount: '400.00' }]);
  const cells = readDocument(await download(DOWNLOAD_BILLS_URL, { start_date: '2027-04-01', end_date: '2027-04-30' }));
  // 46516 is 9 May, a week after the units were billed.
  assert.ok(['3362.63', '2962.63', 'Cash', '46516'].every(cell => cells.includes(cell)) && !cells.includes('May'));
});
