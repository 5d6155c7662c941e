import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  BILL_TYPE_DELETE_URL,
  BILL_TYPE_DETAILS_URL,
  BILL_TYPE_LIST_URL,
  BILL_TYPE_NOT_REGULAR_LIST_URL,
  BILL_TYPE_NOT_REGULAR_SAVE_URL,
  BILL_TYPES_SAVE_DRAFT_URL,
  GENERATE_BILL_EDIT_DETAILS,
  GENERATE_BILL_UPDATE_URL,
  GENERATE_BILL_URL,
  GENERATE_NOT_REGULAR_BILL_URL,
  GENERATE_SCHEDULE_BILL_URL,
  GROUP_GENERATE_BILL_UPDATE_URL,
} from '../../protocol/billing/bill-forms.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import { Notifications } from '../core/messages/notify.ts';
import { Memberships, Units, type Person } from '../core/society/records.ts';
import { deleteBill } from '../money/bills.ts';
import { createBook } from '../money/books.ts';
import { accountIdsOf, moneyServer } from '../money/money.testing.ts';
import { makePaid } from '../money/payments.ts';
import { standing } from '../money/standing.ts';
import { Bills, Invoices } from '../money/tables.ts';
import { attempt } from '../testing.ts';
import { BillTypes } from './bill-type-records.ts';

function society(setup?: Parameters<typeof moneyServer>[0]) {
  const server = moneyServer(setup);
  const { db, account, book, wingA, members } = server;
  const post = <Body, Result extends ApiResponse>(
    endpoint: Endpoint<Body, Result>,
    fields: object,
    by = members.committee,
  ) => server.request('admin', endpoint, fields as never, { token: server.enter(by) });
  const upkeep = {
    name: 'Maintenance',
    type: 1,
    amount: '1000',
    rent_amount: '1200',
    closed_amount: '500',
    ledger_account_id: account.Maintenance,
  };
  const form = {
    name: 'March',
    is_regular: 1,
    balancesheet_id: book.id,
    start_date: '2027-03-01',
    end_date: '2027-03-31',
    due_date: '2027-03-10',
    selectedItems: [wingA.id],
    bill_item: [upkeep],
    notify_member: 1,
  };
  const lastBill = () => db.findAll(Bills, {}).at(-1)!;
  /** The newest bill's invoices in rupees, by unit. */
  const totals = () =>
    Object.fromEntries(
      db.findAll(Invoices, { bill_id: lastBill().id }).map(({ unit_id, total }) => [unit_id, total / 100]),
    );
  const noticesOf = ({ id }: { id: number }) =>
    db.findAll(Notifications, { membership_id: id }).map(({ subject }) => subject);
  return { ...server, post, upkeep, form, lastBill, totals, noticesOf };
}

test('both steps refuse the same faults, and neither a refusal nor a check stores anything', async () => {
  const { db, post, form, upkeep, account, addBook, a } = society();
  const foreign = accountIdsOf(db, addBook('Other')).Maintenance;
  const penalty = {
    penalty_enabled: 1,
    penalty_time: 1,
    penalty_type_id: 1,
    penalty: '50',
    penalty_ledger_account_id: account['Late Fees'],
  };
  const line = (change: object) => ({ bill_item: [{ ...upkeep, ...change }] });
  db.update(Units, a.id, { sq_feet: 0 });
  const faults: [object, RegExp][] = [
    [{ name: ' ' }, /Name is required/],
    [{ balancesheet_id: '0' }, /Balancesheet/],
    [{ due_date: '' }, /Due Date/],
    [{ start_date: '2027-04-01' }, /From must not be after To/],
    [{ selectedItems: [] }, /one wing/],
    [{ bill_item: '[]' }, /one bill item/],
    [line({ ledger_account_id: foreign }), /Ledger Account .* for Maintenance/],
    [line({ rent_amount: '' }), /for rent is required/],
    [line({ type: 2, is_free: 1, minimum_amount: '5' }), /Free units/],
    [line({ type: 3 }), /area .* A 101/],
    [line({ type: 3, amount: '0.16667' }), /at most four decimals/],
    [line({ type: 3, closed_amount: '0.16667' }), /at most four decimals/],
    [line({ amount: '0.1667' }), /at most two decimals/],
    [{ ...penalty, penalty_time: 0 }, /occurrence/],
    [{ ...penalty, penalty_time: 2, penalty_days: 0 }, /Day\(s\)/],
    [{ ...penalty, penalty_ledger_account_id: '' }, /for the penalty/],
    [{ save_as_template: 1 }, /Template Name/],
  ];
  for (const [change, message] of faults)
    for (const validate of ['true', 'false'])
      await assert.rejects(post(GENERATE_BILL_URL, { ...form, ...change, validate }), message);
  await post(GENERATE_BILL_URL, { ...form, ...penalty, validate: 'true' });
  assert.deepEqual([db.findAll(Bills, {}), db.findAll(Notifications, {})], [[], []]);
});

