import assert from 'node:assert/strict';
import { test } from 'node:test';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import {
  VISITOR_OUT_SAVE_URL,
  VISITOR_QUEUE_LIST_URL,
  VISITOR_SAVE_URL,
  type VisitorEntry,
} from '../../protocol/gatekeeper/entries.ts';
import { STAFF_USER_ATTENDANCE_URL } from '../../protocol/security/attendance.ts';
import {
  GATE_PASS_VALIDATE_URL,
  GATEPASS_LIST_URL,
  GATEPASS_STAFF_SAVE_URL,
} from '../../protocol/security/gate-passes.ts';
import { STAFF_USER_SAVE_URL } from '../../protocol/security/staff.ts';
import {
  VISITOR_DETAILS_URL,
  VISITOR_LIST_URL,
  VISITOR_STATUS_UPDATE_URL,
  visitorStatus,
} from '../../protocol/security/visitors.ts';
import { Notifications } from '../core/messages/notify.ts';
import type { Fields } from '../core/requests/answer.ts';
import { unitLabel } from '../core/society/layout.ts';
import { GatePasses } from '../security/pass-records.ts';
import { Attendance, StaffLinks } from '../security/staff-records.ts';
import { attempt, testServer } from '../testing.ts';
import { Visitors } from './visitor-records.ts';

/** Four flats, and two guards. */
function setUp() {
  let now = '2027-03-10T01:40:00Z';
  const server = testServer({ clock: () => new Date(now) });
  const { request, member, person, enter } = server;
  const home = server.society();
  const enters = (role: 'user' | 'visitor', given = {}) => {
    const joined = member(home, role, { person: person(), ...given });
    return { ...joined, token: enter(joined) };
  };
  const units = server.unitsOf(server.wing(home, { name: 'A', floors: 1, units: 4 }));
  const families = units.map(({ id: unit_id }) => enters('user', { unit_id, unit_status_id: 1 }));
  const [ganesh, gita] = [enters('visitor'), enters('visitor')];
  const save = (entry: Partial<Fields<VisitorEntry>>, guard = ganesh) =>
    request('visitor', VISITOR_SAVE_URL, { name: 'Lata Kamble', contact: '9300000003', ...entry }, guard);
  const out = (id: number) => request('visitor', VISITOR_OUT_SAVE_URL, { id }, gita);
  const at = (time: string) => void (now = time);
  return { ...server, home, families, ganesh, gita, save, out, at };
}

test('one entry and one exit of a maid count for all four flats that she serves', async () => {
  const { db, request, home, member, families, ganesh, save, out, at } = setUp();
  const { id: membership_id } = member(home, 'worker', { contact: '9300000003' });
  const jobs = families.map(({ id: resident_id, unit_id }, flat) => {
    const work = { society_id: home.id, unit_id, resident_id };
    const link = { ...work, membership_id, kind: 'helper', first_name: 'Lata', start_date: '2027-03-10' } as const;
    const link_id = db.insert(StaffLinks, link);
    // The pass for the first flat has expired.
    const pass = { ...work, link_id, code: `123456789${flat}`, name: 'Lata', start_date: '2027-03-01' };
    const gate_pass_id = db.insert(GatePasses, { ...pass, end_date: flat ? '2027-04-01' : '2027-03-09' });
    return { ...pass, gate_pass_id };
  });
  const admit = ({ gate_pass_id }: { gate_pass_id: number }) => save({ page: 'unit_gate_pass_validate', gate_pass_id });
  const seenBy = async (family: (typeof families)[number]) =>
    (await request('user', VISITOR_LIST_URL, {}, family)).data.map(
      ({ flat_number, in_time, out_time }) => `${flat_number} ${in_time.slice(5, 16)} to ${out_time.slice(5, 16)}`,
    );
  const told = (family: (typeof families)[number]) =>
    db.findAll(Notifications, { membership_id: family.id }).map(({ subject, message }) => `${subject}: ${message}`);

  await assert.rejects(admit(jobs[0]), /has expired/);
  const { visitor_id } = await admit(jobs[1]);
  const inside = /^Lata Kamble came in at 7:10 AM and is inside\. That counts for everybody they work for/;
  await assert.rejects(admit(jobs[2]), { message: inside });
  await assert.rejects(request('visitor', GATE_PASS_VALIDATE_URL, { code: jobs[2].code }, ganesh), { message: inside });
  for (const [flat, { link_id: id }] of jobs.entries()) {
    const month = { id, month: 3, year: 2027 };
    const { data, presence_count, absent_count } = await request(
      'user',
      STAFF_USER_ATTENDANCE_URL,
      month,
      families[flat],
    );
    assert.deepEqual([Object.keys(data), presence_count, absent_count], [['2027-03-10'], 1, null]);
  }

  // The last family lets her go while she is inside.
  db.delete(StaffLinks, jobs[3].link_id);
  at('2027-03-10T04:30:00Z');
  await out(visitor_id);
  assert.deepEqual(await Promise.all(families.map(seenBy)), [
    [' 03-10 07:10 to 03-10 10:00'],
    ['A 102 03-10 07:10 to 03-10 10:00'],
    [' 03-10 07:10 to 03-10 10:00'],
    [],
  ]);
  assert.deepEqual(told(families[0]), [
    'Lata Kamble has come in: Visitor for A 101.',
    'Lata Kamble has left: Visitor for A 101.',
  ]);
  assert.deepEqual(told(families[3]), ['Lata Kamble has come in: Visitor for A 104.']);

  // Then nobody marks her exit, which keeps her out for half an hour at most.
  await admit(jobs[1]);
  await assert.rejects(admit(jobs[1]), /tap "Out" under "Visitor Exit" first/);
  at('2027-03-10T05:00:00Z');
  await admit(jobs[2]);
  assert.deepEqual(await seenBy(families[0]), [
    ' 03-10 10:30 to ',
    ' 03-10 10:00 to 03-10 10:30',
    ' 03-10 07:10 to 03-10 10:00',
  ]);
});

