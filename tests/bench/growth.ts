/*
 * Shows whether everyday requests slow down as more societies share one database. It seeds a file
 * with one society and another with 200, sends the same kinds of requests to both, and prints
 * their medians side by side. Only the large file is held against the budget, by the slowest
 * kind's time within which 95 of 100 requests are answered.
 */
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { REPORTS_BALANCESHEET_URL } from '../../protocol/accounting/reports.ts';
import { BILL_COLLECTION_LIST_URL, BILL_UNIT_LIST } from '../../protocol/collection/collection.ts';
import { BILLS_URL } from '../../protocol/collection/my-bills.ts';
import { PAYMENT_RECEIPT } from '../../protocol/collection/receipts.ts';
import { ANNOUNCEMENT_LIST_URL } from '../../protocol/community/announcements.ts';
import { COMPLAIN_LIST_URL } from '../../protocol/community/complaints.ts';
import { NOTIFICATION_LIST_URL } from '../../protocol/community/notifications.ts';
import { financialYear, lastDays, serverDate } from '../../protocol/dates.ts';
import { VISITOR_QUEUE_LIST_URL, VISITOR_SAVE_URL } from '../../protocol/gatekeeper/entries.ts';
import { VISITOR_LIST_URL } from '../../protocol/security/visitors.ts';
import { DASHBOARD_URL } from '../../protocol/shell/dashboards.ts';
import { MEMBER_LIST_URL, memberType } from '../../protocol/society/members.ts';
import { publish } from '../../server/community/announcement-records.ts';
import { categories } from '../../server/community/ticket-options.ts';
import { addTicket } from '../../server/community/ticket-records.ts';
import { Memberships } from '../../server/core/society/records.ts';
import { testServer } from '../../server/testing.ts';
import { addVisits, openBooks } from './history.ts';
import { mostWithin, requestBudget, withServer, type Everyday } from './requests.ts';
import { fill, folder, givePhones, median, report } from './shared.ts';

const today = serverDate(new Date());

const months = 3;

/**
 * Societies of 250 homes. Each month brings a bill, an announcement, ten complaints and two visits to every home. The
 * societies take turns, so that their rows lie mixed in the file as they would in life.
 */
function seed(count: number) {
  const file = join(folder, `growth-${count}.db`);
  const server = testServer({ file });
  const { db } = server;
  // A negative size is counted in KiB, so SQLite may keep about 500 MB of pages in memory while it
  // seeds.
  db.run`pragma cache_size = -500000`;
  const societies = server.transaction(work => {
    const made = Array.from({ length: count }, () => {
      // Five wings of 10 floors with 5 units make the 250 homes; 200 such societies give the
      // 50,000 units named in the report.
      const { home, token } = fill(server, 5, { floors: 10, units: 5 });
      const residents = givePhones(server, home);
      const guard = server.member(home, 'visitor', { person: server.person() });
      const tokens = { admin: token, user: server.enter(residents[19]), visitor: server.enter(guard) };
      return { home, residents, tokens, ...openBooks(work, home) };
    });
    // Announcements and complaints are made through the server's own functions, but with a `push`
    // that does nothing, so seeding notifies no phones.
    const quietly = { ...work, push: () => {} };
    // The oldest month comes first, so that rows are added in the order in which they would have
    // come about.
    for (let monthsAgo = months; monthsAgo > 0; monthsAgo--)
      for (const { home, residents, wingIds, billMonth } of made) {
        billMonth(monthsAgo);
        const member = db.find(Memberships, { society_id: home.id, role: 'admin' })!;
        const audience = { wing_ids: JSON.stringify(wingIds), type_ids: JSON.stringify([memberType.owner]) };
        publish(
          { ...quietly, society: home, member },
          { is_meeting: 0, name: 'Water', description: 'None today.', ...audience },
        );
        // Ten residents complain each month. Number 19 is among them, whose token sends the
        // resident's requests, so those pages have something to show.
        for (const member of residents.slice(10, 20))
          addTicket({ ...quietly, member }, { kind: 'complain', name: 'Leak', category_id: categories.complain[0].id });
      }
    // Two visits a month for three months are six per home, spread over 90 days.
    addVisits(work, 2 * months, 30 * months);
    return made;
  });
  server.close();
  return { file, societies };
}

