import assert from 'node:assert/strict';
import { test } from 'node:test';
import { STAFF_SMS_MESSAGE_SEND_URL } from '../../protocol/community/sms.ts';
import { ticketKinds, ticketViews } from '../../protocol/community/ticket-kinds.ts';
import type { ApiResponse, Endpoint } from '../../protocol/endpoint.ts';
import {
  STAFF_ATTENDANCE_STATUS_UPDATE_URL,
  STAFF_ATTENDANCE_URL,
  STAFF_USER_ATTENDANCE_URL,
  WORKER_ATTENDANCE_URL,
} from '../../protocol/security/attendance.ts';
import { GATEPASS_SAVE_URL, GATEPASS_STAFF_SAVE_URL } from '../../protocol/security/gate-passes.ts';
import {
  DAILY_HELPER_DOWNLOAD_PDF_URL,
  DAILY_HELPER_USER_LIST_URL,
  STAFF_OTP_SENT_URL,
  STAFF_SEARCH_USER_URL,
  STAFF_USER_DELETE_URL,
  STAFF_USER_LIST_URL,
  STAFF_USER_SAVE_URL,
} from '../../protocol/security/staff.ts';
import { WORKER_SERVICE_LIST_URL } from '../../protocol/staffapps/jobs.ts';
import { PROFILE_SAVE_URL, PROFILE_URL } from '../../protocol/staffapps/profile.ts';
import { remainingCredits, SmsCredits } from '../community/sms-records.ts';
import { TicketAssignees } from '../community/ticket-records.ts';
import { Files } from '../core/documents/files.ts';
import { Notifications } from '../core/messages/notify.ts';
import type { Fields } from '../core/requests/answer.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { attempt, httpRequest, readDocument, testServer } from '../testing.ts';
import { GatePasses } from './pass-records.ts';
import { Attendance, recordArrival, StaffLinks } from './staff-records.ts';

const picture = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'me.jpg');
const contact = '9700000001';
const march = { month: 3, year: 2027 };

function setUp() {
  const server = testServer({ clock: () => new Date('2027-03-10T06:00:00Z') });
  const { db, enter, member, person } = server;
  const society = server.society();
  const wings = ['A', 'B'].map(name => server.wing(society, { name, floors: 1, units: 1 }));
  const [resident, neighbour] = wings.map(wing =>
    member(society, 'user', { person: person(), unit_id: server.unitsOf(wing)[0].id, unit_status_id: 1 }),
  );
  const [admin, stranger] = [society, server.society()].map(of => server.admin(of));

  const as = <Body, Result extends ApiResponse>(
    caller: Membership,
    endpoint: Endpoint<Body, Result>,
    body: Partial<Fields<Body>>,
  ) => server.request(caller.role, endpoint, body, { token: enter(caller) });
  const list = async (caller: Membership) =>
    (await as(caller, STAFF_USER_LIST_URL, {})).data.users.map(({ version: _version, ...shown }) => shown);
  async function add(caller: Membership, fields: object = {}) {
    await as(caller, STAFF_USER_SAVE_URL, { first_name: 'Lata', contact, ...fields });
    return (await list(caller)).reduce((newest, link) => (link.id > newest.id ? link : newest));
  }
  const workers = () => db.findAll(Memberships, { society_id: society.id, role: 'worker' });
  return { ...server, home: society, wings, resident, neighbour, committee: admin, stranger, as, list, add, workers };
}

