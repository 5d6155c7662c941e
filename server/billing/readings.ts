import {
  BILL_READING_DOWNLOAD_URL,
  BILL_READING_UPLOAD_URL,
  BILL_SAVE_URL,
  GENERATE_VARIABLE_BILL_URL,
  readingKeys,
  WATER_PREVIOUS_READING_LIST_URL,
  WATER_SAVE_BULK_READING_URL,
} from '../../protocol/billing/meters.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { billOf, wingLimitOf } from '../collection/bill-access.ts';
import { effectsNotice } from '../collection/effects-notice.ts';
import { sql, when } from '../core/database/sql.ts';
import { spreadsheet, tableOf } from '../core/documents/documents.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { readSheetFile } from '../core/documents/sheets.ts';
import { notify } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, answerDownload, type MemberCall } from '../core/requests/answer.ts';
import { flag, id, record, text } from '../core/requests/read.ts';
import { checkRight, checkWing, own } from '../core/requests/rights.ts';
import { merged, versionOf } from '../core/requests/versions.ts';
import { Wings } from '../core/society/records.ts';
import { money, positiveAmount } from '../money/amounts.ts';
import { withEffects } from '../money/effects.ts';
import { changedMeanwhile, editCharge, lastReadingQuery, missingReading, setInvoiceNotes } from '../money/invoices.ts';
import { standing } from '../money/standing.ts';
import {
  BillLines,
  InvoiceLines,
  Invoices,
  meterPhotoFolder,
  type BillLine,
  type InvoiceLine,
} from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { counted, sentences } from './issuing.ts';
import { lineValues, withValues } from './line-values.ts';
import { about, postedReading, readEntered, readingsAfter, type Entered } from './meters.ts';
import { unitFormOf } from './unit-forms.ts';

const rights = { permission: adminMay.enterReadings };

function meteredItemOf(call: MemberCall, postedBill: unknown, postedItem: unknown) {
  const bill = billOf(call, postedBill);
  const item = call.db.find(BillLines, { id: id(postedItem), bill_id: bill.id, type: priceType.metered });
  if (!item) throw new Refusal('This bill has no such metered item.');
  return { bill, item };
}

type Meter = Pick<InvoiceLine, 'id' | 'previous_reading' | 'current_reading' | 'is_new_meter'> & {
  unit_id: number;
  label: string;
  payer_name: string;
  carried: number | null;
};

/** The units' lines of one item, in one wing or in all that the caller may see. */
const metersOf = (call: MemberCall, { id, bill_id }: BillLine, wing_id = wingLimitOf(call)) => call.db.all<Meter>`
  select line.id, units.id as unit_id, wings.name || ' ' || units.number as label, payer_name, previous_reading, current_reading, is_new_meter,
    (${lastReadingQuery(sql`units.id`, bill_id, sql`line.item_id`, sql`line.name`)}) as carried
  from wings join units on wing_id = wings.id
  cross join invoices on invoices.unit_id = units.id and invoices.bill_id = ${bill_id}
  join invoice_lines as line on line.invoice_id = invoices.id and line.bill_line_id = ${id}
  where wings.society_id = ${call.society.id} ${when(wing_id, sql`and wings.id = ${wing_id}`)}
  order by wings.id, floor, position`;

const rowKeys = ['previous', 'current'];
const previousOf = ({ previous_reading, carried }: Meter) => previous_reading ?? carried;

/** The values of the wing's table. */
const rowValues = (meters: readonly Meter[]) =>
  lineValues(
    meters.map(meter => ({ id: meter.id, previous: previousOf(meter), current: meter.current_reading })),
    rowKeys,
  );

/** Returns whether the line has changed. */
function enter(call: MemberCall, line_id: number, entered: Entered) {
  const { db } = call;
  const line = db.get(InvoiceLines, line_id);
  const readings = readingsAfter(db, db.get(Invoices, line.invoice_id), line, entered);
  const isChanged = Object.entries(readings).some(([key, value]) => line[key as keyof typeof readings] !== value);
  if (isChanged) editCharge(call, line, readings);
  return isChanged;
}

/** Stores readings. A first one is no correction, so only who had one is said to owe more or less. */
function save(call: MemberCall, bill_id: number, store: () => readonly Meter[]) {
  const { result: changed, effects } = withEffects(call, store, { bill_id });
  if (!changed.length) return { message: 'There was no new reading to save.' };
  const corrected = changed.filter(({ current_reading }) => current_reading !== null).map(({ unit_id }) => unit_id);
  const ofCorrected = effects.filter(({ unit_id }) => corrected.includes(unit_id));
  const message = `Readings saved for ${counted(changed.length, 'unit')}.`;
  return { message: sentences(message, effectsNotice(call.db, ofCorrected)) };
}