type Seeded = ReturnType<typeof seed>['societies'][number];
const month = { ...lastDays(30, today), page_index: 0 };

/**
 * Each entry makes a request from a society. The third item is the role, which selects both the
 * token and the app that asks; without it the request is the admin's. The visitor's entry saves
 * something, and as the last kind it runs after the lists were timed.
 */
const everyday: Record<string, (society: Seeded) => ReturnType<Everyday[string]>> = {
  "the committee's dashboard": () => [DASHBOARD_URL, {}],
  "a resident's dashboard": () => [DASHBOARD_URL, {}, 'user'],
  "a resident's notifications": () => [NOTIFICATION_LIST_URL, {}, 'user'],
  "a resident's bills": () => [BILLS_URL, {}, 'user'],
  "a unit's bills": ({ unitIds }) => [BILL_UNIT_LIST, { id: unitIds[19] }],
  'the dues grid': () => [BILL_COLLECTION_LIST_URL, {}],
  'a page of receipts': () => [PAYMENT_RECEIPT, { ...lastDays(60, today), page_index: 0 }],
  'a balance sheet': ({ book }) => [REPORTS_BALANCESHEET_URL, { balancesheet_id: book.id, ...financialYear(today) }],
  "a wing's members": ({ wingIds }) => [MEMBER_LIST_URL, { wing_id: wingIds[0] }],
  'the announcements': () => [ANNOUNCEMENT_LIST_URL, { is_meeting: 0 }, 'user'],
  'the complaints': () => [COMPLAIN_LIST_URL, {}],
  "the visitors' history": () => [VISITOR_LIST_URL, month],
  "the gate's queue": () => [VISITOR_QUEUE_LIST_URL, {}, 'visitor'],
  "a visitor's entry": ({ unitIds }) => [
    VISITOR_SAVE_URL,
    { page: 'new_visitor', unit_id: unitIds[0], name: 'Ravi' },
    'visitor',
  ],
};

/** Every turn is another society's, so that its rows are not at hand from the turn before. */
const timeAll = ({ file, societies }: ReturnType<typeof seed>) =>
  withServer({ file, tokens: {} }, async ({ timesOf }) => {
    const times: number[][] = [];
    for (const requestOf of Object.values(everyday))
      times.push(
        await timesOf(turn => {
          // Only even places are used: 0, 2, 4 and so on to 198, then 0 again after 100 turns.
          // With ids that run on from 1, 250 to a society, unit 19 of those has an id divisible by
          // 20 (20, 520, 1020), and such units never pay. With one society the place is always 0.
          const society = societies[(turn * 2) % societies.length];
          const [endpoint, fields, role = 'admin'] = requestOf(society);
          return [endpoint, { ...fields, token: society.tokens[role as keyof Seeded['tokens']] }, role];
        }),
      );
    return times;
  });

export async function benchGrowth() {
  // Both files are complete before anything is timed, so seeding does not disturb the figures.
  const [one, many] = [seed(1), seed(200)];
  const [alone, among] = [await timeAll(one), await timeAll(many)];
  const rounded = (time: number) => +time.toFixed(1);
  // `timeAll` goes through `everyday` in the same order, so the place of a name is also that of
  // its times.
  const rows = Object.keys(everyday).map((what, at) => [
    what,
    {
      '1 society, median ms': rounded(median(alone[at])),
      '200 societies, median ms': rounded(median(among[at])),
      '200 societies, 95 of 100': rounded(mostWithin(among[at])),
    },
  ]);
  console.table(Object.fromEntries(rows));
  const size = `${Math.round(statSync(many.file).size / 1e6)} MB`;
  const what = `95 of 100 requests of the slowest kind, with 50,000 units in a file of ${size}`;
  // The worst kind decides, so one slow page can't hide behind many quick ones.
  report(what, Math.max(...among.map(mostWithin)), requestBudget);
}