test('a draft becomes a bill once, and its template has neither dates nor the keys of the request', async () => {
  const { db, post, form, totals, noticesOf, members, a, b, c } = society();
  await post(BILL_TYPES_SAVE_DRAFT_URL, { ...form, validate: 'true' });
  const [{ id }] = (await post(BILL_TYPE_LIST_URL, { is_regular: 1 })).draft!;
  const { data, bill_item } = await post(BILL_TYPE_DETAILS_URL, { id, is_regular: 1 });
  // A number, as in the list of books.
  assert.equal(data!.balancesheet_id, form.balancesheet_id);
  const commit = {
    ...data,
    bill_item,
    validate: 'false',
    notify_member: 1,
    save_as_template: 1,
    template_name: 'Monthly',
  };
  assert.equal((await post(GENERATE_BILL_URL, commit)).message, 'Bill generated for 3 units.');
  assert.deepEqual(totals(), { [a.id]: 1000, [b.id]: 1200, [c.id]: 500 });
  assert.deepEqual(noticesOf(members.tenant), ['New bill']);

  const [template, ...others] = db.findAll(BillTypes, {});
  assert.deepEqual([template.kind, others], ['template', []]);
  assert.doesNotMatch(template.record, /token|validate|notify_member|2027/);
  assert.ok((await attempt(post(GENERATE_BILL_URL, commit))).error);
  await assert.rejects(post(GENERATE_BILL_URL, { ...form, name: 'march' }), /already/);
  await post(GENERATE_BILL_URL, { ...form, name: 'Lift', notify_member: 0 });
  assert.deepEqual([db.findAll(Bills, {}).length, noticesOf(members.tenant).length], [2, 1]);
});

test('a society keeps at most 200 drafts and their like, and can still edit them', async () => {
  const { db, post, form } = society();
  await post(BILL_TYPES_SAVE_DRAFT_URL, form);
  const { id, ...draft } = db.findAll(BillTypes, {})[0];
  for (let count = 1; count < 200; count++) db.insert(BillTypes, draft);
  await assert.rejects(post(BILL_TYPES_SAVE_DRAFT_URL, form), /delete some/);
  await post(BILL_TYPES_SAVE_DRAFT_URL, { ...form, id });
});

test('a template is replaced only by a bill that was started from it, and one for members starts with nobody', async () => {
  const { db, post, form, a, b } = society();
  const send = (changes: object) =>
    post(GENERATE_NOT_REGULAR_BILL_URL, { ...form, save_as_template: 1, template_name: 'Fine', ...changes });
  await send({ name: 'Noise', selectedItems: [a.id] });
  await assert.rejects(
    send({ name: 'Parking', template_name: 'fine', selectedItems: [b.id] }),
    /template "fine" already/,
  );
  const open = async () => {
    const [{ id }] = (await post(BILL_TYPE_LIST_URL, { is_regular: 0 })).templates!;
    return (await post(BILL_TYPE_DETAILS_URL, { id, is_regular: 0 })).data!;
  };
  const opened = await open();
  assert.deepEqual(opened.selectedItems, []);
  const again = { ...opened, bill_item: form.bill_item, selectedItems: [b.id] };
  await send({ ...again, name: 'Litter' });
  await send({ ...again, desc: 'From a form that was open meanwhile' });
  const { name, desc } = await open();
  assert.deepEqual(
    [name, desc, db.findAll(BillTypes, {}).length],
    ['Litter', 'From a form that was open meanwhile', 1],
  );
});

