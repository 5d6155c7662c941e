import { invoiceStatus } from '../../protocol/collection/invoices.ts';
import { priceType, voucherKind } from '../../protocol/money/kinds.ts';
import { table, types } from '../core/database/schema.ts';
import { tableOf, type Cell, type Page } from '../core/documents/documents.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { unitLabel } from '../core/society/layout.ts';
import { Memberships, Societies } from '../core/society/records.ts';
import { money, priceText } from './amounts.ts';
import { inWords } from './in-words.ts';
import { paymentsOn, penaltyNotice, periodOf } from './invoice-records.ts';
import { linesOf, missingReading } from './invoices.ts';
import { seenBy } from './payers.ts';
import { billsPaidBy, receiptRecord } from './receipt-records.ts';
import type { Standing } from './standing.ts';
import { Bills, lineKind, type InvoiceLine, type Voucher } from './tables.ts';

/** `instruction` is printed on every invoice. */
export const BillSettings = table(
  'bill_settings',
  { id: types.id, society_id: types.of(Societies), instruction: types.text },
  { unique: ['society_id'] },
);

/** Paise as a cell of a PDF or a spreadsheet. */
export const rupeesCell = (paise: number): Cell => ({ rupees: money(paise) });

type Reader = Pick<MemberCall, 'db' | 'society' | 'member'>;

/** Who bills whom, as a tax office asks for it. The payer's part is for the payer and the committee. */
function parties({ db, society, member }: Reader, made: { payer_id: number | null }) {
  const payer = db.find(Memberships, { id: seenBy(member, made).payer_id });
  return {
    'Billing Address': payer?.billing_address,
    'Member GSTIN': payer?.gst_number,
    'Issued By': [society.billing_name, society.billing_address].filter(Boolean).join(', '),
    'Registration No.': society.register_no,
    'Society GSTIN': society.gst_number,
  };
}

function basisOf(line: InvoiceLine, { sq_feet, daysLate, paid, total, penalty }: Standing) {
  if (line.kind === lineKind.penalty && paid < total - penalty)
    return daysLate
      ? `So far, ${daysLate} ${daysLate === 1 ? 'day' : 'days'} after the due date`
      : 'For the time before the bill was raised';
  const price = `Rs ${priceText(line.price ?? 0)}`;
  if (line.type === priceType.byArea && line.price && Math.abs(line.price * sq_feet - (line.amount ?? 0)) < 1)
    return `${sq_feet} sq ft at ${price}`;
  if (line.type !== priceType.metered) return '';
  if (missingReading(line)) return 'The meter reading is still needed';
  const reading = `Reading ${line.previous_reading} to ${line.current_reading} at ${price} a unit`;
  if (line.is_minimum) return `${reading}, at least ${line.minimum_units} units`;
  return line.is_free ? `${reading}, ${line.free_units} units free` : reading;
}

function statusText({ ready_on, status }: Standing) {
  if (!ready_on) return 'Waiting for a meter reading';
  return status === invoiceStatus.paid ? 'Paid' : 'Unpaid';
}

export function invoicePage(reader: Reader, invoice: Standing): Page {
  const { db, society } = reader;
  const bill = db.get(Bills, invoice.bill_id);
  const lines = tableOf(linesOf(db, invoice.id), {
    Item: ({ name }) => name,
    Details: line => [line.notes, basisOf(line, invoice)].filter(Boolean).join('. '),
    Amount: line => (missingReading(line) ? '' : rupeesCell(line.amount ?? 0)),
  });
  if (invoice.ready_on)
    lines.totals = [
      { Item: 'Total', Amount: rupeesCell(invoice.total) },
      { Item: 'Paid', Amount: rupeesCell(invoice.paid) },
      { Item: 'Due', Amount: rupeesCell(invoice.due) },
    ];
  const payments = paymentsOn(db, invoice.id);
  const paid = tableOf(payments, {
    Date: ({ payment_date: date }) => ({ date }),
    Amount: ({ amount: rupees }) => ({ rupees }),
  });
  const texts = {
    Notes: [bill.notes, invoice.notes].filter(Boolean).join('\n'),
    'Late Payment': invoice.penalty_type ? `${penaltyNotice(invoice).penalty_msg}.` : '',
    Instruction: db.find(BillSettings, { society_id: society.id })?.instruction ?? '',
  };
  return {
    society,
    title: `Invoice ${invoice.number}`,
    facts: {
      'Billed To': invoice.payer_name,
      Unit: unitLabel(db, invoice.unit_id),
      'Bill For': bill.name,
      Period: periodOf(bill),
      'Bill Date': { date: bill.invoice_date },
      'Due Date': { date: invoice.due_date },
      Status: statusText(invoice),
      ...parties(reader, invoice),
    },
    body: [
      lines,
      ...(payments.length ? [{ ...paid, title: 'Payments' }] : []),
      ...Object.entries(texts).flatMap(([title, text]) => (text ? { title, text } : [])),
    ],
  };
}

/** An approved receipt, or a refund. */
export function receiptPage(call: Reader, payment: Voucher): Page {
  const { db, society, member } = call;
  const voucher = seenBy(member, payment);
  const receipt = receiptRecord(call, voucher);
  const isRefund = voucher.kind === voucherKind.refund;
  const paid = billsPaidBy(db, voucher.id);
  const rows: Cell[][] = paid.map(({ name, show_invoice_id, amount: rupees }) => [name, show_invoice_id, { rupees }]);
  const spent = db.value<number>`
    select coalesce(sum(amount), 0) from allocations where receipt_id = ${voucher.id} and invoice_id is not null`!;
  const rest = voucher.amount - spent;
  const ofWallet = isRefund ? 'Refund from the wallet' : 'Advance';
  const ofDeposit = isRefund ? 'Refund of the deposit' : 'Deposit';
  if (rest) rows.push([voucher.is_deposit ? ofDeposit : ofWallet, '', rupeesCell(rest)]);
  const notes = [receipt.receipt_notes, receipt.payment_notes].filter(Boolean).join('\n');
  return {
    society,
    title: `${isRefund ? 'Refund' : 'Receipt'} ${receipt.receipt_number}`,
    facts: {
      [isRefund ? 'Refunded To' : 'Received From']: receipt.billing_name,
      Unit: receipt.show_number,
      Date: { date: voucher.date },
      Amount: rupeesCell(voucher.amount),
      'Payment Mode': receipt.payment_method_name,
      Account: receipt.ledger_account_name,
      'Bank Name': voucher.bank_name,
      'Cheque No.': voucher.cheque_number,
      'Transaction Id': voucher.txn_ref || voucher.txn_id,
      'Voucher No.': voucher.custom_number,
      [isRefund ? 'Created By' : 'Received By']: voucher.created_by,
      ...parties(call, payment),
    },
    body: [
      { columns: ['For', 'Invoice', 'Amount'], rows, totals: [{ For: 'Total', Amount: rupeesCell(voucher.amount) }] },
      { title: 'Amount in Words', text: inWords(voucher.amount) },
      ...(notes ? [{ title: 'Notes', text: notes }] : []),
      {
        text: `${isRefund ? 'Paid' : 'Received with thanks'} on behalf of ${society.name}. Issued electronically; it needs no signature.`,
      },
    ],
  };
}
