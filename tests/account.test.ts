import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { SponsorPictures } from '../server/account/memberships.ts';
import { Memberships } from '../server/core/society/records.ts';
import { fill, openJourney, sees, stored, tap, tapOn } from './browser.ts';

const { db, phone, phoneOf, codeFor, close, ...make } = await openJourney();
after(close);

test('a person resets their password, moves to a new number, and keeps every membership', async () => {
  const person = make.person({ contact: '9811111111' });
  make.admin(make.society({ name: 'Green Meadows' }), { person });
  make.member(make.society({ name: 'Palm Row Houses' }), 'user', { person });
  const page = await phone();
  await tap(page, 'Forgot Password?');
  await fill(page, 'Mobile Number', '9811111111');
  await tap(page, 'Submit', 'OK');
  await fill(page, 'Enter OTP', codeFor('9811111111'));
  await page.keyboard.press('Enter');
  await fill(page, 'New Password', 'a new word');
  await fill(page, 'Confirm Password', 'a new word');
  await tap(page, 'Submit', 'OK');
  await fill(page, 'Email or Mobile Number', '9811111111');
  await fill(page, 'Password', 'a new word');
  await tap(page, 'Login');

  await tap(page, 'Menu', 'My profile', 'Edit');
  await fill(page, 'First Name', 'Meera');
  await fill(page, 'Mobile Number', '9822222222');
  await tap(page, 'Save');
  await sees(page, 'Verify Number');
  await fill(page, 'OTP', codeFor('9822222222'));
  await tap(page, 'Verify');
  await sees(page, 'Green Meadows', 'Palm Row Houses');
  const { first_name, contact } = JSON.parse((await stored(page, 'primary_user'))!);
  assert.deepEqual([first_name, contact], ['Meera', '9822222222']);
  assert.deepEqual(page.faults, []);
});

test('a new resident passes the sponsor and the introduction once, and completes their profile', async () => {
  const person = make.person();
  const society = make.society({ is_sponser: 1 });
  db.insert(SponsorPictures, { society_id: society.id, image: 'green-corner.jpg', timer: 1 });
  const [unit] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const { id } = make.member(society, 'user', { person, unit_id: unit.id, unit_status_id: 1, has_seen_intro: 0 });
  const page = await phoneOf(person);
  await tap(page, 'Green Meadows, Resident');
  for (const name of ['Member Directory', 'Vehicle Directory', 'Bills', 'Emergancy Directory', 'Announcement']) {
    await page.getByRole('heading', { name }).waitFor();
    await tap(page, 'Next');
  }
  await tap(page, 'Done');

  await fill(page, 'Last Name', 'Iyer');
  await tapOn(page.getByRole('checkbox', { name: 'Copy as Above' }));
  await tap(page, 'Save', 'OK');
  assert.equal(db.get(Memberships, id).billing_name, 'Asha Iyer');
  const { last_name, type, name } = JSON.parse((await stored(page, 'user'))!);
  assert.deepEqual([last_name, type, name], ['Iyer', 1, 'Green Meadows']);
  await tap(page, 'Green Meadows, my properties', 'Green Meadows, Resident');
  await page.getByRole('button', { name: 'Green Meadows, my properties' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('a page that cannot be loaded says so, and can be tried again', async () => {
  const page = await phoneOf(make.person());
  await page.route('**/privacy-policy?app=true', route => route.fulfill({ status: 502, body: 'Down' }), { times: 1 });
  await tap(page, 'Menu', 'Privacy Policy');
  await sees(page, 'This page could not be loaded');
  await tap(page, 'Try again');
  await page.frameLocator('iframe').getByRole('heading', { name: 'What Orvella stores' }).waitFor();
  await page.getByText('Loading...').waitFor({ state: 'hidden' });
  assert.deepEqual(page.faults, []);
});