test('a helper without a valid pass is known by her number, and counts as present once she is let in', async () => {
  const { db, request, home, member, families, save } = setUp();
  const { id: membership_id } = member(home, 'worker', { contact: '9300000003' });
  for (const { id: resident_id, unit_id } of families.slice(0, 2)) {
    const work = { society_id: home.id, unit_id, resident_id, membership_id };
    db.insert(StaffLinks, { ...work, kind: 'helper', first_name: 'Lata', start_date: '2027-03-10' });
  }
  const [host, employer, friend] = families;
  const heard = () => db.findAll(Notifications, { membership_id: employer.id }).map(({ subject }) => subject);
  const visit = (unit_id: number | null) => save({ page: 'new_visitor', unit_id: unit_id! });
  const seen = async () => [
    (await request('user', VISITOR_LIST_URL, {}, employer)).total,
    db.findAll(Attendance, {}).length,
  ];
  await visit(friend.unit_id);
  const { visitor_id: id } = await visit(host.unit_id);
  assert.deepEqual(await seen(), [0, 0]);
  await request('user', VISITOR_STATUS_UPDATE_URL, { id, status: visitorStatus.approved }, host);
  assert.deepEqual([await seen(), heard()], [[1, 2], ['Lata Kamble has come in']]);
  // They don't learn for whom else she has come, nor who has let her in there.
  const { data } = await request('user', VISITOR_DETAILS_URL, { id }, employer);
  const search = unitLabel(db, host.unit_id);
  const { total } = await request('user', VISITOR_LIST_URL, { search }, employer);
  assert.deepEqual([data.flat_number, data.decision_name, total], ['', '', 0]);
  await assert.rejects(visit(employer.unit_id), /is inside\. That counts for everybody/);
});

test('a family that has turned its helper away is not told that she has come in for it', async () => {
  const { db, request, home, member, families, save, out, at } = setUp();
  const { id: membership_id } = member(home, 'worker', { contact: '9300000003' });
  const [asha, meena] = families;
  for (const { id: resident_id, unit_id } of [asha, meena])
    db.insert(StaffLinks, { society_id: home.id, unit_id, resident_id, membership_id, kind: 'helper' });
  const comesTo = async (family: typeof asha, status: number) => {
    const { visitor_id: id } = await save({ page: 'new_visitor', unit_id: family.unit_id! });
    await request('user', VISITOR_STATUS_UPDATE_URL, { id, status }, family);
    return id;
  };
  const told = () =>
    db.findAll(Notifications, { membership_id: asha.id, kind: noticeKinds.visitorEntry }).map(({ message }) => message);

  await comesTo(asha, visitorStatus.rejected);
  await out(await comesTo(meena, visitorStatus.approved));
  at('2027-03-11T01:40:00Z');
  await comesTo(meena, visitorStatus.approved);
  assert.deepEqual(told(), ['Visitor for somebody else, not for A 101.', 'Visitor for A 101.']);
});

