import { BILL_UNIT_HISTORY_LIST, BILL_UNIT_LIST } from '../../protocol/collection/collection.ts';
import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import { sql } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { isDenied, notAllowed } from '../core/requests/rights.ts';
import { householdOf, isUnitOf } from '../core/society/occupancy.ts';
import { money } from '../money/amounts.ts';
import { invoiceRecord, penaltiesSoFar, unitBalances } from '../money/invoice-records.ts';
import { billingContactOf, namedContactOf, payerFields, seenBy } from '../money/payers.ts';
import { paymentAccountChoices } from '../money/receipt-records.ts';
import { bookToPay, openInvoicesOf, standings } from '../money/standing.ts';
import { showsNumbers, unitOf } from '../society/residents.ts';
import { unitMoneyOf } from './unit-money.ts';

const nothingDue = 'This unit has no unpaid bills.';

answer('admin', BILL_UNIT_LIST, { permission: adminMay.seeDuesAndReceipts }, call => {
  const { db, society, body } = call;
  const unit = unitOf(call, body.id);
  const open = openInvoicesOf(call, unit.id);
  const penaltySoFar = penaltiesSoFar(call, unit.id);
  const data = open.map(invoice => ({ ...invoiceRecord(call, invoice), penalty_so_far: penaltySoFar(invoice) }));
  const held = unitMoneyOf(call, unit.id);
  return {
    ...held,
    billing_details: billingContactOf(db, unit.id),
    data,
    total_amount: held.total_due,
    total_penalty_amount: money(open.reduce((total, { penaltyDue }) => total + penaltyDue, 0)),
    is_due: Number(data.some(({ is_due }) => is_due)),
    balancesheets: paymentAccountChoices(db, society.id, bookToPay(db, unit.id)),
    is_multiple_bc: Number(data.some(({ balancesheet_id }) => balancesheet_id !== data[0].balancesheet_id)),
    message: data.length ? '' : nothingDue,
  };
});

/** An owner may always see the dues of their own units. The tenant's contacts take the same permission as a neighbour's. */
answer('user', BILL_UNIT_LIST, {}, call => {
  const { db, member, body } = call;
  const unit = unitOf(call, body.id);
  const seesAll = !isDenied(db, member, residentMay.seeAllDues);
  if (!seesAll && !isUnitOf(db, member, unit.id)) throw new Refusal(notAllowed);
  const payer = { unit_id: unit.id, ...payerFields(householdOf(db, unit.id)) };
  const hidden = !showsNumbers(call) && { country_code_billing: '', billing_mobile: '' };
  const data = openInvoicesOf(call, unit.id).map(invoice => ({
    ...invoiceRecord(call, invoice),
    ...hidden,
    member_notes: '',
  }));
  const billing_details = { ...namedContactOf(db, seesAll ? payer : seenBy(member, payer)), ...hidden };
  return { ...unitBalances(call, unit.id), billing_details, data, message: data.length ? '' : nothingDue };
});

answer('admin', BILL_UNIT_HISTORY_LIST, { permission: adminMay.seeBillHistory }, call => {
  const unit = unitOf(call, call.body.id);
  const invoices = standings(call, sql`unit_id = ${unit.id} and ready_on != ''`)
    .map(invoice => invoiceRecord(call, invoice))
    .toReversed();
  return {
    ...unitBalances(call, unit.id),
    unpaid: invoices.filter(({ status_id }) => status_id !== invoiceStatus.paid),
    paid: invoices.filter(({ status_id }) => status_id === invoiceStatus.paid),
    unpaid_message: nothingDue,
    paid_message: 'This unit has no paid bills yet.',
  };
});