answer('admin', WATER_PREVIOUS_READING_LIST_URL, rights, call => {
  const { member, body } = call;
  const { item } = meteredItemOf(call, body.id, body.item_id);
  const wing = own(call, Wings, body.wing_id);
  checkWing(member, wing.id);
  const meters = metersOf(call, item, wing.id);
  const data = meters.map(meter => ({
    id: meter.id,
    billing_name: `${meter.label} ${meter.payer_name}`.trim(),
    previous_unit: previousOf(meter),
    unit: meter.current_reading,
    status_id: missingReading({ ...item, ...meter }) || invoiceStatus.unpaid,
    is_carried: Number(!!meter.carried),
  }));
  const bill_item_count = data.every(({ is_carried }) => is_carried) ? data.length : 0;
  const message = `No unit of this wing is billed for ${item.name}.`;
  return { total: data.length, data, bill_item_count, version: versionOf(rowValues(meters)), message };
});

answer('admin', WATER_SAVE_BULK_READING_URL, rights, call => {
  const { body } = call;
  const { item } = meteredItemOf(call, body.id, body.item_id);
  const posted = record(body.open_arr, 'The readings');
  const meters = metersOf(call, item).filter(({ id }) => readingKeys(id).some(key => key in posted));
  const known = new Set<string>(meters.flatMap(({ id }) => readingKeys(id)));
  if (Object.keys(posted).some(key => !known.has(key))) throw outdated(changedMeanwhile);
  const rows = meters.map(({ id, label }) => {
    const [previous, current] = readingKeys(id).map(key => postedReading(body, posted[key], label));
    return { id, previous, current };
  });
  const labelOf = (key: string) => meters.find(({ id }) => key.endsWith(`_${id}`))!.label;
  const values = merged(call, rowValues(meters), lineValues(rows, rowKeys), labelOf);
  const entered = withValues(rows, rowKeys, values);
  return save(call, item.bill_id, () =>
    meters.filter(({ id, label }, at) =>
      about(label, () => enter(call, id, readEntered(entered[at].previous, entered[at].current))),
    ),
  );
});

const column = {
  unit: 'Unit',
  previous: 'Previous Reading',
  current: 'Current Reading',
  isNew: 'New Meter',
  downloaded: 'As Downloaded',
};
const downloaded = (...readings: (number | null)[]) => readings.map(reading => reading ?? 'none').join(' to ');

/** A sheet can be hours old, so a reading that its download has put there counts as missing. Its last column names them. */
function readSince(meter: Meter, entered: Entered, cell: string): Entered {
  if (!cell) return entered;
  const [previous, current] = cell.split(' to ').map(Number);
  const since = (typed: number | null | undefined, old: number, stored: number | null) => {
    if (typed === old) return undefined;
    if (typed !== undefined && stored !== null && stored !== old && stored !== typed)
      throw new Refusal(
        `${stored} was entered since this sheet was downloaded. Write that, or clear "${column.downloaded}" to replace it.`,
      );
    return typed;
  };
  return {
    ...entered,
    previous: since(entered.previous, previous, previousOf(meter)),
    current: since(entered.current, current, meter.current_reading),
  };
}

answerDownload('admin', BILL_READING_DOWNLOAD_URL, rights, call => {
  const { bill, item } = meteredItemOf(call, call.body.generate_bill_id, call.body.item_id);
  const table = tableOf(metersOf(call, item), {
    [column.unit]: ({ label }) => label,
    Name: ({ payer_name }) => payer_name,
    [column.previous]: previousOf,
    [column.current]: ({ current_reading }) => current_reading,
    [column.isNew]: ({ is_new_meter }) => (is_new_meter ? 'Yes' : ''),
    [column.downloaded]: meter => downloaded(previousOf(meter), meter.current_reading),
  });
  const heading = [
    `${bill.name}: ${item.name}`,
    'For a new meter write Yes and enter its first reading as the previous.',
  ];
  return { name: `${item.name} readings.xlsx`, bytes: spreadsheet({ Readings: { ...table, heading } }) };
});

const plain = (cell = '') => cell.toLowerCase().replaceAll(/\s+/g, ' ');