test('who may read and change a link and its attendance', async () => {
  const { as, add, list, person, admin, member, workers, home, wings, committee, resident, neighbour, stranger } =
    setUp();
  for (const number of [contact, '9700000002']) person({ contact: number });
  const links = { staff: await add(committee), helper: await add(resident, { contact: '9700000002' }) };
  const [worker, helper] = workers();
  const cases = [
    ['the committee', committee, 'staff: list attendance edit mark'],
    ['an admin of one wing', admin(home, { permission_wing_id: wings[1].id }), 'staff: list attendance edit mark'],
    ['the resident', resident, 'helper: list attendance edit'],
    ['another unit', neighbour, ''],
    ['another society', stranger, ''],
    ['a guard', member(home, 'visitor', { person: person() }), 'staff: list'],
    ['the staff member', worker, 'staff: attendance'],
    ['the helper', helper, 'helper: attendance'],
  ] as const;
  for (const [who, caller, expected] of cases) {
    const { role } = caller;
    const ofStaff = role === 'user' ? STAFF_USER_ATTENDANCE_URL : STAFF_ATTENDANCE_URL;
    const month = role === 'worker' ? WORKER_ATTENDANCE_URL : ofStaff;
    const isEmployer = role === 'admin' || role === 'user';
    let allowed = '';
    for (const [kind, { id }] of Object.entries(links)) {
      const mark = { id, selected_day: '2027-03-10', status_id: 1 };
      const done = [
        role !== 'worker' && (await list(caller)).some(link => link.id === id) && 'list',
        !(await attempt(as(caller, month, { id, ...march }))).error && 'attendance',
        isEmployer && !(await attempt(as(caller, STAFF_USER_SAVE_URL, { id, notes: who }))).error && 'edit',
        !(await attempt(as(caller, STAFF_ATTENDANCE_STATUS_UPDATE_URL, mark))).error && 'mark',
      ].filter(Boolean);
      if (done.length) allowed += `${kind}: ${done.join(' ')}`;
    }
    assert.equal(allowed, expected, who);
  }
});

test('a worker who is found by number is linked without what others have entered, and each link is its own', async () => {
  const { as, add, list, db, member, person, home, committee, stranger } = setUp();
  const secrets = { id_image: picture, address: 'Aundh', notes: 'Often late' };
  const first = await add(committee, { ...secrets, image: picture, designation_id: [3, 12] });
  assert.deepEqual([first.designation_id, first.designation_name], ['3,12', 'Driver,Gardener']);
  const [atGate] = await list(member(home, 'visitor', { person: person() }));
  const found = (await as(stranger, STAFF_SEARCH_USER_URL, { contact })).data!;
  for (const shown of [atGate, found])
    assert.deepEqual(
      Object.keys(secrets).filter(key => key in shown),
      [],
    );

  assert.equal((await attempt(as(stranger, STAFF_OTP_SENT_URL, { id: found.id, contact: '9700000009' }))).error, true);
  await as(stranger, STAFF_OTP_SENT_URL, { id: found.id, contact });
  await assert.rejects(as(stranger, STAFF_OTP_SENT_URL, { id: found.id, contact }), /already/);
  const [second] = await list(stranger);
  assert.deepEqual(second, { ...first, id: second.id, image: second.image, id_image: '', address: '', notes: '' });

  await as(stranger, STAFF_USER_SAVE_URL, { id: second.id, first_name: 'Renamed' });
  assert.deepEqual(await list(committee), [first]);
  await as(committee, STAFF_USER_DELETE_URL, { id: first.id });
  assert.deepEqual(await list(stranger), [{ ...second, first_name: 'Renamed' }]);
  assert.deepEqual(
    db.findAll(Files, {}).map(({ path }) => path),
    [`/storage/user/${second.image}`],
  );
});

test('a search finds no resident, and is counted for each person', async () => {
  const { as, committee, resident } = setUp();
  const search = (caller: Membership) => as(caller, STAFF_SEARCH_USER_URL, { contact: resident.contact });
  for (let count = 0; count < 60; count++) assert.equal((await search(committee)).total, 0);
  await assert.rejects(search(committee), /Too many searches/);
  assert.equal((await search(resident)).total, 0);
});

test('a worker has one membership for all jobs in a society, which ends with the last; attendance keeps the name', async () => {
  const { as, add, db, enter, request, person, workers, committee, resident } = setUp();
  const login = person({ contact });
  await add(resident, { first_name: 'Lata bai' });
  const staff = await add(committee, { last_name: 'Kamble' });
  assert.deepEqual(
    workers().map(({ person_id, first_name }) => [person_id, first_name]),
    [[login.id, 'Lata']],
  );
  const token = enter(workers()[0]);
  const jobs = () => request('worker', WORKER_SERVICE_LIST_URL, {}, { token });
  assert.deepEqual(
    (await jobs()).services.map(({ show_number }) => show_number),
    ['A 101', ''],
  );

  recordArrival({ db, today: '2027-03-10' }, workers()[0].id);
  await as(committee, STAFF_USER_DELETE_URL, { id: staff.id });
  assert.equal((await jobs()).total, 1);
  assert.deepEqual(
    db.findAll(Attendance, { day: '2027-03-10' }).map(({ name }) => name),
    ['Lata bai', 'Lata Kamble'],
  );
  // The resident moves out.
  db.delete(Memberships, resident.id);
  assert.deepEqual([(await attempt(jobs())).token_not_found, workers()], [1, []]);
});

