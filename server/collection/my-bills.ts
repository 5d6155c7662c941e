import { BILL_SAVE_URL } from '../../protocol/billing/meters.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { readEntered, readingsAfter } from '../billing/meters.ts';
import { anyOf, sql } from '../core/database/sql.ts';
import { storeFile } from '../core/documents/files.ts';
import { markRead } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { id, required } from '../core/requests/read.ts';
import { money } from '../money/amounts.ts';
import { withEffects } from '../money/effects.ts';
import { invoiceRecord, unitBalances } from '../money/invoice-records.ts';
import { editCharge, missingReading } from '../money/invoices.ts';
import { standing, standings } from '../money/standing.ts';
import { InvoiceLines, Invoices, meterPhotoFolder } from '../money/tables.ts';
import { askAboutOpenCheckouts, creditConfirmed } from './open-checkouts.ts';
import { visiblePayNow } from './ways-to-pay.ts';

answer('user', BILLS_URL, { prepare: askAboutOpenCheckouts }, (call, asked) => {
  creditConfirmed(call, asked);
  const unit_id = call.member.unit_id!;
  const invoices = standings(call, sql`unit_id = ${unit_id}`).map(invoice => invoiceRecord(call, invoice));
  const unpaid = invoices.filter(({ status_id }) => status_id !== invoiceStatus.paid);
  // An unpaid bill's notification is read by opening its invoice. Nobody would look for the others among the paid ones.
  call.db.run`
    update notifications set is_read = 1, read_at = ${call.now}
    where membership_id = ${call.member.id} and is_read = 0 and kind = ${noticeKinds.bill}
      and record_id not in ${anyOf(unpaid.map(bill => bill.generate_bill_id))}`;
  markRead(call, noticeKinds.payment);
  return {
    ...unitBalances(call, unit_id),
    unpaid,
    paid: invoices.filter(({ status_id }) => status_id === invoiceStatus.paid).toReversed(),
    unpaid_message: 'Nothing to pay. New bills will show here.',
    paid_message: 'No paid bills yet.',
    visible_pay_now: visiblePayNow(call),
    visible_wallet: 1,
    visible_statement: 1,
  };
});

answer('user', BILL_SAVE_URL, {}, call => {
  const { db, member, body } = call;
  const line = db.find(InvoiceLines, { id: id(body.id) });
  const invoice = line && db.find(Invoices, { id: line.invoice_id, unit_id: member.unit_id });
  if (!line || !invoice) throw new Refusal('Your unit has no such bill.');
  if (missingReading(line) !== invoiceStatus.readingNeeded)
    throw outdated('This reading was entered already. If it is wrong, please ask the committee to correct it.');
  const entered = readEntered(undefined, required(body.unit, 'Current Reading'));
  const image = storeFile(db, meterPhotoFolder, body.image);
  if (!image) throw new Refusal('Please choose image');

  const readings = readingsAfter(db, invoice, line, entered, { byResident: true });
  withEffects(call, () => editCharge(call, line, { ...readings, image }), invoice);
  if (readings.previous_reading === null)
    return { message: 'Reading saved. The committee will add the previous reading.' };
  const { ready_on, due } = standing(call, invoice.id);
  return { message: ready_on && due ? `Reading saved. Rs ${money(due)} is due on this bill.` : 'Reading saved.' };
});
