import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { uncheckedRoute } from '../protocol/routes.ts';
import { SponsorPictures } from '../server/account/memberships.ts';
import { notify } from '../server/core/messages/notify.ts';
import { Memberships } from '../server/core/society/records.ts';
import { fill, openJourney, recordBodies, sees, stored, tap } from './browser.ts';

const { db, now, phone, phoneOf, settings, close, ...make } = await openJourney();
after(close);

test('somebody with two memberships enters one after the other, follows a notification, and logs out', async () => {
  const asha = make.person({ contact: '9811111111', password: 'secret' });
  const meadows = make.society({ name: 'Green Meadows', is_sponser: 1 });
  db.insert(SponsorPictures, { society_id: meadows.id, image: 'green-corner.jpg', timer: 3000 });
  const palms = make.society({ name: 'Palm Row Houses', type: 2 });
  const [unit] = make.unitsOf(make.wing(palms, { name: 'Rose Lane', floors: 1, units: 2 }));
  make.admin(meadows, { person: asha });
  const tenant = make.member(palms, 'user', { person: asha, unit_id: unit.id, unit_status_id: 3 });
  notify({ db, now: now(), push() {} }, [tenant.id], {
    kind: 4,
    subject: 'Water is back',
    message: 'Since six in the morning.',
    route: uncheckedRoute('ApartmentMenu'),
  });

  const page = await phone();
  const seesButton = (name: string) => page.getByRole('button', { name }).filter({ visible: true }).waitFor();
  await fill(page, 'Email or Mobile Number', '9811111111');
  await fill(page, 'Password', 'secret');
  await tap(page, 'Login');

  await seesButton('Green Meadows, Committee');
  await Promise.all([
    page.getByRole('img', { name: 'From our sponsor' }).waitFor(),
    tap(page, 'Green Meadows, Committee'),
  ]);
  await seesButton('Green Meadows, my properties');
  const office = await stored(page, 'token');
  await page.goBack();

  await tap(page, 'Palm Row Houses, Resident, Rose Lane 101 Tenant, 1 unread');
  await seesButton('Palm Row Houses, my properties');
  assert.notEqual(await stored(page, 'token'), office);
  assert.equal(JSON.parse((await stored(page, 'user'))!).type, 2);
  await tap(page, 'Palm Row Houses, my properties');

  await tap(page, 'Notifications, 1 unread', /Water is back.*Palm Row Houses/s);
  await page.getByRole('heading', { name: 'My Building' }).waitFor();
  await page.goBack();
  await seesButton('Palm Row Houses, my properties');
  await tap(page, 'Palm Row Houses, my properties');

  await tap(page, 'Menu', 'Logout');
  await page.getByRole('textbox', { name: 'Password' }).waitFor();
  await page.reload();
  await page.getByRole('textbox', { name: 'Password' }).waitFor();
  assert.equal(db.value`select count(*) from sessions`, 0);
  assert.deepEqual(page.faults, []);
});

/** The home of a committee member, who is signed in. */
async function atHome(name: string) {
  const person = make.person();
  const society = make.society({ name });
  make.wing(society, { name: 'A', floors: 1, units: 1 });
  const member = make.admin(society, { person });
  const page = await phoneOf(person);
  const heading = (text: string) => page.getByRole('heading', { name: text }).waitFor();
  await page.getByRole('button', { name }).waitFor();
  return { person, member, page, heading };
}

test('whoever is inside a role app when the session ends is told so, and led to what is left to them', async () => {
  const { person, member, page, heading } = await atHome('Lake View');
  const meetEnd = async (end: () => void) => {
    await tap(page, 'Lake View, Committee');
    await sees(page, /\d{6}/);
    end();
    await tap(page, /^Members/);
    await page.getByRole('alertdialog').getByText('Your session has ended.').waitFor();
    await tap(page, 'OK');
  };
  await meetEnd(() => db.run`delete from sessions where membership_id = ${member.id}`);
  await heading('My Properties');
  assert.equal(await stored(page, 'token'), null);

  await meetEnd(() => db.run`delete from sessions where person_id = ${person.id}`);
  await page.getByRole('button', { name: 'Login' }).waitFor();
  assert.deepEqual([await stored(page, 'primary_token'), await stored(page, 'user'), page.faults], [null, null, []]);
});

test('the start-up check renews the stored rights and opens the role app, or leaves a membership that has ended', async () => {
  const { member, page, heading } = await atHome('Hill Top');
  const check = async () => {
    await page.route('**/society/all', route => route.fulfill({ json: { route: 'SplashScreen' } }), { times: 1 });
    await page.reload();
  };
  await tap(page, 'Hill Top, Committee');
  await heading('Hill Top');
  const roles = await stored(page, 'roles');
  await page.evaluate(() => localStorage.setItem('roles', '{}'));
  await check();
  await heading('Hill Top');
  assert.equal(await stored(page, 'roles'), roles);

  db.update(Memberships, member.id, { status: 0 });
  await check();
  await page.getByRole('button', { name: /Hill Top.*Waiting for approval/ }).waitFor();
  assert.deepEqual([await stored(page, 'token'), page.faults], [null, []]);
});

test('a server that asks for the start-up check before a membership was entered ends at the login', async () => {
  const { page } = await atHome('Sea Face');
  await page.route('**/society/all', route => route.fulfill({ json: { route: 'SplashScreen' } }));
  const requests = recordBodies(page, '/society/all');
  await page.reload();
  await tap(page, 'REGISTER');
  await page.getByRole('heading', { name: 'New Account' }).waitFor();
  assert.deepEqual([requests.length, page.faults], [1, []]);
});

test("a membership that can't be entered because the session has ended shows the server's message", async () => {
  const { person, page } = await atHome('Old Mill');
  db.run`delete from sessions where person_id = ${person.id}`;
  await tap(page, 'Old Mill, Committee');
  await page.getByRole('alertdialog').getByText('Your session has ended.').waitFor();
});

test('the back key never leaves the update notice, and leaves the maintenance notice at its fourth press', async () => {
  const { page, heading } = await atHome('River Side');
  /** Each press waits until the app has taken the one before, as a finger does. */
  const pressBack = (times: number) =>
    page.evaluate(async left => {
      while (left--) {
        history.back();
        await new Promise(resolve => addEventListener('popstate', resolve, { once: true }));
      }
    }, times);
  const notice = { route: 'DownloadNewVersion', data: {} };
  await page.route('**/society/all', route => route.fulfill({ json: notice }), { times: 1 });
  await page.reload();
  await heading('Update App');
  await pressBack(8);
  await heading('Update App');

  settings.maintenance = 'Back at six.';
  await page.reload();
  await sees(page, 'Back at six.');
  await pressBack(3);
  await heading('Scheduled maintenance');
  await page.evaluate(() => history.back());
  await page.waitForURL('about:blank');
});