test('helpers without a phone are not taken for one', async () => {
  const { as, add, resident, neighbour, workers } = setUp();
  const contact = '0000000000';
  await add(resident, { contact });
  assert.equal((await as(neighbour, STAFF_SEARCH_USER_URL, { contact })).total, 0);
  await add(neighbour, { contact, first_name: 'Meena' });
  assert.deepEqual(
    workers().map(({ first_name }) => first_name),
    ['Lata', 'Meena'],
  );
});

test('somebody who leaves the staff but stays a helper loses the tasks of the society', async () => {
  const { as, add, db, person, workers, wings, committee, resident } = setUp();
  person({ contact });
  await add(resident);
  const { id } = await add(committee);
  const [worker] = workers();
  const task = { name: 'Tank', desc: 'Clean it.', category_id: 401, wing_id: [wings[0].id] };
  const assigned = { ...task, assignees_workers: [worker.id] };
  await as(committee, ticketKinds.task.save, assigned);
  const held = async () => [
    JSON.stringify(await as(worker, ticketViews.todo.list, {})).includes('Tank'),
    db.findAll(Notifications, { membership_id: worker.id }).length,
  ];
  assert.deepEqual(await held(), [true, 1]);
  await as(committee, STAFF_USER_DELETE_URL, { id });
  assert.deepEqual(await held(), [false, 0]);
});

test('a new number takes a worker along with all employers; a resident moves only their own link', async () => {
  const { as, add, db, person, workers, committee, resident, neighbour } = setUp();
  const [, next, twin] = [contact, '9700000002', '9700000003'].map(number => person({ contact: number }));
  const staff = await add(committee);
  const helper = await add(resident);
  const [worker] = workers();
  const employers = () =>
    workers().map(({ id, person_id }) => [id, person_id, db.findAll(StaffLinks, { membership_id: id }).length]);

  await as(committee, STAFF_USER_SAVE_URL, { id: staff.id, contact: next.contact });
  assert.deepEqual(employers(), [[worker.id, next.id, 2]]);
  // A neighbour has entered the newest number already, so it is the same worker's.
  await add(neighbour, { contact: twin.contact });
  await as(committee, STAFF_USER_SAVE_URL, { id: staff.id, contact: twin.contact });
  assert.deepEqual(employers(), [[worker.id, twin.id, 3]]);
  const other = { first_name: 'Salim', contact: '9700000008' };
  for (const [caller, { id }] of [
    [committee, staff],
    [resident, helper],
  ] as const)
    await assert.rejects(as(caller, STAFF_USER_SAVE_URL, { id, ...other }), /is somebody else/);
  await as(resident, STAFF_USER_SAVE_URL, { id: helper.id, contact: '9700000009' });
  assert.deepEqual(
    employers().map(([, login, links]) => [login, links]),
    [
      [twin.id, 2],
      [null, 1],
    ],
  );
  await add(neighbour, { first_name: 'Sunita', contact: '9700000007' });
  const { message } = await as(committee, STAFF_USER_SAVE_URL, { id: staff.id, contact: '9700000007' });
  assert.match(message!, /Lata is now another person than Sunita/);
});

