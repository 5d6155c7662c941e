import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { Gates } from '../server/security/gate-records.ts';
import { StaffLinks } from '../server/security/staff-records.ts';
import { fill, fromMenu, holdBack, openJourney, sees, tap, tapOn, tick } from './browser.ts';

const { db, phone, phoneOf, codeFor, close, ...make } = await openJourney();
after(close);

const society = make.society({ name: 'Green Meadows' });
const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 }));

async function register(first_name: string, contact: string) {
  const page = await phone();
  await tap(page, 'REGISTER');
  const fields = { 'First Name': first_name, 'Last Name': 'More', 'Mobile Number': contact, Password: 'own secret' };
  for (const [label, text] of Object.entries(fields)) await fill(page, label, text);
  await tap(page, 'Register');
  await sees(page, 'OTP sent successfully');
  await fill(page, 'OTP', codeFor(contact));
  await tap(page, 'Verify', /Green Meadows/);
  return page;
}

test('the committee adds a guard and a worker; the guard lets the worker in, and both calendars show the day', async () => {
  db.insert(Gates, { society_id: society.id, name: 'Main gate' });
  const committee = await phoneOf(make.admin(society));
  await tap(committee, /^Green Meadows/, 'Gate Keeper', 'Gate Keepers', /^Add$/);
  await fill(committee, 'First Name', 'Ganesh');
  await fill(committee, 'Mobile Number', '9700000001');
  await tap(committee, 'Save', 'OK');
  await committee.getByRole('button', { name: 'Call Ganesh' }).waitFor();
  await tap(committee, 'Back', 'Back', 'My Building', 'Society Staff', /^Add$/);
  await fill(committee, 'Staff Mobile Number', '9700000002');
  await tap(committee, 'Search', 'Add Staff');
  await fill(committee, 'First Name', 'Salim');
  await tick(committee, 'Services', 'Plumber');
  await tap(committee, 'Save', 'OK');

  const [guard, worker] = await Promise.all([register('Ganesh', '9700000001'), register('Salim', '9700000002')]);
  await tap(guard, /^I am at/);
  await tapOn(guard.getByRole('radio', { name: 'Main gate' }));
  await tap(guard, 'Society Staff Entry', /^Salim.*Plumber/, 'Save', 'OK');

  await worker.getByRole('heading', { name: 'My Jobs' }).waitFor();
  await tap(worker, /^Green Meadows$/, 'Attendance');
  await worker.getByRole('img', { name: /, Present$/ }).waitFor();
  db.run`update staff_links set start_date = '2020-01-01'`;
  // While the day is being marked, they ask for another one.
  const release = await holdBack(committee, '**/attendance/status/update');
  await tap(committee, 'Attendance: Salim', /, Present$/, /^No$/, 'Close', /^\d+ \w+ \d{4}$/);
  await release();
  await tap(committee, /^Yes$/);
  await committee.getByRole('img', { name: 'Presence: 1' }).waitFor();
  await committee.getByRole('img', { name: 'Absent: 1' }).waitFor();
  await tap(worker, 'Reload');
  await worker.getByRole('img', { name: /, Absent$/ }).waitFor();
  assert.deepEqual(
    [committee, guard, worker].flatMap(page => page.faults),
    [],
  );
});

test('a resident links a worker of another society, who edits their profile and is removed again', async () => {
  const [lata, nisha] = [make.person({ first_name: 'Lata' }), make.person()];
  const elsewhere = make.society({ name: 'Palm Row Houses' });
  const membership_id = make.member(elsewhere, 'worker', { person: lata }).id;
  db.insert(StaffLinks, {
    society_id: elsewhere.id,
    membership_id,
    kind: 'staff',
    first_name: 'Lata',
    designation_id: '1',
  });
  make.member(society, 'user', { person: nisha, unit_id: flat.id, unit_status_id: 1 });

  const resident = await phoneOf(nisha);
  await tap(resident, /^Green Meadows/, 'My Visitors', 'My Daily Helpers', /^Add$/);
  await fill(resident, 'Worker Mobile Number', lata.contact);
  await tap(resident, 'Search');
  await sees(resident, 'Is Lata working in your society?');
  await tap(resident, /^Add$/, 'YES', 'OK');

  const helper = await phoneOf(lata);
  await tap(helper, /Green Meadows/);
  await helper.getByRole('button', { name: 'A 101 Green Meadows' }).waitFor();
  await tap(helper, 'Menu', /^Profile$/);
  await sees(helper, 'Maid');
  await fromMenu(helper, 'Edit');
  await tick(helper, 'Services', 'Cook');
  await tap(helper, 'Save', 'OK');

  await tap(resident, 'Reload', /^Lata.*Maid Cook/);
  await fromMenu(resident, 'Remove');
  await tap(resident, 'YES', 'OK');
  await sees(resident, 'No daily helpers yet.');
  await tap(helper, 'Reload');
  await sees(helper, 'Your membership in Green Meadows has ended.');
  assert.deepEqual([...resident.faults, ...helper.faults], []);
});
