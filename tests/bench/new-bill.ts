/*
 * Times two heavy requests of the committee: issuing a bill to 5,000 units and then raising its
 * prices. Both go through the admin's endpoints, as the app would send them, in one fresh
 * database. The second depends on the first, since it opens the bill just issued and sends its
 * form back changed.
 */
import { join } from 'node:path';
import {
  GENERATE_BILL_EDIT_DETAILS,
  GENERATE_BILL_UPDATE_URL,
  GENERATE_BILL_URL,
} from '../../protocol/billing/bill-forms.ts';
import { serverDate } from '../../protocol/dates.ts';
import { Wings } from '../../server/core/society/records.ts';
import { createBook } from '../../server/money/books.ts';
import { accountIdsOf } from '../../server/money/money.testing.ts';
import { testServer } from '../../server/testing.ts';
import { fill, folder, givePhones, report } from './shared.ts';

/** A bill of three lines for 5,000 units, whose members each have a phone and are notified. */
export async function benchNewBill() {
  // Pushes end in a function that does nothing, so the figure holds the server's share of
  // notifying but no delivery.
  const server = testServer({ file: join(folder, 'new-bill.db'), sendPush: async () => undefined });
  const { db, request } = server;
  const { home, token } = fill(server, 5);
  givePhones(server, home);
  const book = server.transaction(work =>
    createBook(work, home.id, { name: 'Main', notes: '', created_by: '', hasDefaultAccounts: true }),
  );
  const account = accountIdsOf(db, book);
  const line = (name: string) => ({
    name,
    type: 1,
    amount: '700',
    rent_amount: '800',
    ledger_account_id: account[name],
  });
  const bill = {
    name: 'This month',
    balancesheet_id: book.id,
    due_date: serverDate(new Date()),
    selectedItems: db.findAll(Wings, { society_id: home.id }).map(({ id }) => id),
    bill_item: ['Maintenance', 'Sinking Fund', 'Parking'].map(line),
    is_advanced_settlement: 1,
    notify_member: 1,
  };
  const start = performance.now();
  await request('admin', GENERATE_BILL_URL, bill, { token });
  report('A bill for 5,000 units is issued, with its notifications', performance.now() - start, 1000);

  // No condition is needed, as the request above issued the only bill in this database.
  const generate_bill_id = db.value<number>`select id from bills`!;
  const opened = { generate_bill_id, is_regular: 1 };
  const { data, bill_item } = await request('admin', GENERATE_BILL_EDIT_DETAILS, opened, { token });
  const raised = bill_item!.map(item => ({ ...item, is_dirty: 2, amount: '750' }));
  // The opened form is returned whole, with only the lines replaced and the penalty's flag passed
  // under the name that the update takes.
  const edit = { ...data, ...opened, penalty_enabled: data.is_penalty, bill_item: raised };
  // Starts after the form was fetched, so only the update itself is measured.
  const editStart = performance.now();
  await request('admin', GENERATE_BILL_UPDATE_URL, edit, { token });
  report('Its prices are raised', performance.now() - editStart, 1200);
  server.close();
}
