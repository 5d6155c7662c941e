/*
 * Times the pages that list generated bills, their statistics and a wing's water readings. It
 * first adds two metered bills to a year of bills, through a server of its own on the same file,
 * and then hands that file to `timeEveryday`.
 */
import { GENERATED_BILLS_LIST_URL, GENERATED_BILLS_ST_URL } from '../../protocol/billing/generated-bills.ts';
import { WATER_PREVIOUS_READING_LIST_URL } from '../../protocol/billing/meters.ts';
import { lastDays, serverDate } from '../../protocol/dates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { issueBill } from '../../server/money/bills.ts';
import { BillLines } from '../../server/money/tables.ts';
import { testServer } from '../../server/testing.ts';
import { timeEveryday } from './requests.ts';
import { yearOfBills } from './year-of-bills.ts';

const today = serverDate(new Date());

export async function benchGeneratedBills() {
  const { file, token, home, book, account, bills, wingIds, unitIds } = yearOfBills('generated-bills');
  const server = testServer({ file });
  // Order matters here. The first water bill is issued and its lines get a reading of 5; only then
  // is the second issued, so the update leaves its lines alone. The second bill's id and line are
  // what the readings are asked for.
  const water = server.transaction(work => {
    const prices = { owner_price: 18_00, rented_price: 18_00, closed_price: 0 };
    const lines = [{ name: 'Water', type: priceType.metered, account_id: account.Water, ...prices }];
    const dates = { invoice_date: work.today, due_date: work.today };
    const fields = { society_id: home.id, book_id: book.id, name: 'Water', is_regular: 1, ...dates, lines };
    issueBill(work, fields, unitIds);
    work.db.run`update invoice_lines set previous_reading = 5, current_reading = 5 where type = ${priceType.metered}`;
    const { id } = issueBill(work, fields, unitIds).bill;
    return { id, item_id: work.db.find(BillLines, { bill_id: id })!.id };
  });
  // The year's bills were all made a moment ago.
  server.db.run`update bills set created_at = invoice_date`;
  // Closed before the timing, which works on the same file.
  server.close();
  await timeEveryday(file, token, {
    'the list of bills': () => [GENERATED_BILLS_LIST_URL, { ...lastDays(31, today), is_regular: 1 }],
    "a bill's statistics": () => [GENERATED_BILLS_ST_URL, { generate_bill_id: bills.at(-1)!.id }],
    "a wing's readings": turn => [
      WATER_PREVIOUS_READING_LIST_URL,
      { ...water, wing_id: wingIds[turn % wingIds.length] },
    ],
  });
}
