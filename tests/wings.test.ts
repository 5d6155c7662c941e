import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { uncheckedRoute } from '../protocol/routes.ts';
import { GET_CITY_LISTS, SOCIETY_SAVE_URL } from '../protocol/society/societies.ts';
import type { Unit } from '../protocol/units.ts';
import { notify } from '../server/core/messages/notify.ts';
import { choose, fill, namesOf, openJourney, recordBodies, sees, tap, tapOn, unitsOn } from './browser.ts';

const { request, db, now, origin, phone, phoneOf, close, ...make } = await openJourney();
after(close);

/** The phone of somebody who has just founded a society with these many wings, at the first of them. */
async function found(type: 1 | 2, total_wings: string) {
  const token = make.signIn(make.person({ password: 'secret' }));
  const { cities } = await request('user', GET_CITY_LISTS, { selectedState: [4] }, { token });
  const place = { selectedState: [4], selectedItems: [cities[0].id], address: '12 Lake Road' };
  await request('user', SOCIETY_SAVE_URL, { type, app_name: 'Green Meadows', total_wings, ...place }, { token });
  const page = await phone({ primary_token: token });
  await tap(page, /^Green Meadows/, 'Submit', 'Next', 'Next', 'Done', 'A, not set up yet');
  return page;
}

test('a wing is laid out, changed through the confirmation, and set up again with the password', async () => {
  const page = await found(1, '2');
  await fill(page, 'Name', 'Ashoka');
  await fill(page, 'Total Floor', '200');
  await fill(page, 'Maximum Unit Per Floor', '2');
  await tapOn(page.getByRole('radio', { name: /^G1, G2 on the ground, next floor 101/ }));
  await tap(page, 'Next');
  await sees(page, 'Total Floor must be between 1 and 99.');
  await tap(page, 'OK');
  await fill(page, 'Total Floor', '2');
  await tap(page, 'Next', 'G1 Owner');
  // Back at the form, a new wing begins afresh.
  await tap(page, 'Back');
  await fill(page, 'Total Floor', '3');
  await tap(page, 'Next', '102 Owner');
  assert.equal(await unitsOn(page), '201 Owner, 202 Owner, 101 Owner, 102 Unsold, G1 Owner, G2 Owner');
  await tap(page, 'Save', 'OK');
  // The second wing was a slip: without it the society is complete.
  await page.getByRole('button', { name: 'Ashoka, set up' }).waitFor();
  await tap(page, 'Back');
  await fill(page, 'Total Wings', '1');
  await tap(page, 'Submit');

  await tap(page, 'My Building', 'Wings', 'Ashoka, set up', 'G2 Owner', '102 Unsold', '102 Rented', '201 Owner');
  await tap(page, 'Back', 'Ashoka, set up');
  await page.getByRole('button', { name: 'G2 Owner' }).waitFor();
  await tap(page, '201 Owner', 'G2 Owner', 'G2 Unsold', '102 Unsold');
  // The confirmation names the units as they are called by then.
  await tap(page, 'Edit');
  await sees(page, 'Total Floor : 3');
  await fill(page, 'Name', 'Neem');
  const saves = recordBodies(page, '/wings/save');
  await tap(page, 'Next', 'Continue');
  // An empty grid could empty the wing on another server.
  const postedUnits = (saves[0].floor_info as Unit[][]).flat().map(({ id, number }) => id && number);
  assert.deepEqual(postedUnits, ['G1', 'G2', 101, 102, 201, 202]);
  const changes = page.getByText(/^Neem .* to /);
  const expected = ['Neem G2 Owner to Rented', 'Neem 102 Unsold to Rented', 'Neem 201 Owner to Unsold'];
  assert.deepEqual(await namesOf(changes), expected);
  await tap(page, 'No', 'Continue', 'Yes', 'OK', 'Neem, set up');
  assert.equal(await unitsOn(page), '201 Unsold, 202 Owner, 101 Owner, 102 Rented, G1 Owner, G2 Rented');

  const resets = recordBodies(page, '/wings/setup/again');
  await tap(page, 'Setup Again?', 'YES');
  await fill(page, 'Password', 'Secret');
  await tap(page, 'Submit');
  await sees(page, 'This password is not right.');
  await tap(page, 'OK');
  await fill(page, 'Password', 'secret');
  await tap(page, 'Submit', 'OK', 'Neem, not set up yet');
  assert.equal(await page.getByRole('textbox', { name: 'Total Floor' }).inputValue(), '');
  const [{ url, type, navigate, floor_info }] = resets;
  assert.deepEqual(
    [url, type, navigate, floor_info],
    [`${origin}/api/admin/wings/setup/again`, 'manage_wing_reset', 'Wings', []],
  );

  // The list beneath the form still holds the type from before, and must not set it back.
  await tap(page, 'Back', 'Building Details');
  await choose(page, 'Type', 'Commercial');
  await tap(page, 'Submit', 'Next', 'Next', 'Done', 'Back', 'Back');
  // The society is running, so the empty wing does not keep its committee from the dashboard.
  await page.getByRole('button', { name: 'Neem, not set up yet' }).waitFor();
  await tap(page, 'Back');
  await page.getByRole('heading', { name: 'My Building' }).waitFor();
  await tap(page, 'Back', 'Green Meadows, my properties', /^Green Meadows, Committee(?!.*not set up)/);
  await page.getByRole('button', { name: 'Green Meadows, my properties' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('neighbours get other door numbers only after a question', async () => {
  const society = make.society({ name: 'Lake View' });
  const [unit] = make.unitsOf(make.wing(society, { name: 'A', floors: 2, units: 1 }));
  make.member(society, 'user', { unit_id: unit.id, unit_status_id: 1 });
  const page = await phoneOf(make.admin(society));
  await tap(page, /^Lake View/, 'My Building', 'Wings', 'A, set up', 'Edit');
  await fill(page, 'Name', 'Ashoka');
  await tapOn(page.getByRole('radio', { name: /^1, 2, 3 from the top/ }));
  await tap(page, 'Next');
  await sees(page, /^All units of this wing get new numbers/);
  await tap(page, 'NO');
  await tapOn(page.getByRole('radio', { name: /^101, 102/ }));
  await tap(page, 'Next', 'Continue', 'Ashoka, set up');
  assert.equal(await unitsOn(page), '201 Owner, 101 Owner');
});

test('a row of houses is laid out by their number', async () => {
  const page = await found(2, '1');
  await fill(page, 'Total Unit', '3');
  await tapOn(page.getByRole('radio', { name: /^1, 2, 3/ }));
  await tap(page, 'Next', '2 Owner');
  assert.equal(await unitsOn(page), '1 Owner, 2 Unsold, 3 Owner');
  await tap(page, 'Save', 'OK');
  await page.getByRole('button', { name: 'Green Meadows, my properties' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('a wing of shops, which only the server opens, is laid out by tapping away what is not there', async () => {
  const market = make.society({ name: 'Trade Point', type: 3 });
  make.wing(market, { name: 'T', floors: 1, units: 1 });
  const person = make.person();
  const { id } = make.admin(market, { person });
  notify({ db, now: now(), push() {} }, [id], {
    kind: 1,
    subject: 'Shops',
    message: '',
    route: uncheckedRoute('ManageCommercialWings'),
  });
  const page = await phoneOf(person);
  await tap(page, /^Trade Point/);
  await page.getByRole('button', { name: market.code }).waitFor();
  await tap(page, /^Notification/, /Shops/);
  await fill(page, 'Name', 'S');
  await fill(page, 'Total Floor', '2');
  await fill(page, 'Maximum Unit Per Floor', '2');
  await tapOn(page.getByRole('radio', { name: /^1, 2, 3/ }));
  await tap(page, 'Next');
  await tapOn(page.getByRole('checkbox', { name: 'S 2' }));
  await tap(page, 'Next', 'OK', 'S, set up');
  assert.equal(await unitsOn(page), '3 Owner, 4 Owner, 1 Owner, 2 Closed');
  // The wing list was not open before, and must not lead back into the finished set-up.
  await tap(page, 'Back');
  await page.getByRole('button', { name: 'T, set up' }).waitFor();
  await tap(page, 'Back');
  await page.getByRole('button', { name: /Shops/ }).waitFor();
  assert.deepEqual(page.faults, []);
});
