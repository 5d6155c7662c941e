import { GET_PREVIOUS_UNIT_URL } from '../../protocol/billing/meters.ts';
import {
  BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL,
  BILL_UNIT_ALL_ITEM_SAVE_URL,
  BILL_UNIT_GENERATE_NEW_DETAILS_URL,
  BILL_UNIT_GENERATE_NEW_SAVE_URL,
  BILL_UNIT_ITEM_SAVE_URL,
  type UnitLine,
} from '../../protocol/billing/unit-bills.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { billOf } from '../collection/bill-access.ts';
import { effectsNotice } from '../collection/effects-notice.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, flag, id, required, text } from '../core/requests/read.ts';
import { checkRight, own } from '../core/requests/rights.ts';
import { Units } from '../core/society/records.ts';
import { amount, checkPositive, price } from '../money/amounts.ts';
import { createInvoice, proposedCharges } from '../money/bills.ts';
import { withEffects } from '../money/effects.ts';
import { billRecord, lineRecords } from '../money/invoice-records.ts';
import {
  changedMeanwhile,
  chargesOf,
  checkCharge,
  editInvoice,
  lastReading,
  setInvoiceNotes,
  type Charge,
} from '../money/invoices.ts';
import { billingContactOf } from '../money/payers.ts';
import { Books, Invoices } from '../money/tables.ts';
import { unitOf } from '../society/residents.ts';
import { postedLines } from './bill-fields.ts';
import { sentences } from './issuing.ts';
import { category, lineChoicesOf, readLimits } from './item-records.ts';
import { about, readEntered, readingsAfter } from './meters.ts';
import { unitFormOf } from './unit-forms.ts';

type Posted = { [Key in keyof UnitLine]?: unknown };
type Place = { bill_id: number; unit_id: number };

function placeOf(call: MemberCall, posted: Posted) {
  const bill = billOf(call, posted.generate_bill_id);
  return { bill, bill_id: bill.id, unit_id: unitOf(call, posted.unit_id).id };
}

function storedCharge(db: ReadOnlyDatabase, place: Place, posted: Posted) {
  const invoice = db.find(Invoices, place);
  return invoice && chargesOf(db, invoice.id).find(line => line.id === id(posted.id));
}

/** A new line, or the changes to a `stored` one, which keeps its type, its photo and its tie to the bill. */
function readCharge(db: ReadOnlyDatabase, place: Place, posted: Posted, stored?: Charge): Charge {
  const name = required(posted.name, 'Item Name', 100);
  return about(name, () => {
    const type = stored?.type ?? choice<number>(posted.type, category, 'Type');
    const charge = {
      item_id: id(posted.bill_type_item_id),
      ...stored,
      name,
      type,
      notes: text(posted.desc, 'Notes', 500),
      account_id: id(posted.ledger_account_id),
      ...readLimits(posted, type),
    };
    if (type !== priceType.metered) {
      const paise = amount(posted.amount, 'Amount');
      if (!paise && type === priceType.byArea && !db.get(Units, place.unit_id).sq_feet)
        throw new Refusal("Please enter the area in the member's details, or an amount here.");
      return { ...charge, amount: checkPositive(paise) };
    }

    const entered = readEntered(posted.previous_reading, posted.current_reading, flag(posted.is_demanged));
    // The form proposes 0 where no reading is known. Stored, it would charge the next reading in full.
    if (entered.previous === 0 && typeof entered.current !== 'number' && !entered.isNewMeter)
      entered.previous = undefined;
    return {
      ...charge,
      price: checkPositive(price(posted.unit_price, 'Unit Price'), 'Unit Price'),
      ...readingsAfter(db, place, charge, entered),
    };
  });
}

const editsOrCreates = { permission: [adminMay.generateBill, adminMay.editBill] };

