import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { daysBetween, format_date } from '../../protocol/dates.ts';
import { penaltyOccurrence, penaltyType, priceType } from '../../protocol/money/kinds.ts';
import {
  penaltySentence,
  type BillPayment,
  type GeneratedBill,
  type UnitBalances,
  type UnitInvoice,
  type UnitInvoiceItem,
} from '../../protocol/money/records.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { unitLabel } from '../core/society/layout.ts';
import { Units, type Membership } from '../core/society/records.ts';
import { money, priceText } from './amounts.ts';
import { lastReading, linesOf, missingReading, type Charge, type Terms } from './invoices.ts';
import { namedContactOf, seenBy } from './payers.ts';
import { invoicesWithPenalties } from './penalty.ts';
import { balances, type AsOf, type Standing } from './standing.ts';
import { Bills, Books, lineKind, type Bill, type InvoiceLine } from './tables.ts';

/** Bills and invoices as responses carry them. */

const penaltyFields = ({ penalty_type, penalty_value, penalty_days }: Terms) => ({
  penalty_type_id: penalty_type,
  penalty: penalty_type === penaltyType.percentage ? String(penalty_value / 100) : money(penalty_value),
  penalty_time: penalty_type && (penalty_days ? penaltyOccurrence.recurring : penaltyOccurrence.once),
  penalty_days,
});

export const penaltyNotice = (terms: Terms) => ({
  is_penalty: terms.penalty_type ? 1 : 0,
  penalty_msg: terms.penalty_type ? penaltySentence(penaltyFields(terms)) : '',
});

export const periodOf = ({ start_date, end_date }: Bill) =>
  [start_date, end_date].filter(Boolean).map(format_date).join(' - ');

export const billRecord = (bill: Bill): GeneratedBill => ({
  id: bill.id,
  name: bill.name,
  desc: bill.notes,
  is_regular: bill.is_regular,
  balancesheet_id: bill.book_id,
  start_date: bill.start_date,
  end_date: bill.end_date,
  invoice_date: bill.invoice_date,
  due_date: bill.due_date,
  wing_id: bill.is_regular ? bill.selection : '',
  ...penaltyFields(bill),
  ...penaltyNotice(bill),
  penalty_ledger_account_id: bill.penalty_account_id ?? '',
  is_tax: bill.tax_rate ? 1 : 0,
  tax: money(bill.tax_rate),
  tax_desc: bill.tax_notes,
  tax_ledger_account_id: bill.tax_account_id ?? '',
  is_advanced_settlement: bill.settles_advances,
  notify_member: bill.is_notified,
  member_name: bill.created_by,
  created_at: bill.created_at,
});

/** For whom money is shown, on which day. */
export type Viewing = AsOf & { member: Membership };

export function invoiceRecord({ db, today, member }: Viewing, invoice: Standing): UnitInvoice {
  const bill = db.get(Bills, invoice.bill_id);
  const contact = namedContactOf(db, seenBy(member, invoice));
  const lastPayment = db.one<{ payment_date: string; receiver_name: string }>`
    select allocations.date as payment_date, created_by as receiver_name
    from allocations join vouchers on vouchers.id = receipt_id
    where invoice_id = ${invoice.id} order by allocations.date desc, allocations.id desc`;
  return {
    ...contact,
    id: invoice.id,
    generate_bill_id: bill.id,
    wing_id: db.get(Units, invoice.unit_id).wing_id,
    balancesheet_id: bill.book_id,
    balancesheet_name: db.get(Books, bill.book_id).name,
    show_invoice_id: invoice.number,
    invoice_id: invoice.number,
    name: bill.name,
    bill_type_name: bill.name,
    interval_text: periodOf(bill),
    created_at: bill.invoice_date,
    due_date: invoice.due_date,
    number_of_days: daysBetween(invoice.due_date, today),
    status_id: invoice.status,
    notes: bill.notes,
    member_notes: invoice.notes,
    member_name: invoice.payer_name,
    ...penaltyNotice(invoice),
    is_due: invoice.daysLate || invoice.penaltyDue ? 1 : 0,
    total_amount: money(invoice.total),
    partial_amount: money(invoice.due),
    partial_paid_amount: money(invoice.paid),
    penalty_amount: money(invoice.penaltyDue),
    payment_date: '',
    receiver_name: '',
    ...lastPayment,
  };
}