test('a single-charge type bills its own amounts, with tax, and a rented unit is not let off', async () => {
  const { post, book, wingA, account, lastBill, totals, a, b } = society();
  const type = {
    name: 'Remote',
    desc: 'For the gate',
    type: 1,
    amount: '400',
    rent_amount: '0.00',
    number_of_due_days: '15',
    tax_enabled: 1,
    tax: '18',
  };
  await post(BILL_TYPE_NOT_REGULAR_SAVE_URL, type);
  const { data, bill_item } = await post(
    BILL_TYPE_DETAILS_URL,
    (await post(BILL_TYPE_NOT_REGULAR_LIST_URL, {})).data[0],
  );
  const lines = [{ ...bill_item![0], ledger_account_id: account.Parking }];
  await post(GENERATE_NOT_REGULAR_BILL_URL, {
    ...data,
    balancesheet_id: book.id,
    selectedItems: [b.id],
    bill_item: lines,
  });
  assert.deepEqual([totals(), lastBill().due_date], [{ [b.id]: 472 }, '2027-03-16']);

  const advance = { ...type, name: 'Advance', penalty_enabled: 1, penalty_type_id: 1, penalty: '20', bill_item: '[]' };
  await post(GENERATE_BILL_URL, { ...advance, balancesheet_id: book.id, selectedItems: [wingA.id] });
  assert.deepEqual([totals(), lastBill().due_date], [{ [a.id]: 472 }, '2027-03-16']);
  const stored = await post(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: lastBill().id });
  assert.equal(stored.bill_item![0].ledger_account_id, account.Maintenance);
  assert.equal(stored.data.penalty_msg, 'Penalty of Rs 20.00 will be applied after due date');
});