answer('admin', GET_PREVIOUS_UNIT_URL, editsOrCreates, call => {
  const { db, body } = call;
  const { bill_id, unit_id } = placeOf(call, body);
  const carried = lastReading(db, unit_id, bill_id, { item_id: id(body.bill_type_item_id), name: text(body.name) });
  const stored = storedCharge(db, { bill_id, unit_id }, body);
  if (!carried || stored?.is_new_meter) return { data: carried ?? 0 };
  // The form takes this over, and a line that was read must not get another start because an earlier bill was deleted.
  return { data: stored?.previous_reading ?? carried };
});

answer('admin', BILL_UNIT_ITEM_SAVE_URL, editsOrCreates, call => {
  const { db, body } = call;
  const { bill, ...place } = placeOf(call, body);
  checkCharge(db, bill.book_id, readCharge(db, place, body, storedCharge(db, place, body)));
  return { message: 'The item is in order.' };
});

answer('admin', BILL_UNIT_ALL_ITEM_EDIT_DETAILS_URL, { permission: adminMay.editBill }, call =>
  lineChoicesOf(call.db, own(call, Books, call.body.balancesheet_id).id),
);

/** Tax and penalty are listed with an invoice's lines, and may come back with them. */
const postedCharges = (value: unknown) => postedLines(value).filter(line => !flag(line.is_computed));

answer('admin', BILL_UNIT_ALL_ITEM_SAVE_URL, { permission: adminMay.editBill }, call => {
  const { db, body } = call;
  const invoice = own(call, Invoices, body.id);
  unitOf(call, invoice.unit_id);
  const charges = new Map<number, Charge>(chargesOf(db, invoice.id).map(line => [line.id, line]));
  const added: Charge[] = [];
  const form = unitFormOf(call, invoice, postedCharges(body.bill_item));
  for (const line of form.lines) {
    const line_id = id(line.id);
    if (!line_id) {
      added.push(readCharge(db, invoice, line));
      continue;
    }
    // Only a line that went through the line form has an index. The others keep a reading that came in meanwhile.
    if (line.index === undefined) continue;
    const stored = charges.get(line_id);
    if (!stored) throw outdated(changedMeanwhile);
    charges.set(line_id, readCharge(db, invoice, line, stored));
  }
  if (added.length) checkRight(call, adminMay.addBillItem);
  for (const line of postedCharges(body.delete_item)) charges.delete(id(line.id));
  const correct = () => editInvoice(call, invoice, [...charges.values(), ...added]);
  const { effects } = withEffects(call, correct, invoice);
  if (body.member_notes !== undefined) setInvoiceNotes(call, invoice, text(form.member_notes, 'Notes'));
  return { message: sentences('Bill updated.', effectsNotice(db, effects)) };
});

answer('admin', BILL_UNIT_GENERATE_NEW_DETAILS_URL, { permission: adminMay.generateBill }, call => {
  const { db, body } = call;
  const { bill, ...place } = placeOf(call, body);
  const charges = proposedCharges(db, bill, place.unit_id);
  const lines = lineRecords(db, { ...place, id: 0, status: invoiceStatus.unpaid, notes: '' }, charges);
  const { id, name, balancesheet_id } = billRecord(bill);
  return {
    ...lineChoicesOf(db, bill.book_id),
    data: { id, name, balancesheet_id, ...billingContactOf(db, place.unit_id) },
    bill_item: lines.map((line, at) => ({
      ...line,
      id: '',
      user_bill_id: undefined,
      bill_line_id: charges[at].bill_line_id!,
    })),
  };
});

answer('admin', BILL_UNIT_GENERATE_NEW_SAVE_URL, { permission: adminMay.generateBill }, call => {
  const { db, body } = call;
  const { bill, ...place } = placeOf(call, body);
  const charges = postedCharges(body.bill_item).map(line => ({
    ...readCharge(db, place, line),
    bill_line_id: id(line.bill_line_id),
  }));
  if (charges.some(({ bill_line_id }) => !bill_line_id)) checkRight(call, adminMay.addBillItem);
  withEffects(call, () => createInvoice(call, bill, place.unit_id, charges), place);
  return { message: 'Bill created.' };
});
