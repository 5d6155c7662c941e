import { GENERATE_BILL_NOTIFY_UPDATE_URL, GENERATED_BILLS_DELETE_URL } from '../../protocol/billing/generated-bills.ts';
import {
  BILL_COLLECTION_LIST_URL,
  BILL_OVERDUES_LIST_URL,
  BILL_REMINDER_URL,
  BILL_TYPE_PAID_LIST_URL,
  reminderTypes,
} from '../../protocol/collection/collection.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { palette } from '../../protocol/palette.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { gridStatus, type ByUnit, type UnitEntry } from '../../protocol/unit-status.ts';
import { unitStatus } from '../../protocol/units.ts';
import { sentences } from '../billing/issuing.ts';
import { reachOfUnits, sentTo } from '../community/reach.ts';
import { anyOf, constant, sql, when } from '../core/database/sql.ts';
import { rawJson } from '../core/json.ts';
import { outdated } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { checkPassword } from '../core/requests/passwords.ts';
import { choice, id, list } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { byUnit, legendEntry, wingTextsOf } from '../core/society/layout.ts';
import { money } from '../money/amounts.ts';
import { deleteBill } from '../money/bills.ts';
import { withEffects } from '../money/effects.ts';
import { billRecord } from '../money/invoice-records.ts';
import { notifyOfDues, notifyOfInvoices } from '../money/notices.ts';
import { unitsThatHavePaid } from '../money/penalty.ts';
import { modeNameInSql } from '../money/receipt-records.ts';
import {
  daysLateOn,
  dueNow,
  dues,
  duesQuery,
  isOpen,
  isUnspent,
  isWaiting,
  standings,
  statusOfInvoice,
} from '../money/standing.ts';
import { BillLines, type Bill } from '../money/tables.ts';
import { billOf, inWing, isVisibleTo, reachesBill, wholeBillOf, wingLimitOf } from './bill-access.ts';
import { effectsNotice } from './effects-notice.ts';

const paid = legendEntry(gridStatus.paid, 'Paid', palette.green);
const due = legendEntry(gridStatus.due, 'Due', palette.amber);
const overdue = legendEntry(gridStatus.overdue, 'Overdue', palette.red);
const waiting = legendEntry(gridStatus.paymentWaiting, 'To approve', palette.indigo);
const readingAdded = legendEntry(gridStatus.readingAdded, 'Reading added', palette.teal);
const noBill = legendEntry(gridStatus.noBill, 'No bill', palette.grey);
const unsold = legendEntry(unitStatus.unsold, 'Unsold', palette.dark);

/** A closed unit that was billed or has paid is sent as an ordinary one, so that it can be tapped. */
const shownStatus = sql`case status
  when ${constant(unitStatus.noUnit)} then ${constant(unitStatus.closed)}
  when ${constant(unitStatus.closed)} then iif(
    exists (select 1 from invoices where unit_id = units.id) or exists (select 1 from vouchers where unit_id = units.id),
    ${constant(unitStatus.owner)}, status)
  else status end`;

/** The wings, the waiting payments and the wallets. */
function groundOf(call: MemberCall) {
  const { db, society } = call;
  const limit = wingLimitOf(call);
  type Sum = { unit_id: number; amount: number };
  const total = ({ unit_id, amount }: Sum) => ({ unit_id, total_amount: money(amount) });
  const waits = db.all<Sum>`
    select unit_id, sum(amount) as amount from vouchers
    where society_id = ${society.id} and ${isWaiting} ${inWing(limit)} group by unit_id`;
  const wallets = db.all<Sum>`
    select unit_id, sum(amount - used) as amount from vouchers
    where society_id = ${society.id} and ${isUnspent} and not is_deposit ${inWing(limit)} group by unit_id`;
  return {
    wings: wingTextsOf(db, society.id, limit, shownStatus),
    receiptArr: byUnit(waits.map(total)),
    advancedArr: byUnit(wallets.map(total)),
  };
}

/** Each invoice of one wing, with how it was last paid and whether anybody on the unit has read of it. */
function invoiceEntriesOf({ db, today }: MemberCall, bill: Bill, wing_id: number) {
  const paidBy = sql`(select ${modeNameInSql} from vouchers
    where id = (select receipt_id from allocations where invoice_id = invoices.id order by id desc limit 1))`;
  const isRead = sql`(select max(is_read) from memberships cross join notifications on membership_id = memberships.id
    where memberships.unit_id = units.id and record_id = ${bill.id} and notifications.kind = ${noticeKinds.bill})`;
  // Materialized, or SQLite would compute `due` anew for each of its uses.
  return rawJson<ByUnit<UnitEntry>>(
    db.value<Uint8Array>`
    with entries as materialized (
      select units.id as unit_id, ${statusOfInvoice} as status_id, ${dueNow} as due, ${isRead} as is_read,
        iif(${isOpen}, max(${daysLateOn(today)}, 0), 0) as late, iif(invoices.paid = invoices.total, ${paidBy}, '') as paid_by
      from units cross join invoices on invoices.unit_id = units.id and invoices.bill_id = ${bill.id}
      where wing_id = ${wing_id})
    select cast('{' || coalesce(group_concat(printf(
      '"unit_%d":{"status_id":%d,"total_amount":"%d.%02d","overdues":%d,"payment_type":%s%s}',
      unit_id, status_id, due / 100, due % 100, late, json_quote(coalesce(paid_by, '')),
      ',"notification":{"is_read":' || is_read || '}')), '') || '}' as blob)
    from entries`!,
  );
}