test('the committee adds both of a couple with one phone, and joins nobody whom households keep apart', async () => {
  const { as, add, list, db, workers, wings, committee, resident, neighbour } = setUp();
  const { id: staff_id } = await add(resident);
  await as(resident, GATEPASS_STAFF_SAVE_URL, { staff_id, start_date: '2027-03-10', end_date: '2027-03-31' });
  await add(neighbour, { first_name: 'Ramesh' });
  const search = () => as(committee, STAFF_SEARCH_USER_URL, { contact });
  const hire = async () => as(committee, STAFF_OTP_SENT_URL, { id: (await search()).data!.id, contact });
  const jobs = () =>
    workers().map(({ id, contact: number }) => [
      number.at(-1),
      ...db.findAll(StaffLinks, { membership_id: id }).map(({ kind, first_name }) => `${kind} ${first_name}`),
    ]);

  // The search offers Ramesh first, and Lata was meant.
  await hire();
  const task = { name: 'Tank', desc: 'Clean it.', category_id: 401, wing_id: [wings[0].id] };
  for (const assignees of [{ assignees_workers: [workers()[1].id] }, { assignees_committee: [committee.id] }])
    await as(committee, ticketKinds.task.save, { ...task, ...assignees });
  const [{ id }] = await list(committee);
  await as(committee, STAFF_USER_SAVE_URL, { id, first_name: 'Lata' });
  assert.deepEqual(
    db.findAll(TicketAssignees, {}).map(assignee => assignee.membership_id),
    [workers()[0].id, committee.id],
  );
  await hire();
  assert.match((await search()).message!, /^Lata has this number and is among the society staff already/);

  for (const one of await list(committee))
    await as(committee, STAFF_USER_SAVE_URL, { id: one.id, contact: '9700000002' });
  assert.deepEqual(jobs(), [
    ['2', 'helper Lata', 'staff Lata'],
    ['2', 'helper Ramesh', 'staff Ramesh'],
  ]);
  assert.equal(db.findAll(GatePasses, {})[0].contact, '9700000002');
});

test('the mark of the committee holds over the gate, whichever comes first', async () => {
  const { as, add, db, workers, committee } = setUp();
  const { id } = await add(committee);
  const mark = (selected_day: string, status_id: number) =>
    as(committee, STAFF_ATTENDANCE_STATUS_UPDATE_URL, { id, selected_day, status_id });
  await mark('2027-03-11', 2);
  for (const today of ['2027-03-10', '2027-03-10', '2027-03-11', '2027-03-31', '2027-04-01'])
    recordArrival({ db, today }, workers()[0].id);
  await mark('2027-03-31', 2);
  await assert.rejects(mark('2027-03-09', 1), /only added on 10 Mar 2027/);

  const { data, presence_count, absent_count, start_date } = await as(committee, STAFF_ATTENDANCE_URL, {
    id,
    ...march,
  });
  assert.deepEqual(
    Object.entries(data).map(([day, { accessibilityLabel }]) => `${day} ${accessibilityLabel}`),
    ['2027-03-10 Present', '2027-03-11 Absent', '2027-03-31 Absent'],
  );
  assert.deepEqual([presence_count, absent_count, start_date], [1, 2, '2027-03-10']);
});

test('whoever is dismissed has no pass left, also if it was issued as to any guest', async () => {
  const { as, add, db, workers, committee, resident, neighbour } = setUp();
  const days = { start_date: '2027-03-10', end_date: '2027-12-31' };
  const issue = (by: Membership, name: string, number = contact) =>
    as(by, GATEPASS_SAVE_URL, { ...days, name, contact: number, type_id: 156 });
  await issue(neighbour, 'Lata');
  // Another helper with this phone has a pass of her own, and writes her name in another way since.
  const sita = await add(resident, { first_name: 'Sita' });
  await as(resident, GATEPASS_STAFF_SAVE_URL, { ...days, staff_id: sita.id });
  db.update(Memberships, workers()[0].id, { first_name: 'Smt. Sita' });
  for (const employer of [committee, resident]) {
    const { id } = await add(employer);
    // They share the phone.
    await add(employer, { first_name: 'Ramesh' });
    for (const name of ['Our maid', 'Ramesh']) await issue(employer, name);
    await issue(employer, 'Guest', '9700000002');
    const { message } = await as(employer, STAFF_USER_DELETE_URL, { id });
    assert.match(message!, /^Lata was removed from .*\. Ended as well: the gate pass of Our maid\.$/);
  }
  const valid = db.findAll(GatePasses, { is_cancelled: 0 }).map(({ name }) => name);
  assert.deepEqual(valid, ['Lata', 'Sita', 'Ramesh', 'Guest', 'Ramesh', 'Guest']);
});

