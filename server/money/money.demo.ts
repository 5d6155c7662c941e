import { addMonths, endOfMonth, format, parseISO, setDate, startOfMonth } from 'date-fns';
import { paymentMode, penaltyType, priceType, voucherKind } from '../../protocol/money/kinds.ts';
import { Units, Wings } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import type { MoneyWork } from './amounts.ts';
import { issueBill, type LineFields } from './bills.ts';
import { accountsOf, createBook, setOpening } from './books.ts';
import { BillSettings } from './documents.ts';
import { editCharge, lastReading } from './invoices.ts';
import { makePaid, receive } from './payments.ts';
import { growPenalties } from './settling.ts';
import { standing } from './standing.ts';
import { Accounts, InvoiceLines, Invoices } from './tables.ts';
import { saveVoucher } from './vouchers.ts';

const created_by = 'Asha Rao';
const iso = (date: Date) => format(date, 'yyyy-MM-dd');

/**
 * The books of Green Meadows: four monthly bills, of which most are paid and some overdue, and a water bill whose
 * readings are half entered. The owner has this month's bill to pay, and the neighbour's payment waits for a decision.
 */
export default function money(demo: Demo) {
  const { db, meadows, members, today } = demo;
  const months = [-3, -2, -1, 0].map(offset => addMonths(startOfMonth(parseISO(today)), offset));
  /** The work on a day of a month, but never in the future. */
  function on(month: Date, day: number): MoneyWork {
    const date = [iso(setDate(month, day)), today].toSorted()[0];
    return { db, today: date, now: [`${date} 10:30:00`, demo.now].toSorted()[0] };
  }

  const opened = on(months[0], 1);
  const book = createBook(opened, meadows.id, {
    name: 'Main Accounts',
    notes: '',
    created_by,
    hasDefaultAccounts: true,
  });
  const account = Object.fromEntries(accountsOf(db, book.id).map(({ name, id }) => [name, id]));
  const openings = {
    Cash: 18_500,
    Bank: 412_000,
    'Fixed Deposits': 900_000,
    'Share Capital': 56_000,
    'Reserve Fund': 494_500,
    'Sinking Fund': 780_000,
  };
  for (const [name, rupees] of Object.entries(openings))
    setOpening(opened, db.get(Accounts, account[name]), rupees * 100);

  const instruction =
    'Please pay by the due date, in the app or at the society office. Name your flat with every transfer.';
  db.insert(BillSettings, { society_id: meadows.id, instruction });
  db.run`update units set sq_feet = 650 + position % 3 * 200 where society_id = ${meadows.id} and not sq_feet`;
  const units = db.findAll(Units, { society_id: meadows.id });
  const wingIds = db.findAll(Wings, { society_id: meadows.id }).map(({ id }) => id);
  const line = (name: string, type: number, owner_price: number, rented_price = owner_price): LineFields => ({
    name,
    type,
    account_id: account[name],
    owner_price,
    rented_price,
    closed_price: type === priceType.fixed ? owner_price / 2 : 0,
  });
  function issue(name: string, month: Date, lines: LineFields[], billed = units) {
    const work = on(month, 1);
    const dates = {
      start_date: iso(month),
      end_date: iso(endOfMonth(month)),
      invoice_date: work.today,
      due_date: iso(endOfMonth(month)),
    };
    const penalty = {
      penalty_type: penaltyType.fixed,
      penalty_value: 100_00,
      penalty_days: 30,
      penalty_account_id: account['Late Fees'],
    };
    const selection = wingIds.filter(id => billed.some(unit => unit.wing_id === id)).join();
    const head = {
      society_id: meadows.id,
      book_id: book.id,
      is_regular: 1,
      selection,
      settles_advances: 1,
      created_by,
    };
    const fields = { ...head, ...dates, ...penalty, name: `${name} ${format(month, 'MMMM yyyy')}`, lines };
    return issueBill(
      work,
      fields,
      billed.map(({ id }) => id),
    ).bill;
  }

  const demoUnits = [members.owner.unit_id, members.neighbour.unit_id];
  /** Every 19th unit has stopped paying, and every third is yet to pay this month. */
  function collect(bill_id: number, month: Date) {
    const age = months.length - 1 - months.indexOf(month);
    for (const { id, unit_id } of db.findAll(Invoices, { bill_id })) {
      const isOwing = demoUnits.includes(unit_id)
        ? !age
        : (unit_id % 19 === 0 && age < 3) || (unit_id % 3 === 0 && !age);
      const work = on(month, 4 + (unit_id % 20));
      const { due } = standing(work, id);
      if (isOwing || !due) continue;
      const mode = unit_id % 5 ? paymentMode.transfer : paymentMode.cheque;
      const details = {
        mode,
        transfer_kind: 'UPI',
        bank_name: 'City Co-operative Bank',
        cheque_number: String(400_000 + id),
        created_by,
      };
      const receipt = { amount: due, accountId: account[unit_id % 8 ? 'Bank' : 'Cash'], details };
      makePaid(work, db.get(Units, unit_id), [id], { date: work.today, receipt });
    }
  }
  function readMeters(bill_id: number, month: Date, isRead = (_unit_id: number) => true) {
    for (const { id: invoice_id, unit_id } of db
      .findAll(Invoices, { bill_id })
      .filter(invoice => isRead(invoice.unit_id))) {
      const water = db.find(InvoiceLines, { invoice_id })!;
      const previous_reading = lastReading(db, unit_id, bill_id, water) ?? 300 + unit_id * 7;
      editCharge(on(month, 3), water, { previous_reading, current_reading: previous_reading + 9 + (invoice_id % 11) });
    }
  }

  const early = { date: opened.today, accountId: account.Bank, details: { transfer_kind: 'NEFT', created_by } };
  receive(opened, units[3], { ...early, amount: 15_000_00 });
  receive(opened, db.get(Units, members.tenant.unit_id!), { ...early, amount: 5000_00, isDeposit: true });
  const upkeep = [line('Maintenance', priceType.fixed, 2000_00, 2200_00), line('Sinking Fund', priceType.byArea, 25)];
  const costs = [
    [5, 'Security', 62_000, 'Guards of the month'],
    [5, 'Housekeeping', 34_000, 'Cleaning of the common areas'],
    [9, 'Electricity', 27_450, 'Lifts, pumps and lights'],
    [14, 'Water Supply', 16_800, 'Tankers'],
    [18, 'Lift Maintenance', 8500, 'Service visit'],
    [21, 'Repairs', 3200, 'Plumbing in the pump room'],
  ] as const;

  const bills = months.map((month, at) => {
    const bill = issue('Maintenance', month, upkeep);
    collect(bill.id, month);
    for (const [day, name, rupees, notes] of costs) {
      const work = on(month, day);
      const amount = (rupees + (rupees % 1000) * at) * 100;
      const from_id = account[rupees < 5000 ? 'Cash' : 'Bank'];
      saveVoucher(work, book, {
        kind: voucherKind.expense,
        from_id,
        to_id: account[name],
        amount,
        date: work.today,
        notes,
        created_by,
      });
    }
    const work = on(month, 25);
    const interest = {
      kind: voucherKind.income,
      from_id: account['Bank Interest'],
      to_id: account.Bank,
      amount: 5437_50,
    };
    saveVoucher(work, book, { ...interest, date: work.today, notes: 'Interest on fixed deposits', created_by });
    return bill;
  });

  const wingA = units.filter(({ wing_id }) => wing_id === wingIds[0]);
  const waterBills = months.slice(-2).map((month, isLast) => {
    const bill = issue('Water', month, [line('Water', priceType.metered, 18_00)], wingA);
    readMeters(bill.id, month, unit_id => !isLast || (unit_id % 2 === 0 && !demoUnits.includes(unit_id)));
    collect(bill.id, month);
    return bill;
  });

  growPenalties(demo, meadows.id);
  const neighbour = db.get(Units, members.neighbour.unit_id!);
  const { id, due } = standing(demo, db.find(Invoices, { bill_id: bills.at(-1)!.id, unit_id: neighbour.id })!.id);
  const details = {
    mode: paymentMode.transfer,
    transfer_kind: 'UPI',
    txn_ref: '436019284417',
    notes: 'Paid this morning.',
  };
  receive(demo, neighbour, { amount: due, date: today, isWaiting: true, intended: [id], details });
  return { book, account, bills, waterBills };
}