/** For the committee, who may enter a payment days after it was made. Returns the function for the unit's invoices. */
export function penaltiesSoFar({ db, today }: AsOf, unit_id: number) {
  const growing = invoicesWithPenalties(db, unit_id, today).filter(({ paid, amount }) => paid < amount);
  return ({ id, waived, paid, penalty_paid }: Standing): UnitInvoice['penalty_so_far'] => {
    const fallen = growing.find(one => one.id === id)?.penalties;
    return (
      fallen && {
        fallen: fallen.map(({ date, amount }) => ({ date, amount: money(amount) })),
        less: money(waived + Math.min(penalty_paid, paid)),
      }
    );
  };
}

type Line = Charge & Partial<Pick<InvoiceLine, 'kind'>>;

type Head = Pick<Standing, 'id' | 'bill_id' | 'unit_id' | 'status' | 'notes'>;

/** Lines of an invoice, or those proposed for one. A reading that is still open comes with the meter's last one. */
export function lineRecords(db: ReadOnlyDatabase, invoice: Head, lines: readonly Line[]): UnitInvoiceItem[] {
  const { bill_id, unit_id } = invoice;
  const place = { user_bill_id: invoice.id, generate_bill_id: bill_id, unit_id, show_number: unitLabel(db, unit_id) };
  const balancesheet_id = db.get(Bills, bill_id).book_id;
  return lines.map(line => {
    const isMetered = line.type === priceType.metered;
    const previous = line.previous_reading ?? (isMetered ? lastReading(db, unit_id, bill_id, line) : undefined) ?? '';
    const current = line.current_reading ?? '';
    return {
      ...place,
      id: line.id ?? 0,
      is_computed: line.kind && line.kind !== lineKind.charge ? 1 : 0,
      balancesheet_id,
      bill_type_item_id: line.item_id ?? 0,
      ledger_account_id: line.account_id,
      name: line.name,
      desc: line.notes ?? '',
      member_notes: invoice.notes,
      type: line.type,
      status_id:
        missingReading(line) || (invoice.status === invoiceStatus.paid ? invoiceStatus.paid : invoiceStatus.unpaid),
      amount: money(line.amount ?? 0),
      total_amount: money(line.amount ?? 0),
      unit_price: priceText(line.price ?? 0),
      previous_reading: previous,
      previous_unit: previous,
      current_reading: current,
      unit: current,
      is_demanged: line.is_new_meter ?? 0,
      is_minimum: line.is_minimum ?? 0,
      minimum_amount: line.minimum_units ?? 0,
      is_free: line.is_free ?? 0,
      free_usage_amount: line.free_units ?? 0,
      image: line.image ?? '',
    };
  });
}

export const itemsOf = (db: ReadOnlyDatabase, invoice: Standing) => lineRecords(db, invoice, linesOf(db, invoice.id));

export const paymentsOn = (db: ReadOnlyDatabase, invoice_id: number): BillPayment[] =>
  db.all<{ id: number; payment_date: string; amount: number }>`
    select min(id) as id, date as payment_date, sum(amount) as amount from allocations
    where invoice_id = ${invoice_id} group by date order by date`.map(payment => ({
    ...payment,
    amount: money(payment.amount),
  }));

export function unitBalances(asOf: AsOf, unit_id: number): UnitBalances {
  const { due, balance, deposit, uncleared } = balances(asOf, unit_id);
  return {
    total_due: money(due),
    total_user_balance: money(balance),
    total_user_deposit: money(deposit),
    total_amount_pending_approval: money(uncleared),
  };
}