function readYesOrNo(cell: string) {
  if (!cell) return undefined;
  if (!/^(yes|y|no|n)$/i.test(cell)) throw new Refusal(`${column.isNew} must be Yes, No or empty.`);
  return /^y/i.test(cell);
}

answer(
  'admin',
  BILL_READING_UPLOAD_URL,
  { ...rights, prepare: ({ body, person }) => readSheetFile(body.file, person.id) },
  (call, rows) => {
    const { item } = meteredItemOf(call, call.body.generate_bill_id, call.body.item_id);
    const placeOf = (row: string[], title: string) => row.map(plain).indexOf(plain(title));
    const head = rows.findIndex(row => placeOf(row, column.unit) >= 0 && placeOf(row, column.current) >= 0);
    if (head < 0)
      throw new Refusal(
        `The first sheet of this file has no columns "${column.unit}" and "${column.current}". Please use the downloaded sheet.`,
      );
    const places = Object.values(column).map(title => placeOf(rows[head], title));
    const meters = new Map(metersOf(call, item).map(meter => [plain(meter.label), meter]));
    const seen = new Set<Meter>();
    const enterRow = (row: string[], at: number) => {
      const [label, previous, current, isNew, cell] = places.map(place => row[place] ?? '');
      if (at <= head || !(previous || current)) return [];
      return about(`Nothing was imported. Row ${at + 1}${label && ` (${label})`}`, () => {
        const meter = meters.get(plain(label));
        if (!meter) throw new Refusal(`No such unit is billed for ${item.name}.`);
        if (seen.has(meter)) throw new Refusal('This unit is in the file twice.');
        seen.add(meter);
        const entered = readSince(
          meter,
          readEntered(previous || undefined, current || undefined, readYesOrNo(isNew)),
          cell,
        );
        return enter(call, meter.id, entered) ? [meter] : [];
      });
    };
    return save(call, item.bill_id, () => rows.flatMap(enterRow));
  },
);

answer('admin', GENERATE_VARIABLE_BILL_URL, { permission: [adminMay.enterReadings, adminMay.editBill] }, call => {
  const { db, body } = call;
  const line = own(call, InvoiceLines, body.id);
  const invoice = db.get(Invoices, line.invoice_id);
  unitOf(call, invoice.unit_id);
  const { lines, member_notes } = unitFormOf(call, invoice, [
    // The form shows a previous reading of 0 as empty.
    { ...body, previous_reading: text(body.previous_reading) || undefined, current_reading: body.unit },
  ]);
  const [form] = lines;
  let changes: Partial<InvoiceLine>;
  if (line.type === priceType.metered) {
    const entered = readEntered(form.previous_reading, form.current_reading, flag(form.is_demanged));
    const readings = readingsAfter(db, invoice, line, entered);
    if (readings.current_reading === null) throw new Refusal('Current Reading is required.');
    const image = storeFile(db, meterPhotoFolder, body.water_image);
    if (image) deleteFile(db, meterPhotoFolder, line.image);
    changes = { ...readings, image: image || line.image };
  } else {
    checkRight(call, adminMay.editBill);
    changes = { amount: positiveAmount(form.amount, 'Base Amount') };
  }
  const { effects } = withEffects(call, () => editCharge(call, line, changes), invoice);
  if (body.member_notes !== undefined) setInvoiceNotes(call, invoice, text(member_notes, 'Notes'));
  const { ready_on, due } = standing(call, invoice.id);
  if (!ready_on) return { message: 'Saved. The bill needs another reading.' };
  // With its first readings the unit is only asked for the bill.
  const corrected = invoice.ready_on && effectsNotice(db, effects);
  return { message: sentences(`Bill saved. Rs ${money(due)} is due on it.`, corrected) };
});

/** This request names no unit, so it can change no bill. The sender keeps the photo, to enter its reading later. */
answer('admin', BILL_SAVE_URL, rights, call => {
  const { db, member, body } = call;
  const unit = text(body.unit, 'Units', 20);
  const image = storeFile(db, meterPhotoFolder, body.image);
  if (!image) throw new Refusal('Please choose image');
  const notice = { kind: noticeKinds.bill, subject: 'Meter photo', message: `Units: ${unit || 'not given'}` };
  notify(call, [member.id], { ...notice, route: 'BillView', params: { data: { image, unit } } });
  return { message: "The photo is kept in your notifications. To bill the reading, enter it on the unit's bill." };
});