test('a schedule bills today at once, catches up, repeats nothing, and tells the committee once when it is stuck', async () => {
  const { db, post, form, upkeep, on, runJobs, transaction, lastBill, noticesOf, members, a } = society();
  const runOn = (day: string) => (on(day), runJobs());
  const names = () =>
    db
      .findAll(Bills, {})
      .map(({ name }) => name.replace(/Dues | 2027/g, ''))
      .join();
  const timing = { schedule_start_from: '2027-03-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 };
  const schedule = { ...form, ...timing, name: 'Dues', bill_item: [{ ...upkeep, type: 3 }] };
  await assert.rejects(post(GENERATE_SCHEDULE_BILL_URL, { ...schedule, schedule_start_from: '2027-02-28' }), /past/);
  assert.match((await post(GENERATE_SCHEDULE_BILL_URL, schedule)).message!, /for 2 units.* on 01 Apr 2027/);
  await runOn('2027-05-20');
  assert.equal(names(), 'March,April,May');

  transaction(work => deleteBill(work, lastBill()));
  const [{ id }] = db.findAll(BillTypes, {});
  const later = { ...schedule, id, schedule_start_from: '2027-05-25', validate: 'true' };
  const { notice } = await post(GENERATE_SCHEDULE_BILL_URL, later);
  assert.match(notice!, /^The days from 01 Jun 2027 to 24 Jun 2027 will be in no bill/);
  await post(GENERATE_SCHEDULE_BILL_URL, { ...schedule, id, desc: 'Changed' });
  db.update(Units, a.id, { sq_feet: 0 });
  await runOn('2027-06-01');
  await runOn('2027-06-02');
  assert.deepEqual([names(), noticesOf(members.committee)], ['March,April', ['A scheduled bill could not go out']]);
  db.update(Units, a.id, { sq_feet: 600 });
  await runOn('2027-06-03');
  assert.deepEqual([names(), lastBill().notes], ['March,April,June', 'Changed']);
});

test('requests that wait come in between the bills of the schedules, and may delete the next one', async () => {
  const { db, post, form, on, runJobs } = society();
  const timing = { schedule_start_from: '2027-04-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 };
  for (const name of ['Dues', 'Water']) await post(GENERATE_SCHEDULE_BILL_URL, { ...form, ...timing, name });
  on('2027-04-01');
  const running = runJobs();
  assert.deepEqual(db.findAll(Bills, {}), []);
  db.run`delete from bill_types where id = (select min(id) from bill_types)`;
  await running;
  assert.deepEqual(
    db.findAll(Bills, {}).map(({ name }) => name),
    ['Water April 2027'],
  );
});

test("the schedules of one leader's societies bill so many lines a day, the rest follows, and each committee is told once", async () => {
  const { db, form, upkeep, on, runJobs, noticesOf, request, transaction, enter, ...make } = society({ dailyLines: 2 });
  const found = async (leader: Person) => {
    const place = make.society();
    const wing = make.wing(place, { name: 'A', floors: 1, units: 1 });
    const admin = make.admin(place, { person: leader });
    make.member(place, 'user', { unit_id: make.unitsOf(wing)[0].id, unit_status_id: 1 });
    const books = { name: 'Main', notes: '', created_by: '', hasDefaultAccounts: true };
    const book = transaction(work => createBook(work, place.id, books));
    const bill_item = [{ ...upkeep, ledger_account_id: accountIdsOf(db, book).Maintenance }];
    const timing = { schedule_start_from: '2027-04-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 };
    const schedule = { ...form, ...timing, balancesheet_id: book.id, selectedItems: [wing.id], bill_item };
    await request('admin', GENERATE_SCHEDULE_BILL_URL, schedule as never, { token: enter(admin) });
    return admin;
  };
  const stranger = make.person();
  const seats = [await found(stranger), await found(stranger), await found(make.person())];
  const billed = seats.map(() => '');
  // The server was off since March.
  for (const day of [20, 21, 22, 23, 24]) {
    on(`2027-08-${day}`);
    await runJobs();
    seats.forEach(({ society_id }, at) => (billed[at] += db.findAll(Bills, { society_id }).length));
  }
  assert.deepEqual(billed, ['24555', '00135', '24555']);
  assert.deepEqual(
    seats.map(seat => noticesOf(seat)),
    seats.map(() => ['A scheduled bill could not go out']),
  );
});

test('a bill of more than 100,000 lines is refused, also when an old one would grow to that', async () => {
  const { db, post, form, upkeep, home, wing, wingA, lastBill } = society();
  const tower = wing(home, { name: 'B', floors: 99, units: 99 });
  db.run`update units set status = 4 where wing_id = ${tower.id}`;
  const both = { ...form, selectedItems: [wingA.id, tower.id] };
  const eleven = Array.from({ length: 11 }, () => upkeep);
  await assert.rejects(post(GENERATE_BILL_URL, { ...both, bill_item: eleven }), /at most 1,00,000 lines/);
  await post(GENERATE_BILL_URL, { ...both, bill_item: [{ ...upkeep, closed_amount: '0' }] });
  const grown = { ...both, id: lastBill().id, bill_item: eleven };
  await assert.rejects(post(GENERATE_BILL_UPDATE_URL, grown), /at most 1,00,000 lines/);
});

test('a month is billed once, also by a second schedule, by one that was made anew, or by hand beforehand', async () => {
  const { db, post, form, on, runJobs, noticesOf, members, a } = society();
  const timing = { schedule_start_from: '2027-03-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 };
  const save = async (changes = {}) =>
    (await post(GENERATE_SCHEDULE_BILL_URL, { ...form, ...timing, name: 'Dues', ...changes })).message!;
  await save();
  await assert.rejects(save({ name: 'dues', schedule_start_from: '2027-04-01' }), /has a schedule "Dues" already/);
  await post(BILL_TYPE_DELETE_URL, (await post(BILL_TYPE_LIST_URL, { is_regular: 1 })).schedules![0]);
  on('2027-03-05');
  assert.match(
    await save({ schedule_start_from: '2027-03-05' }),
    /and 2 other units had this bill already.* on 05 Apr/,
  );
  const april = { name: 'Dues April 2027', start_date: '2027-04-01', end_date: '2027-04-30', selectedItems: [a.id] };
  await post(GENERATE_NOT_REGULAR_BILL_URL, { ...form, ...april });
  on('2027-04-05');
  await runJobs();
  assert.deepEqual(
    db.findAll(Bills, {}).map(({ id, name }) => `${name}: ${db.findAll(Invoices, { bill_id: id }).length}`),
    ['Dues March 2027: 3', 'Dues April 2027: 1', 'Dues April 2027: 2'],
  );
  assert.deepEqual(noticesOf(members.committee), ['A scheduled bill left units out']);
});

test("a wing's schedule stays with the wing's own admin until it bills another wing, too", async () => {
  const server = society();
  const { db, post, form, home, wingA, members } = server;
  const limited = server.admin(home);
  db.update(Memberships, limited.id, { permission_wing_id: wingA.id });
  const timing = { schedule_start_from: '2027-04-01', schedule_duration_month: 1, schedule_due_day_of_month: 10 };
  const schedule = { ...form, ...timing, name: 'Dues' };
  const listed = async () => (await post(BILL_TYPE_LIST_URL, { is_regular: 1 }, limited)).schedules!;
  await post(GENERATE_SCHEDULE_BILL_URL, schedule, limited);
  const [{ id }] = await listed();
  await post(GENERATE_SCHEDULE_BILL_URL, { ...schedule, id, desc: 'Mended' }, members.committee);
  assert.equal((await listed())[0].desc, 'Mended');
  const { id: wingB } = server.wing(home, { name: 'B', floors: 1, units: 1 });
  await post(GENERATE_SCHEDULE_BILL_URL, { ...schedule, id, selectedItems: [wingA.id, wingB] }, members.committee);
  assert.deepEqual(await listed(), []);
});

test('no unit gets a bill twice for the same time, whoever makes it and whatever a schedule adds to its name', async () => {
  const { db, post, form, on, transaction, a } = society();
  type Sent = [how: 'by hand' | 'special' | 1 | 3, name: string, day: string, start_date?: string, end_date?: string];
  /** A number is a schedule's, which starts on that day. */
  async function send([how, name, day, start_date = '', end_date = '']: Sent) {
    on(`2027-${day}`);
    const bill = { ...form, name, start_date, end_date, invoice_date: '', due_date: '2027-06-30' };
    const timing = { schedule_start_from: `2027-${day}`, schedule_duration_month: how, schedule_due_day_of_month: 10 };
    if (typeof how === 'number') return post(GENERATE_SCHEDULE_BILL_URL, { ...bill, ...timing });
    if (how === 'by hand') return attempt(post(GENERATE_BILL_URL, bill));
    return attempt(post(GENERATE_NOT_REGULAR_BILL_URL, { ...bill, selectedItems: [a.id] }));
  }
  const march = ['2027-03-01', '2027-03-31'] as const;
  const april = ['2027-04-01', '2027-04-30'] as const;
  const cases: [Sent, Sent, number][] = [
    [['by hand', 'Upkeep', '03-01', ...march], [1, 'Upkeep', '03-01'], 1],
    [['by hand', 'Upkeep', '03-02'], [1, 'upkeep', '03-05'], 1],
    [['by hand', 'Upkeep for March', '03-01', ...march], [1, 'Upkeep', '03-05'], 1],
    [[1, 'Upkeep', '03-01'], ['by hand', 'Mar. Upkeep', '03-20', ...march], 1],
    [[1, 'Upkeep', '03-01'], ['special', 'Upkeep', '03-20'], 1],
    [['by hand', 'Upkeep', '04-05', ...march], ['by hand', 'Upkeep', '04-05'], 2],
    [[1, 'Upkeep', '03-01'], ['by hand', 'Upkeep', '03-20'], 1],
    [[1, 'Upkeep', '03-01'], ['by hand', 'Upkeep - Mar 2027', '04-02'], 1],
    [[1, 'Upkeep', '03-01'], ['by hand', 'Upkeep', '03-25', ...april], 2],
    [[3, 'Upkeep', '03-01'], ['by hand', 'Upkeep April 2027', '04-01', ...april], 1],
    [['by hand', 'Upkeep', '03-01', ...march], [1, 'Upkeep', '03-25'], 2],
    [[1, 'Upkeep', '03-25'], ['by hand', 'Upkeep', '03-25'], 1],
    [['by hand', 'Upkeep', '03-02'], ['by hand', 'Upkeep', '03-03'], 1],
    [['by hand', 'Upkeep', '03-02'], ['by hand', 'Upkeep', '04-02'], 2],
    [['by hand', 'Upkeep', '03-02'], ['by hand', 'Upkeep of the lift', '03-02'], 2],
    [['by hand', 'Dues Jan 2027', '03-02'], ['by hand', 'Dues Feb 2027', '03-02'], 2],
    [['by hand', 'Dues Jan', '03-02'], ['by hand', 'Dues Feb', '03-02'], 2],
    [['special', 'Fine', '03-02'], ['special', 'Fine', '03-02'], 1],
    [['special', 'Fine', '03-02'], ['special', 'Fine', '03-09'], 2],
  ];
  for (const [earlier, later, count] of cases) {
    await send(earlier);
    const { message } = await send(later);
    assert.equal(
      db.findAll(Invoices, { unit_id: a.id }).length,
      count,
      `${earlier.join()}; ${later.join()}: ${message}`,
    );
    for (const bill of db.findAll(Bills, {})) transaction(work => deleteBill(work, bill));
    db.run`delete from bill_types`;
  }
  await send([1, 'Upkeep', '03-01']);
  assert.equal(
    (await send(['by hand', 'Upkeep', '03-20'])).message,
    'A 101 and 2 other units had this bill already, as "Upkeep March 2027" of 01 Mar 2027, for 01 Mar 2027 - 31 Mar 2027. If this is another bill, please give it another name or other dates.',
  );
  // Whoever has paid for a year keeps nobody else from getting the month's bill.
  await send(['special', 'Lift', '03-01', '2027-03-01', '2028-02-29']);
  const { message } = await send(['by hand', 'Lift', '04-01', ...april]);
  assert.match(message!, /^Bill generated for 2 units\. A 101 had this bill already, as "Lift" of 01 Mar 2027/);
});

test("an edit changes what was touched, and never a regular bill's units", async () => {
  const server = society();
  const { post, form, upkeep, lastBill, totals, home, wingA, a, b, c } = server;
  const wingB = server.wing(home, { name: 'B', floors: 1, units: 1 });
  const neighbour = server.member(home, 'user', { unit_id: server.unitsOf(wingB)[0].id, unit_status_id: 1 });
  await post(GENERATE_BILL_URL, { ...form, bill_item: [upkeep, { ...upkeep, name: 'Lift' }] });
  const { data, bill_item } = await post(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: lastBill().id });
  const [first, lift] = bill_item!;
  const edit = { ...data, selectedItems: [wingA.id, wingB.id] };
  await post(GENERATE_BILL_UPDATE_URL, { ...edit, bill_item: [{ ...first, amount: '900', is_dirty: 2 }, lift] });
  const added = { ...upkeep, id: '', name: 'Paint', amount: '5', rent_amount: '6', closed_amount: '', is_dirty: 1 };
  await post(GROUP_GENERATE_BILL_UPDATE_URL, { ...edit, bill_item: [first, added], delete_item: [lift] });
  assert.deepEqual(totals(), { [a.id]: 905, [b.id]: 1206, [c.id]: 500 });

  await post(GENERATE_BILL_URL, { ...edit, id: '', name: 'Both wings', bill_item: [upkeep] });
  assert.equal(totals()[neighbour.unit_id!], 1000);
  const limited = server.admin(home);
  server.db.update(Memberships, limited.id, { permission_wing_id: wingA.id });
  const { may_change } = (await post(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: lastBill().id }, limited)).data;
  assert.equal(may_change, 0);
  await assert.rejects(post(GENERATE_BILL_UPDATE_URL, { ...edit, id: lastBill().id }, limited), /other wings too/);
});

test("a special bill's members can be changed, and one who has moved out keeps the unit on it", async () => {
  const { db, post, form, lastBill, totals, noticesOf, members, a, b, c } = society();
  await post(GENERATE_NOT_REGULAR_BILL_URL, { ...form, selectedItems: [a.id] });
  db.delete(Memberships, members.owner.id);
  const load = () => post(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: lastBill().id });
  const { data, wings } = await load();
  assert.deepEqual(
    wings![0].children!.map(({ name }) => name.slice(0, 12)),
    ['A 101', 'A 102 - Tara'],
  );
  await post(GROUP_GENERATE_BILL_UPDATE_URL, { ...data, selectedItems: [a.id, b.id] });
  await post(GROUP_GENERATE_BILL_UPDATE_URL, {
    ...data,
    selectedItems: [a.id],
    desc: 'From a form that was open meanwhile',
  });
  assert.deepEqual([totals(), noticesOf(members.tenant)], [{ [a.id]: 1000, [b.id]: 1200 }, ['New bill']]);
  await post(GROUP_GENERATE_BILL_UPDATE_URL, { ...(await load()).data, selectedItems: [b.id] });
  assert.deepEqual(totals(), { [b.id]: 1200 });
  await post(GROUP_GENERATE_BILL_UPDATE_URL, { ...(await load()).data, selectedItems: [c.id] });
  // A member who is taken off the bill keeps no notification of it, and hears what is due now.
  assert.deepEqual(noticesOf(members.tenant), ['Your dues have changed']);
});

test('a late edit charges no penalty for the days before, undoes no payment, and bills whom it charges first', async () => {
  const { db, post, form, upkeep, account, lastBill, on, transaction, asOf, a, b, c } = society();
  const penalty = { penalty_enabled: 1, penalty_time: 1, penalty_type_id: 1, penalty: '50' };
  const terms = { ...form, ...penalty, penalty_ledger_account_id: account['Late Fees'] };
  const bill_item = [{ ...upkeep, closed_amount: '0' }];
  const issue = await post(GENERATE_NOT_REGULAR_BILL_URL, { ...terms, bill_item, selectedItems: [a.id, c.id] });
  assert.equal(issue.message, 'Bill generated for 1 unit. 1 unit with nothing to pay got none.');
  const invoiceOf = (unit = a) => standing(asOf(), db.find(Invoices, { unit_id: unit.id })!.id);
  const receipt = { amount: 1000_00, accountId: account.Cash };
  transaction(work => makePaid(work, a, [invoiceOf().id], { date: work.today, receipt }));
  on('2027-04-20');
  const edit = async (changes: object) =>
    (await post(GROUP_GENERATE_BILL_UPDATE_URL, { ...terms, id: lastBill().id, bill_item: [], ...changes })).message!;
  assert.match(await edit({ selectedItems: [a.id, b.id, c.id] }), /1 unit with nothing to pay got none/);
  assert.equal(invoiceOf(b).due, 1200_00);
  await edit({ selectedItems: [a.id, b.id], bill_item: [{ ...bill_item[0], name: 'Paint' }] });
  assert.equal(invoiceOf().due, 1000_00);
  assert.match(await edit({ selectedItems: [b.id] }), /owes Rs 1000.00 less. Rs 1000.00 more is in the wallet.$/);

  const due_date = '2027-05-10';
  await post(GENERATE_BILL_URL, { ...form, name: 'Lift', due_date, bill_item });
  const [line] = (await post(GENERATE_BILL_EDIT_DETAILS, { generate_bill_id: lastBill().id })).bill_item!;
  // A price is mistyped as 0 and set back.
  const reprice = (prices: object) => edit({ due_date, bill_item: [{ ...line, ...prices, is_dirty: 2 }] });
  const billed = () => db.findAll(Invoices, { bill_id: lastBill().id }).map(({ unit_id }) => unit_id);
  await reprice({ amount: '0' });
  assert.deepEqual(billed(), [b.id]);
  assert.match(await reprice({ closed_amount: '500' }), /2 units owe more/);
  assert.deepEqual(billed(), [b.id, a.id, c.id]);
});
