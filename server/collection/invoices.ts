import { BILL_DETAILS_URL, BILL_USER_DELETE_URL, type SingleLineInvoice } from '../../protocol/collection/invoices.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import type { Versioned } from '../../protocol/endpoint.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { sentences } from '../billing/issuing.ts';
import { invoiceVersion } from '../billing/unit-forms.ts';
import { sql } from '../core/database/sql.ts';
import { markRead } from '../core/messages/notify.ts';
import { Refusal } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { id, text } from '../core/requests/read.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { money } from '../money/amounts.ts';
import { withEffects } from '../money/effects.ts';
import {
  invoiceRecord,
  itemsOf,
  lineRecords,
  paymentsOn,
  penaltiesSoFar,
  type Viewing,
} from '../money/invoice-records.ts';
import { chargesOf, deleteInvoice, missingReading } from '../money/invoices.ts';
import { billingContactOf } from '../money/payers.ts';
import { paymentAccountChoices } from '../money/receipt-records.ts';
import { standings, type AsOf, type Standing } from '../money/standing.ts';
import { unitOf } from '../society/residents.ts';
import { billOf } from './bill-access.ts';
import { effectsNotice } from './effects-notice.ts';
import { invoiceAskedFor, seesInvoices } from './receipt-queries.ts';
import { unitMoneyOf } from './unit-money.ts';

const invoiceIn = (asOf: AsOf, bill_id: number, unit_id: number | null) =>
  standings(asOf, sql`bill_id = ${bill_id} and unit_id = ${unit_id}`).at(0);

const detailsOf = (viewing: Viewing, invoice: Standing) => ({
  bill: invoiceRecord(viewing, invoice),
  data: itemsOf(viewing.db, invoice),
  bill_payments: paymentsOn(viewing.db, invoice.id),
});

/** Of several charges it carries the one that is likeliest to be edited, and names them all. */
function singleLineOf(viewing: Viewing, invoice: Standing): SingleLineInvoice & Versioned {
  const { db } = viewing;
  const charges = chargesOf(db, invoice.id);
  const charge = charges.find(missingReading) ?? charges.find(({ type }) => type === priceType.metered) ?? charges[0];
  const record = invoiceRecord(viewing, invoice);
  const { status_id, total_amount, name } = record;
  const desc = charges.map(line => `${line.name} ${money(line.amount)}`).join(', ');
  const [line] = lineRecords(db, invoice, [charge]);
  const version = invoiceVersion(db, invoice);
  return { ...record, ...line, status_id, total_amount, ...(charges.length > 1 && { name, desc }), version };
}

answer('admin', BILL_DETAILS_URL, { permission: seesInvoices }, call => {
  const { db, society, body } = call;
  const bill = billOf(call, body.generate_bill_id);
  const unit = unitOf(call, body.unit_id);
  const invoice = invoiceIn(call, bill.id, unit.id);
  if (!text(body.view)) return { data: invoice && singleLineOf(call, invoice) };

  const contact = billingContactOf(db, unit.id);
  const ofUnit = {
    ...unitMoneyOf(call, unit.id),
    unit_details: { ...contact, id: unit.id, wing_id: unit.wing_id, sq_feet: unit.sq_feet },
    accounts: paymentAccountChoices(db, society.id, bill.book_id),
    balancesheet_id: bill.book_id,
    app_name: society.name,
  };
  if (invoice) {
    const details = detailsOf(call, invoice);
    const ofCommittee = {
      penalty_so_far: penaltiesSoFar(call, invoice.unit_id)(invoice),
      version: invoiceVersion(db, invoice),
    };
    return { ...ofUnit, ...details, bill: { ...details.bill, ...ofCommittee }, bill_created: 1 };
  }
  const message = `${contact.show_number} has no invoice in ${bill.name}.`;
  return { ...ofUnit, bill_created: 0, billing_info: contact, data: [], message };
});

answer('user', BILL_DETAILS_URL, {}, call => {
  const { db, member, body } = call;
  // A notification can be about one of an owner's extra units.
  const extra = db.find(ExtraUnits, { unit_id: id(body.unit_id), membership_id: member.id });
  const invoice = invoiceIn(call, id(body.id), extra?.unit_id ?? member.unit_id);
  if (!invoice) throw new Refusal('Your unit has no such bill.');
  markRead(call, noticeKinds.bill, invoice.bill_id);
  return detailsOf(call, invoice);
});

answer('admin', BILL_USER_DELETE_URL, { permission: adminMay.deleteBill }, call => {
  const invoice = invoiceAskedFor(call, call.body.id);
  const { effects } = withEffects(call, () => deleteInvoice(call, invoice), invoice);
  return { message: sentences('Bill deleted.', effectsNotice(call.db, effects)) };
});
