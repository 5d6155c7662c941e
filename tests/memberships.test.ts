import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { notify } from '../server/core/notify.ts';
import { openJourney, tap } from './browser.ts';

const { db, now, phone, close, ...make } = await openJourney();
after(close);

test('somebody with two memberships enters one after the other, follows a notification, and logs out', async () => {
  const asha = make.person({ contact: '9811111111', password: 'secret' });
  const meadows = make.society({ name: 'Green Meadows', is_sponser: 1 });
  db.insert('sponsor_pictures', { society_id: meadows.id, image: 'green-corner.jpg', timer: 300 });
  const palms = make.society({ name: 'Palm Row Houses', type: 2 });
  const [unit] = make.unitsOf(make.wing(palms, { name: 'Rose Lane', floors: 1, units: 2 }));
  make.admin(meadows, { person: asha });
  const tenant = make.member(palms, 'user', { person: asha, unit_id: unit.id, unit_status_id: 3 });
  notify({ db, now: now(), push() {} }, [tenant.id], {
    kind: 4,
    subject: 'Water is back',
    message: 'Since six in the morning.',
    route: 'ApartmentMenu',
  });

  const page = await phone();
  const see = (name: string) => page.getByRole('button', { name }).filter({ visible: true }).waitFor();
  const read = (key: string) => page.evaluate(name => localStorage.getItem(name), key);
  await page.getByRole('textbox', { name: 'Email or Mobile Number' }).fill('9811111111');
  await page.getByRole('textbox', { name: 'Password' }).fill('secret');
  await tap(page, 'Login');

  await tap(page, 'Green Meadows, Committee');
  await page.getByRole('img', { name: 'From our sponsor' }).waitFor();
  await see('Green Meadows, my properties');
  const office = await read('token');
  await page.goBack();

  await tap(page, 'Palm Row Houses, Resident, Rose Lane 101 Tenant, 1 unread');
  await see('Palm Row Houses, my properties');
  assert.notEqual(await read('token'), office);
  assert.equal(JSON.parse((await read('user'))!).type, 2);
  await tap(page, 'Palm Row Houses, my properties');

  await tap(page, 'Notifications, 1 unread');
  await tap(page, /Water is back.*Palm Row Houses/s);
  await page.getByRole('heading', { name: 'My Building' }).waitFor();
  await page.goBack();
  await see('Palm Row Houses, my properties');
  await tap(page, 'Palm Row Houses, my properties');

  await tap(page, 'Menu');
  await tap(page, 'Logout');
  await page.getByRole('textbox', { name: 'Password' }).waitFor();
  await page.reload();
  await page.getByRole('textbox', { name: 'Password' }).waitFor();
  assert.equal(db.one`select count(*) as count from sessions`!.count, 0);
  assert.deepEqual(page.faults, []);
});
