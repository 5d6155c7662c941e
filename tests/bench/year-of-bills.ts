import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { addMonths, format, setDate } from 'date-fns';
import type { Endpoint } from '../../protocol/endpoint.ts';
import { penaltyType, priceType } from '../../protocol/money/kinds.ts';
import { Units, Wings } from '../../server/core/records.ts';
import { issueBill } from '../../server/money/bills.ts';
import { createBook } from '../../server/money/books.ts';
import { accountIdsOf } from '../../server/money/money.testing.ts';
import { makePaid } from '../../server/money/payments.ts';
import { Invoices } from '../../server/money/tables.ts';
import { httpRequest, startServer, testServer } from '../../server/testing.ts';
import { fill, folder, report, sorted } from './shared.ts';

const original = join(folder, 'year-of-bills.db');

/** A bill for each of the last twelve months. One unit in twenty never pays, and half have yet to pay the last one. */
function seed() {
  const server = testServer({ file: original });
  const { db } = server;
  const { home, token } = fill(server, 5);
  const made = server.transaction(work => {
    const book = createBook(work, home.id, {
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
    const unitIds = db.findAll(Units, { society_id: home.id }).map(({ id }) => id);
    const wingIds = db.findAll(Wings, { society_id: home.id }).map(({ id }) => id);
    const penalty = {
      penalty_type: penaltyType.percentage,
      penalty_value: 1_50,
      penalty_days: 30,
      penalty_account_id: account['Late Fees'],
    };
    const head = {
      society_id: home.id,
      book_id: book.id,
      is_regular: 1,
      selection: wingIds.join(),
      settles_advances: 1,
      ...penalty,
    };
    const lines = [line('Maintenance', 2000_00), line('Sinking Fund', 300_00), line('Parking', 200_00)];

    const bills = Array.from({ length: 12 }, (_, at) => {
      const day = (date: number) => format(setDate(addMonths(new Date(), at - 12), date), 'yyyy-MM-dd');
      const dates = { start_date: day(1), end_date: day(28), invoice_date: day(1), due_date: day(25) };
      const { bill } = issueBill(work, { ...head, ...dates, name: `Bill ${at + 1}`, lines }, unitIds);
      for (const { id, unit_id, total } of db.findAll(Invoices, { bill_id: bill.id })) {
        if (unit_id % 20 === 0 || (at === 11 && unit_id % 2)) continue;
        const date = day(1 + (unit_id % 25));
        const receipt = { amount: total, accountId: account[unit_id % 7 ? 'Bank' : 'Cash'] };
        makePaid({ ...work, today: date }, { id: unit_id, society_id: home.id }, [id], { date, receipt });
      }
      return bill;
    });
    return { book, account, bills, wingIds, unitIds };
  });
  server.close();
  return { home, token, ...made };
}

let seeded: ReturnType<typeof seed> | undefined;

/** A database file of the caller's own, with 5,000 units and a year of bills. `token` is a committee member's. */
export function yearOfBills(name: string) {
  seeded ??= seed();
  const file = join(folder, `${name}.db`);
  copyFileSync(original, file);
  return { ...seeded, file };
}

export type Everyday = Record<string, (turn: number) => [Endpoint, object]>;

/** Starts a server on the file and reports each kind of request of the committee. */
export async function timeEveryday(file: string, token: string, everyday: Everyday) {
  const { origin, kill } = await startServer(file);
  try {
    for (const [what, requestFor] of Object.entries(everyday)) {
      const times: number[] = [];
      for (let turn = 0; turn < 100; turn++) {
        const [endpoint, fields] = requestFor(turn);
        const request = httpRequest('admin', endpoint, { ...fields, token });
        const [{ headers }, body] = [request, await request.text()];
        const start = performance.now();
        const response = await (
          await fetch(origin + new URL(request.url).pathname, { method: 'POST', headers, body })
        ).text();
        times.push(performance.now() - start);
        if (response.includes('"error":true')) throw new Error(response);
      }
      report(`95 of 100 requests for ${what}, with a year of bills`, sorted(times)[94], 20);
    }
  } finally {
    await kill();
  }
}