answer('admin', BILL_TYPE_PAID_LIST_URL, { permission: adminMay.seeBills }, call => {
  const { db, body } = call;
  const bill = billOf(call, body.generate_bill_id);
  const ground = groundOf(call);
  const wing = ground.wings.find(wing => wing.id === id(body.wing_id)) ?? ground.wings.at(0);
  const metered = db.findAll(BillLines, { bill_id: bill.id, type: priceType.metered });
  const hasUnsold = wing && db.one`select 1 from units where wing_id = ${wing.id} and status = ${unitStatus.unsold}`;
  const unbilled = metered.length ? [readingAdded, { ...noBill, name: 'No bill yet' }] : [noBill];
  return {
    data: {
      ...ground,
      legend: [paid, due, overdue, waiting, ...unbilled, ...(hasUnsold ? [unsold] : [])],
      bills: wing ? invoiceEntriesOf(call, bill, wing.id) : {},
      variable_items: metered.map(({ id, name, item_id }) => ({ id, name, bill_type_item_id: item_id })),
      bill: { ...billRecord(bill), may_change: Number(reachesBill(call, bill)) },
    },
  };
});

/** Serialized by the database, since thousands of units may owe something. */
const dueEntriesOf = (call: MemberCall, { billIds, lateOnly }: { billIds?: number[]; lateOnly?: boolean }) =>
  rawJson<ByUnit<UnitEntry>>(
    call.db.value<Uint8Array>`
    select cast('{' || coalesce(group_concat(printf(
      '"unit_%d":{"id":%d,"total_amount":"%d.%02d","overdues":%d}', unit_id, unit_id, due / 100, due % 100, daysLate)), '') || '}' as blob)
    from (${duesQuery(call.today, call.society.id, billIds, inWing(wingLimitOf(call)))})
    ${when(lateOnly, sql`where daysLate > 0`)}`!,
  );

const duesGridOf = (call: MemberCall, billIds?: number[]) => ({
  ...groundOf(call),
  legend: [{ ...paid, name: 'No dues' }, due, overdue, waiting],
  bills: dueEntriesOf(call, { billIds }),
});

const seesDues = { permission: adminMay.seeDuesAndReceipts };

answer('admin', BILL_COLLECTION_LIST_URL, seesDues, call => {
  const { db, society, body } = call;
  const chosen = list(body.selectedItems, id, 'The choice of bills');
  const generated_bills = db.all<{ id: number; name: string }>`
    select id, name from bills where society_id = ${society.id} ${isVisibleTo(call)} order by invoice_date desc, id desc`;
  return { data: { ...duesGridOf(call, chosen.length ? chosen : undefined), generated_bills } };
});

answer('user', BILL_COLLECTION_LIST_URL, { permission: residentMay.seeAllDues }, call => ({ data: duesGridOf(call) }));

answer('admin', BILL_OVERDUES_LIST_URL, seesDues, call => ({
  data: {
    wings: wingTextsOf(call.db, call.society.id, wingLimitOf(call), shownStatus),
    // This view shows every unit with an entry as due.
    legend: [
      { ...paid, name: 'On time' },
      { ...overdue, id: gridStatus.due },
    ],
    bills: dueEntriesOf(call, { lateOnly: true }),
  },
}));

answer('admin', BILL_REMINDER_URL, { permission: [adminMay.seeBills, adminMay.seeDuesAndReceipts] }, call => {
  const type = choice(call.body.reminder_type, reminderTypes, 'Reminder');
  checkRight(call, type === 'bill_all' ? adminMay.seeDuesAndReceipts : adminMay.seeBills);
  const hasNotPaid = sql`unit_id not in ${anyOf(unitsThatHavePaid(call, call.society.id))}`;
  if (type === 'bill_all') {
    const owed = dues(call, call.society.id, undefined, sql`and ${hasNotPaid} ${inWing(wingLimitOf(call))}`);
    return { message: sentTo('Reminder', 'unit', reachOfUnits(call.db, owed, notifyOfDues(call, owed))) };
  }
  const bill = billOf(call, call.body.generate_bill_id);
  const isAsked =
    type === 'meter'
      ? sql`${statusOfInvoice} = ${invoiceStatus.readingNeeded}`
      : sql`${statusOfInvoice} = ${invoiceStatus.unpaid} and ${hasNotPaid}`;
  const invoices = standings(call, sql`bill_id = ${bill.id} and ${isAsked} ${inWing(wingLimitOf(call))}`);
  const written = notifyOfInvoices(call, bill, invoices, type === 'meter' ? 'meter' : 'unpaid');
  return { message: sentTo('Reminder', 'unit', reachOfUnits(call.db, invoices, written)) };
});

answer('admin', GENERATE_BILL_NOTIFY_UPDATE_URL, { permission: adminMay.editBill }, call => {
  const bill = wholeBillOf(call, call.body.generate_bill_id);
  if (bill.is_notified) throw outdated('The members have been notified of this bill already.');
  const invoices = standings(call, sql`bill_id = ${bill.id}`);
  const written = notifyOfInvoices(call, bill, invoices, 'issued');
  return { message: sentTo('Notification', 'unit', reachOfUnits(call.db, invoices, written)) };
});

answer('admin', GENERATED_BILLS_DELETE_URL, { permission: adminMay.deleteBill }, call =>
  checkPassword(call, () => {
    const bill = wholeBillOf(call, call.body.id);
    const { effects } = withEffects(call, () => deleteBill(call, bill), { bill_id: bill.id });
    return { message: sentences('Bill deleted.', effectsNotice(call.db, effects)) };
  }),
);
