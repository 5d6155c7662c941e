import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { Gates } from '../server/security/gate-records.ts';
import { StaffLinks } from '../server/security/staff-records.ts';
import { fill, openJourney, tap, taps } from './browser.ts';

const { db, phone, outbox, close, ...make } = await openJourney();
after(close);

const society = make.society({ name: 'Green Meadows' });
const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 }));

async function register(first_name: string, contact: string) {
  const page = await phone();
  await tap(page, 'REGISTER');
  const fields = { 'First Name': first_name, 'Last Name': 'More', 'Mobile Number': contact, Password: 'own secret' };
  for (const [label, text] of Object.entries(fields)) await fill(page, label, text);
  await tap(page, 'Register');
  await page.getByText('OTP sent successfully').waitFor();
  await fill(page, 'OTP', /\d{6}/.exec(outbox.latest(`+91${contact}`)!.text)![0]);
  await tap(page, 'Verify');
  await tap(page, /Green Meadows/);
  return page;
}

async function chooseService(page: Page, name: string) {
  await tap(page, /^Services:/);
  await fill(page, 'Search', name);
  await page.getByRole('checkbox', { name }).click();
  await tap(page, 'Done');
}

test('the committee adds a guard and a worker; the guard lets the worker in, and both calendars show the day', async () => {
  db.insert(Gates, { society_id: society.id, name: 'Main gate' });
  const committee = await phone({ primary_token: make.signIn({ id: make.admin(society).person_id! }) });
  await taps(committee, /^Green Meadows/, 'Gate Keeper', 'Gate Keepers', /^Add$/);
  await fill(committee, 'First Name', 'Ganesh');
  await fill(committee, 'Mobile Number', '9700000001');
  await taps(committee, 'Save', 'OK');
  await committee.getByRole('button', { name: 'Call Ganesh' }).waitFor();
  await taps(committee, 'Back', 'Back', 'My Building', 'Society Staff', /^Add$/);
  await fill(committee, 'Staff Mobile Number', '9700000002');
  await taps(committee, 'Search', 'Add Staff');
  await fill(committee, 'First Name', 'Salim');
  await chooseService(committee, 'Plumber');
  await taps(committee, 'Save', 'OK');

  const [guard, worker] = await Promise.all([register('Ganesh', '9700000001'), register('Salim', '9700000002')]);
  await tap(guard, /^I am at/);
  await guard.getByRole('radio', { name: 'Main gate' }).click();
  await taps(guard, 'Society Staff Entry', /^Salim.*Plumber/, 'Save', 'OK');

  await worker.getByRole('heading', { name: 'My Jobs' }).waitFor();
  await taps(worker, /^Green Meadows$/, 'Attendance');
  await worker.getByRole('img', { name: /, Present$/ }).waitFor();
  await taps(committee, 'Attendance: Salim', /, Present$/, /^No$/);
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

  const resident = await phone({ primary_token: make.signIn(nisha) });
  await taps(resident, /^Green Meadows/, 'My Visitors', 'My Daily Helpers', /^Add$/);
  await fill(resident, 'Worker Mobile Number', lata.contact);
  await tap(resident, 'Search');
  await resident.getByText('Is Lata working in your society?').waitFor();
  await taps(resident, /^Add$/, 'YES', 'OK');

  const helper = await phone({ primary_token: make.signIn(lata) });
  await tap(helper, /Green Meadows/);
  await helper.getByRole('button', { name: 'A 101 Green Meadows' }).waitFor();
  await taps(helper, 'Menu', /^Profile$/);
  await helper.getByText('Maid').waitFor();
  await tap(helper, 'Menu');
  await helper.getByRole('menuitem', { name: 'Edit' }).click();
  await chooseService(helper, 'Cook');
  await taps(helper, 'Save', 'OK');

  await taps(resident, 'Reload', /^Lata.*Maid Cook/, 'Menu');
  await resident.getByRole('menuitem', { name: 'Remove' }).click();
  await taps(resident, 'YES', 'OK');
  await resident.getByText('No daily helpers yet.').waitFor();
  await tap(helper, 'Reload');
  await helper.getByText('Your session has ended.').waitFor();
  assert.deepEqual([...resident.faults, ...helper.faults], []);
});
