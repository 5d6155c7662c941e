/*
 * Gives a society a past: books, monthly bills with their payments, and visits. `openBooks` must
 * come first, as it creates the accounts that its `billMonth` charges and pays into. Bills go
 * through the same functions as the server's own, each with the date of its day, while visits are
 * written by one SQL statement because there are so many.
 */
import { addMonths, format, setDate } from 'date-fns';
import { penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { visitorStatus } from '../../protocol/security/visitors.ts';
import type { Work } from '../../server/core/requests/answer.ts';
import { Memberships, Units, Wings, type Society } from '../../server/core/society/records.ts';
import { issueBill } from '../../server/money/bills.ts';
import { createBook } from '../../server/money/books.ts';
import { accountIdsOf } from '../../server/money/money.testing.ts';
import { receive } from '../../server/money/payments.ts';
import { growPenalties } from '../../server/money/settling.ts';
import { Invoices } from '../../server/money/tables.ts';

/** Opens a society's books. `billMonth` then issues the bill of a past month, and has it paid. */
export function openBooks(work: Work, { id: society_id }: Society) {
  const { db } = work;
  const book = createBook(work, society_id, {
    name: 'Main',
    notes: '',
    created_by: 'Asha Rao',
    hasDefaultAccounts: true,
  });
  const account = accountIdsOf(db, book);
  const line = (name: string, price: number) => ({
    name,
    type: priceType.fixed,
    account_id: account[name],
    owner_price: price,
    rented_price: price,
    closed_price: 0,
  });
  const unitIds = db.findAll(Units, { society_id }).map(({ id }) => id);
  const wingIds = db.findAll(Wings, { society_id }).map(({ id }) => id);
  const terms = {
    society_id,
    book_id: book.id,
    is_regular: 1,
    selection: wingIds.join(),
    settles_advances: 1,
    penalty_type: penaltyType.percentage,
    penalty_value: 1_50,
    penalty_days: 30,
    penalty_account_id: account['Late Fees'],
    lines: [line('Maintenance', 2000_00), line('Sinking Fund', 300_00), line('Parking', 200_00)],
  };

  /** One unit in twenty never pays, one in ten always pays late, and half have yet to pay last month's. */
  function billMonth(monthsAgo: number) {
    const month = addMonths(new Date(), -monthsAgo);
    // Indexed by the day of the month. Day 0 is the last day of the month before and only fills
    // the first place; stopping at 28 keeps every date within any month.
    const days = Array.from({ length: 29 }, (_, date) => format(setDate(month, date), 'yyyy-MM-dd'));
    const dates = { start_date: days[1], end_date: days[28], invoice_date: days[1], due_date: days[25] };
    // The same work on another day, so that a bill or payment is booked as if that day were today.
    const on = (today: string) => ({ ...work, today });
    const { bill } = issueBill(on(days[1]), { ...terms, ...dates, name: format(month, 'MMMM yyyy') }, unitIds);
    for (const { id, unit_id, total } of db.findAll(Invoices, { bill_id: bill.id })) {
      // Unit 40 never pays, and unit 7 still owes last month's bill but has paid the older ones.
      if (unit_id % 20 === 0 || (monthsAgo === 1 && unit_id % 2)) continue;
      // Unit 13 pays on the 27th, two days after the due date. The others pay on days 1 to 25:
      // unit 7 on the 8th, unit 24 on the 25th, still in time.
      const date = days[unit_id % 10 === 3 ? 27 : 1 + (unit_id % 25)];
      const receipt = { date, amount: total, accountId: account[unit_id % 7 ? 'Bank' : 'Cash'], intended: [id] };
      receive(on(date), { id: unit_id, society_id }, receipt);
    }
    // Runs after the receipts, and with the real date, not that of the bill.
    growPenalties(work, society_id);
    return bill;
  }
  return { book, account, wingIds, unitIds, billMonth };
}

/** So many visits to every home of the server, spread evenly over the last days. The newest are still inside. */
export function addVisits({ db, now }: Work, perHome: number, days: number) {
  const homes = db.findAll(Memberships, { role: 'user' }).length;
  const count = perHome * homes;
  // Row numbers follow this order, which puts ids 1, 251 and 501 next to each other. With 250
  // members to a society, neighbouring visits thus belong to different societies.
  db.run`create temp table hosts as select id, society_id, unit_id from memberships where role = 'user' order by id % 250, id`;
  // Counts n down, so the oldest visit is inserted first. For 250 homes with six visits over 90
  // days, n starts at 1,500 and a step is 5,184 seconds. The remainder of n gives each host
  // exactly six. Visits with n below 2.5, the newest two, have no time of leaving. The cast keeps
  // names like 'Guest 5' from reading 'Guest 5.0'.
  db.run`
    with recursive visits(n) as (select cast(${count} as integer) union all select n - 1 from visits where n > 1)
    insert into visitors (society_id, unit_id, host_id, name, contact, status, created_at, out_time)
    select society_id, unit_id, id, 'Guest ' || n, 9300000000 + n, ${visitorStatus.approved},
      datetime(${now}, (-n * ${(days * 86_400) / count}) || ' seconds'), iif(n < ${homes / 100}, '', ${now})
    from visits cross join hosts on hosts.rowid = 1 + n % ${homes}`;
  db.run`drop table hosts`;
}
