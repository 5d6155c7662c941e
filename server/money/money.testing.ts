import assert from 'node:assert/strict';
import { ledgerGroup, penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { memberType } from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { sql } from '../core/database/sql.ts';
import { Units, type UnitRow } from '../core/society/records.ts';
import { testServer } from '../testing.ts';
import { totalOf, type MoneyWork } from './amounts.ts';
import { issueBill, type BillFields, type LineFields } from './bills.ts';
import { accountsOf, createBook, setOpening } from './books.ts';
import { editCharge, linesOf } from './invoices.ts';
import { makePaid } from './payments.ts';
import { invoicesWithPenalties } from './penalty.ts';
import { accountBalances, balanceSheet, incomeAndExpenditure } from './reports.ts';
import { balances, dues, standings } from './standing.ts';
import { Accounts, Books, InvoiceLines, lineKind, type Book, type Voucher } from './tables.ts';
import { bookTransactions, cashBook, periodBalances } from './transactions.ts';

/** Ids of a book's accounts by their names. */
export const accountIdsOf = (db: Parameters<typeof accountsOf>[0], book: Book) =>
  Object.fromEntries(accountsOf(db, book.id).map(({ name, id }) => [name, id]));

/**
 * A society with one book (Cash 1,000, Bank 10,000, Sinking Fund 10,000) and three units: `a` is its owner's home of 600
 * sq ft, `b` is rented and has 850.5, `c` is closed. `on` sets the server's date.
 */
export function moneyServer(setup: Parameters<typeof testServer>[0] = {}) {
  let day = '2027-03-01';
  const server = testServer({ ...setup, clock: () => new Date(`${day}T06:00:00Z`) });
  const { db } = server;
  const home = server.society();
  const wing = server.wing(home, { name: 'A', floors: 1, units: 3 });
  const shapes = [{ sq_feet: 600 }, { sq_feet: 850.5, status: unitStatus.rented }, { status: unitStatus.closed }];
  const [a, b, c] = server.unitsOf(wing).map(({ id }, at) => (db.update(Units, id, shapes[at]), db.get(Units, id)));
  const resident = (unit_id: number, unit_status_id: number, first_name: string) =>
    server.member(home, 'user', { unit_id, unit_status_id, person: server.person({ first_name }) });
  const members = {
    committee: server.admin(home),
    owner: resident(a.id, memberType.owner, 'Anil'),
    landlord: resident(b.id, memberType.owner, 'Lata'),
    tenant: resident(b.id, memberType.tenant, 'Tara'),
  };

  const addBook = (name: string) =>
    server.transaction(work =>
      createBook(work, home.id, { name, notes: '', created_by: 'Asha Rao', hasDefaultAccounts: true }),
    );
  const book = addBook('Main');
  const account = accountIdsOf(db, book);
  for (const [name, opening] of Object.entries({ Cash: 1000_00, Bank: 10_000_00, 'Sinking Fund': 10_000_00 }))
    server.transaction(work => setOpening(work, db.get(Accounts, account[name]), opening));

  const line = (
    name: string,
    type: number,
    owner_price: number,
    rented_price = owner_price,
    closed_price = owner_price,
  ): LineFields => ({
    name,
    type,
    account_id: account[name],
    owner_price,
    rented_price,
    closed_price,
  });
  const maintenance = line('Maintenance', priceType.fixed, 1000_00, 1200_00, 500_00);
  const monthly = (name: string, month: string): Omit<BillFields, 'lines'> => ({
    society_id: home.id,
    book_id: book.id,
    name,
    is_regular: 1,
    selection: String(wing.id),
    invoice_date: `2027-${month}-01`,
    due_date: `2027-${month}-10`,
    settles_advances: 1,
    penalty_account_id: account['Late Fees'],
  });
  /** April has a penalty of 50 every 15 days, May one of 2%. */
  const bills: Record<'april' | 'may', BillFields> = {
    april: {
      ...monthly('April', '04'),
      penalty_type: penaltyType.fixed,
      penalty_value: 50_00,
      penalty_days: 15,
      lines: [maintenance, line('Sinking Fund', priceType.byArea, 25)],
    },
    may: {
      ...monthly('May', '05'),
      penalty_type: penaltyType.percentage,
      penalty_value: 2_00,
      lines: [maintenance, line('Water', priceType.metered, 2_50)],
    },
  };
  const asOf = () => ({ db, today: day });
  function on(date: string) {
    day = date;
    // A society's first transaction of a day lets the penalties grow.
    server.transaction(() => {}, home.id);
  }
  return { ...server, home, wingA: wing, a, b, c, members, book, addBook, account, line, bills, on, asOf };
}
export type MoneyServer = ReturnType<typeof moneyServer>;

/** What must hold after any operation, however it ended. */
export function checkInvariants({ db, home, a, b, c, asOf }: MoneyServer) {
  const none = (what: string, rows: unknown[]) => assert.deepEqual(rows, [], what);
  none(
    'kept sums of invoices',
    db.all`select * from invoices where
      total != (select coalesce(sum(amount), 0) from invoice_lines where invoice_id = invoices.id)
      or penalty != (select coalesce(sum(amount), 0) from invoice_lines where invoice_id = invoices.id and kind = 3)
      or paid != (select coalesce(sum(amount), 0) from allocations where invoice_id = invoices.id)
      or (ready_on = '' and paid > 0)`,
  );
  none(
    'kept sums of receipts and refunds',
    db.all`select * from vouchers where
      used != (select coalesce(sum(amount), 0) from allocations where receipt_id = vouchers.id)
      or (used > 0 and status != 2)
      or (kind = 14 and amount != (select coalesce(sum(amount), 0) from allocations where refund_id = vouchers.id))`,
  );
  none(
    "allocations that differ from their receipt's date, account or unit",
    db.all`select * from allocations join vouchers on vouchers.id = receipt_id left join invoices on invoices.id = invoice_id
      where receipt_date != vouchers.date or allocations.to_id != vouchers.from_id
        or invoices.unit_id != vouchers.unit_id or allocations.date < invoices.ready_on`,
  );
  none(
    'money that lies beside an invoice that it may pay',
    db.all`select * from vouchers join invoices using (unit_id) join bills on bills.id = bill_id
      where vouchers.kind = 9 and status = 2 and not is_deposit and used < vouchers.amount
        and ready_on != '' and paid < total
        and (invoices.id in (select value from json_each(intended)) or (settles_advances and invoices.id > settles_after))`,
  );
  assert.deepEqual(
    db.all`select date, kind, from_id, to_id, bill_id, receipt_date, amount from day_totals order by 1, 2, 3, 4, 5, 6`,
    db.all`select date, kind, from_id, to_id, bill_id, receipt_date, sum(amount) as amount from (
        select date, kind, from_id, to_id, 0 as bill_id, date as receipt_date, amount from vouchers where status = 2
        union all select date, 6, from_id, to_id, bill_id, receipt_date, amount from allocations where refund_id is null)
      group by 1, 2, 3, 4, 5, 6 order by 1, 2, 3, 4, 5, 6`,
  );

  for (const { id } of [a, b, c])
    for (const { penalty, penalties, waived } of invoicesWithPenalties(db, id, asOf().today))
      assert.equal(penalty, Math.max(totalOf(penalties) - waived, 0), 'a penalty that follows from the statement');
  const owed = dues(asOf(), home.id);
  const wallets = [a, b, c].map(({ id }) => {
    const wallet = balances(asOf(), id);
    const invoices = standings(asOf(), sql`unit_id = ${id} and ready_on != ''`);
    const paidIn = db.value<number>`
      select coalesce(sum(iif(kind = 14, -amount, amount)), 0) from vouchers where unit_id = ${id} and status = 2 and not is_deposit`!;
    assert.equal(paidIn - totalOf(invoices.map(({ total }) => ({ amount: total }))), wallet.balance - wallet.due);
    assert.equal(owed.find(({ unit_id }) => unit_id === id)?.due ?? 0, wallet.due);
    return wallet;
  });

  const books = db.findAll(Books, { society_id: home.id });
  const held = (built_in: string) =>
    totalOf(books.flatMap(book => accountBalances(db, book)).filter(row => row.built_in === built_in));
  assert.equal(held('advances'), totalOf(wallets.map(({ balance }) => ({ amount: balance }))));
  assert.equal(held('deposits'), totalOf(wallets.map(({ deposit }) => ({ amount: deposit }))));

  for (const date of ['2027-04-15', asOf().today]) {
    const sheets = books.map(book => balanceSheet(db, book, date));
    assert.equal(totalOf(sheets.map(({ otherBooks }) => ({ amount: otherBooks }))), 0);
    sheets.forEach(({ assets, liabilities, surplus, openingDifference, otherBooks }, at) => {
      assert.equal(totalOf(assets), totalOf(liabilities) + surplus + openingDifference + otherBooks);
      assert.ok(liabilities.every(({ built_in, amount }) => !built_in || built_in === 'tax' || amount >= 0));
      const { totalIncome, totalExpenses } = incomeAndExpenditure(db, books[at], { to: date });
      assert.equal(surplus, totalIncome - totalExpenses);
    });
  }

  const period = { from: '2027-04-11', to: '2027-05-20' };
  for (const book of books) {
    for (const group of [ledgerGroup.cash, ledgerGroup.bank]) {
      const listed = periodBalances(db, book, period).filter(({ account }) => account.group_id === group);
      const { rows, receipts, totalIn, totalOut } = cashBook(
        db,
        book,
        period,
        listed.map(({ account }) => account.id),
      );
      const moved = (direction: string) => totalOf(rows.filter(row => row.direction === direction));
      const received = totalOf(db.all<Voucher>`select * from vouchers where ${receipts}`);
      assert.deepEqual([received + moved('in'), moved('out')], [totalIn, totalOut]);
      assert.equal(totalOf(listed.map(({ opening, closing }) => ({ amount: closing - opening }))), totalIn - totalOut);
    }
    const inPeriod = sql`between ${period.from} and ${period.to}`;
    const received = db.all<{ amount: number }>`
      select amount from vouchers where book_id = ${book.id} and kind = 9 and date ${inPeriod}
      union all
      select allocations.amount from allocations join vouchers on vouchers.id = receipt_id join bills on bills.id = bill_id
      where allocations.date ${inPeriod}
        and iif(vouchers.book_id = ${book.id}, vouchers.date < ${period.from}, bills.book_id = ${book.id})`;
    assert.equal(totalOf(bookTransactions(db, book, period).rows.filter(row => !row.voucher)), totalOf(received));
  }
}

/** Operations on days of 2027, each followed by `checkInvariants`, and what the units owe then. */
export function moneyDays() {
  const server = moneyServer();
  const { db, a, b, c, asOf } = server;
  const invoicesOf = (unit: UnitRow) => standings(asOf(), sql`unit_id = ${unit.id}`);
  function on<Result>(day: string, operation: (work: MoneyWork) => Result) {
    server.on(`2027-${day}`);
    const { result } = server.transaction(work => ({ result: operation(work) }));
    checkInvariants(server);
    return result;
  }
  /** "due/balance; statuses" in rupees. */
  function cell(unit: UnitRow) {
    const { due, balance } = balances(asOf(), unit.id);
    return [
      `${due / 100}/${balance / 100}`,
      invoicesOf(unit)
        .map(({ status }) => status)
        .join(),
    ]
      .filter(Boolean)
      .join('; ');
  }
  const issue = (name: 'april' | 'may', more = {}) =>
    on(server.bills[name].invoice_date.slice(5), work =>
      issueBill(work, { ...server.bills[name], ...more }, [a.id, b.id, c.id]),
    );
  const pay = (day: string, unit: UnitRow, paise: number, { into = 'Bank', waive = false } = {}) =>
    on(day, work => {
      const ids = invoicesOf(unit).map(({ id }) => id);
      return makePaid(work, unit, ids, {
        date: work.today,
        waive,
        receipt: { amount: paise, accountId: server.account[into] },
      });
    });
  const readWater = (
    work: MoneyWork,
    unit: UnitRow,
    current_reading: number | null,
    previous_reading: number | null = 100,
  ) => {
    const water = db.find(InvoiceLines, { invoice_id: invoicesOf(unit).at(-1)!.id, type: priceType.metered })!;
    editCharge(work, water, { previous_reading, current_reading });
  };
  /** Charges and tax. */
  const shown = (unit: UnitRow) =>
    linesOf(db, invoicesOf(unit)[0].id)
      .filter(({ kind }) => kind !== lineKind.penalty)
      .map(line => `${line.name} ${line.amount / 100}`);
  return { ...server, on, cell, issue, pay, readWater, invoicesOf, shown };
}
