import { addDays } from '../../protocol/dates.ts';
import { penaltyOccurrence, penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { Memberships, Wings } from '../core/society/records.ts';
import { issueBill } from '../money/bills.ts';
import money from '../money/money.demo.ts';
import type { Demo } from '../scenarios/demo.ts';
import { saveType } from './bill-type-records.ts';
import { ItemTemplates, readItem, readLine } from './item-records.ts';
import { nextBill } from './schedule-dates.ts';

/** The items of Green Meadows, a schedule that takes over next month, a template, a draft and a special bill. */
export default function billTypes(demo: Demo) {
  const { db, meadows: society, members, today } = demo;
  const { book, account } = demo.get(money);
  const caller = { db, society, member: db.find(Memberships, { society_id: society.id, role: 'admin' })! };
  function item(name: string, type: number, amount: string, rent_amount = amount, closed_amount = '0') {
    const fields = { name, type, amount, rent_amount, closed_amount };
    const bill_type_item_id = db.insert(ItemTemplates, { society_id: society.id, ...readItem(fields) });
    return { ...fields, bill_type_item_id, ledger_account_id: account[name] };
  }
  const upkeep = [
    item('Maintenance', priceType.fixed, '2000', '2200', '1000'),
    item('Sinking Fund', priceType.byArea, '0.25'),
  ];
  const water = item('Water', priceType.metered, '18');
  const parking = item('Parking', priceType.fixed, '300');
  const repairs = item('Repair Fund', priceType.fixed, '1500', '1500', '1500');

  const wingIds = db.findAll(Wings, { society_id: society.id }).map(({ id }) => id);
  const regular = { is_regular: 1, selectedItems: wingIds };
  const terms = {
    balancesheet_id: book.id,
    is_advanced_settlement: 1,
    penalty_enabled: 1,
    penalty_time: penaltyOccurrence.recurring,
    penalty_days: 30,
    penalty_type_id: penaltyType.fixed,
    penalty: '100',
    penalty_ledger_account_id: account['Late Fees'],
  };
  const nextMonth = nextBill({ start: `${today.slice(0, 8)}01`, months: 1, dueRule: 25 }, today, today).start_date;
  const timing = { schedule_start_from: nextMonth, schedule_duration_month: 1, schedule_due_day_of_month: 25 };
  saveType(caller, { ...terms, ...timing, name: 'Maintenance', bill_item: upkeep }, { ...regular, kind: 'schedule' });
  saveType(
    caller,
    { ...terms, name: 'Water', template_name: 'Monthly water', bill_item: [water] },
    { ...regular, kind: 'template', selectedItems: wingIds.slice(0, 1) },
  );
  saveType(
    caller,
    { ...terms, name: 'Painting of the towers', due_date: addDays(today, 30), bill_item: [repairs] },
    { ...regular, kind: 'draft' },
  );
  const key = {
    name: 'Spare gate remote',
    desc: 'A second remote for the main gate',
    type: priceType.fixed,
    number_of_due_days: 15,
  };
  saveType(
    caller,
    { ...key, amount: '450', rent_amount: '450', closed_amount: '450' },
    { kind: 'single', is_regular: 0 },
  );

  const unitIds = [members.tenant.unit_id!];
  const head = { society_id: society.id, book_id: book.id, name: 'Second parking place', created_by: 'Asha Rao' };
  const dates = { invoice_date: today, due_date: addDays(today, 15) };
  const special = issueBill(
    demo,
    { ...head, ...dates, selection: unitIds.join(), lines: [readLine(parking)] },
    unitIds,
  ).bill;
  return { special };
}