test('whoever was removed and is entered again starts anew, on the staff and as a daily helper', async () => {
  const { as, add, db, workers, committee, resident } = setUp();
  const days = async () => {
    const links = [await add(committee, { last_name: 'Kamble' }), await add(resident, { last_name: 'Kamble' })];
    const months = [
      await as(committee, STAFF_ATTENDANCE_URL, { id: links[0].id, ...march }),
      await as(resident, STAFF_USER_ATTENDANCE_URL, { id: links[1].id, ...march }),
    ];
    return { links, months: months.map(({ data, start_date }) => [...Object.keys(data), start_date].join(' ')) };
  };
  const { links } = await days();
  for (const today of ['2027-02-28', '2027-03-08', '2027-03-09']) recordArrival({ db, today }, workers()[0].id);
  await as(committee, STAFF_USER_DELETE_URL, { id: links[0].id });
  await as(resident, STAFF_USER_DELETE_URL, { id: links[1].id });
  assert.deepEqual((await days()).months, ['2027-03-10', '2027-03-10']);
});

test('the list and the PDF show each helper once with their units, within the wing of a limited admin', async () => {
  const { as, add, admin, enter, fetch, home, wings, committee, resident, neighbour } = setUp();
  await add(committee, { first_name: 'Salim', contact: '9700000002' });
  await add(neighbour, { designation_id: [1] });
  await add(resident, { first_name: 'Lata bai', designation_id: [1, 2] });
  const cases = [
    [committee, ['Lata', 'Maid,Cook', 'A 101,B 101']],
    [admin(home, { permission_wing_id: wings[1].id }), ['Lata', 'Maid', 'B 101']],
  ] as const;
  for (const [caller, expected] of cases) {
    const { users } = (await as(caller, DAILY_HELPER_USER_LIST_URL, {})).data;
    assert.deepEqual(
      users.map(helper => [helper.first_name, helper.designation_name, helper.flat_number]),
      [expected],
    );
    const file = await fetch(httpRequest('admin', DAILY_HELPER_DOWNLOAD_PDF_URL, { token: enter(caller) }));
    const printed = readDocument(new Uint8Array(await file.arrayBuffer())).join(' ');
    assert.deepEqual(printed.match(/[AB] 101/g), expected[2].split(','));
  }
});

test('an SMS goes to the stored number and costs its real parts, whatever is posted', async () => {
  const { as, add, db, outbox, home, committee } = setUp();
  db.insert(SmsCredits, { society_id: home.id, count: 3 });
  const body = { ...(await add(committee)), contact: '9111111111', total_sms_count: 1, message: 'x'.repeat(161) };
  await as(committee, STAFF_SMS_MESSAGE_SEND_URL, body);
  await assert.rejects(as(committee, STAFF_SMS_MESSAGE_SEND_URL, body), /Not enough/);
  assert.deepEqual([outbox.messages.map(({ to }) => to.slice(-10)), remainingCredits(db, home.id)], [[contact], 1]);
});

test('workers and vendors change only their own record, and not the number that they log in with', async () => {
  const { as, add, list, person, member, workers, home, committee } = setUp();
  person({ contact });
  await add(committee);
  const other = await add(committee, { first_name: 'Salim', contact: '9700000002' });
  for (const caller of [workers()[0], member(home, 'vendor', { person: person() })]) {
    await as(caller, PROFILE_SAVE_URL, {
      id: other.id,
      first_name: 'Rita',
      contact: caller.contact,
      designation_id: [14],
      image: picture,
    });
    assert.equal(
      (await attempt(as(caller, PROFILE_SAVE_URL, { first_name: 'Taken', contact: other.contact }))).error,
      true,
    );
    const { data } = await as(caller, PROFILE_URL, {});
    assert.deepEqual([data.first_name, data.designation_name, data.image.endsWith('.jpg')], ['Rita', 'Plumber', true]);
  }
  assert.deepEqual(
    (await list(committee)).map(({ first_name }) => first_name),
    ['Rita', 'Salim'],
  );
});