test('two helpers with one phone are two people at the gate, from when a household calls one by another name', async () => {
  const { db, request, families, ganesh, save } = setUp();
  const contact = '9300000003';
  const [asha, nisha] = families;
  const hire = async (family: typeof asha, first_name: string, id?: number) =>
    (await request('user', STAFF_USER_SAVE_URL, { id, first_name, contact }, family)).message;
  for (const [family, name] of [
    [asha, 'Lata'],
    [nisha, 'Lata bai'],
  ] as const)
    assert.match((await hire(family, name))!, /helpers\.$/);
  const jobs = db.findAll(StaffLinks, {});
  const until = { start_date: '2027-03-10', end_date: '2027-03-31' };
  for (const [at, { id: staff_id }] of jobs.entries())
    await request('user', GATEPASS_STAFF_SAVE_URL, { staff_id, ...until }, families[at]);

  assert.equal(
    await hire(nisha, 'Ramesh', jobs[1].id),
    'Details saved. At the gate Ramesh is now another person than Lata, who has the same number.',
  );
  const { data: passes } = await request('visitor', GATEPASS_LIST_URL, { search: contact }, ganesh);
  assert.deepEqual(
    passes.map(({ name }) => name),
    ['Ramesh', 'Lata'],
  );
  const present = () => db.findAll(Attendance, {}).map(({ name }) => name);
  await save({ page: 'unit_gate_pass_validate', gate_pass_id: passes[1].id });
  assert.deepEqual(present(), ['Lata']);
  for (const name of ['Lata', 'Ramesh More']) {
    const visit = await save({ page: 'new_visitor', unit_id: nisha.unit_id!, name });
    await request('user', VISITOR_STATUS_UPDATE_URL, { id: visit.visitor_id, status: 2 }, nisha);
    assert.deepEqual(present(), name === 'Lata' ? ['Lata'] : ['Lata', 'Ramesh']);
  }

  assert.equal(await hire(nisha, 'Lata', jobs[1].id), 'Details saved.');
  assert.deepEqual(
    db.findAll(StaffLinks, {}).map(link => link.membership_id),
    jobs.map(link => link.membership_id),
  );
});

test('a second guard does not enter the same visitor again', async () => {
  const { db, request, families, gita, save, out, at } = setUp();
  const ravi = { page: 'new_visitor', unit_id: families[0].unit_id!, name: 'Ravi', contact: '9811122233' } as const;
  await save(ravi);
  await assert.rejects(save({ ...ravi, name: 'ravi' }, gita), /waits in the "Visitor Queue"/);
  // A courier may have a parcel for the next flat too, and a number may be missing.
  const unknown = ['', '', '0000000000', '0000000000'].map(contact => ({ contact }));
  for (const other of [{ unit_id: families[1].unit_id! }, { name: 'Asha' }, ...unknown])
    await save({ ...ravi, ...other }, gita);
  assert.equal((await request('visitor', VISITOR_QUEUE_LIST_URL, {}, gita)).total, 7);

  const plumber = { page: 'society_visitor', name: 'Irfan', contact: '9811122244' } as const;
  const { visitor_id: other } = await save({ ...plumber, name: 'Sunil', contact: '9811122255' });
  const { visitor_id } = await save(plumber);
  assert.match((await attempt(save(plumber, gita))).message!, /^Irfan came in at 7:10 AM and is inside/);
  await out(visitor_id);
  const { visitor_id: second } = await save(plumber, gita);

  // In the evening he stands at the gate again, and nobody has marked his exit.
  at('2027-03-10T11:30:00Z');
  await save(plumber);
  assert.deepEqual(
    [second, other].map(id => db.get(Visitors, id).out_time),
    ['2027-03-10 17:00:00', ''],
  );
});
