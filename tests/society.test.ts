import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { browserToken, type PushMessage } from '../protocol/push.ts';
import { Societies, type Society } from '../server/core/society/records.ts';
import {
  attach,
  choose,
  countOf,
  fill,
  fromMenu,
  holdBack,
  openJourney,
  picture,
  recordBodies,
  sees,
  tap,
  tapOn,
  toTab,
  unitsOn,
} from './browser.ts';

const { db, pushes, phoneOf, close, ...make } = await openJourney();
after(close);

async function submitSociety(page: Page) {
  await tap(page, 'Submit', 'Next', 'Next', 'Done');
  await page.getByRole('heading', { name: 'Setup Wings' }).waitFor();
}

test('a society is founded with a wing in each number format; a neighbour finds it and asks for their home', async () => {
  const asha = make.person({ first_name: 'Asha' });
  const founder = await phoneOf(asha);
  await tap(founder, 'Connect');
  const cityRequests = recordBodies(founder, '/society/cities');
  await tap(founder, 'Create New Building');
  await fill(founder, 'Building Name', 'Lake View');
  await fill(founder, 'Total Wings', '4');
  await choose(founder, 'State', 'Goa');
  await choose(founder, 'City', 'Panaji');
  assert.deepEqual(
    cityRequests.map(({ type, app_name, total_wings, selectedItems, address }) => [
      type,
      app_name,
      total_wings,
      selectedItems,
      address,
    ]),
    [
      [1, undefined, undefined, '', ''],
      [1, 'Lake View', '4', [], ''],
    ],
    'the whole form is posted, at first and for each state',
  );
  await tap(founder, 'Submit');
  await sees(founder, 'Address is required.');
  await tap(founder, 'OK');
  await fill(founder, 'Address', '5 Station Road');
  await submitSociety(founder);
  // A look back at the form changes the society and founds no other.
  await tap(founder, 'Back');
  await fill(founder, 'Total Wings', '5');
  await submitSociety(founder);

  const formats = [
    ['A', '301 302 201 202 101 102'],
    ['B', '1 2 3 4 5 6'],
    ['C', '201 202 101 102 G1 G2'],
    ['D', '1 2 3 4 G1 G2'],
    ['E', '103 203 102 202 101 201'],
  ];
  for (const [at, [name, numbers]] of formats.entries()) {
    await tap(founder, `${name}, not set up yet`);
    await fill(founder, 'Total Floor', '3');
    await fill(founder, 'Maximum Unit Per Floor', '2');
    await tapOn(founder.getByRole('radio').nth(at));
    await tap(founder, 'Next');
    assert.equal((await unitsOn(founder)).replace(/ Owner,?/g, ''), numbers);
    if (name === 'C') await tap(founder, 'G2 Owner', 'G2 Unsold');
    await tap(founder, 'Save');
    await sees(founder, `Wing ${name} is saved.`);
    await tap(founder, 'OK');
    if (name !== 'E') await founder.getByRole('button', { name: `${name}, set up` }).waitFor();
  }
  const [society, ...others] = db.all<Society>`select * from societies`;
  assert.deepEqual(others, []);
  await founder.getByRole('button', { name: society.code }).waitFor();
  // The back key leads home, not into the forms.
  await founder.goBack();
  await founder.getByRole('heading', { name: 'My Properties' }).waitFor();

  const heard: PushMessage[] = [];
  pushes.listen(browserToken + asha.id, message => heard.push(message));
  const neighbour = await phoneOf(make.person({ first_name: 'Dev' }));
  await tap(neighbour, 'Connect', 'Join your Building');
  await fill(neighbour, 'Enter Code', society.code);
  await tap(neighbour, 'Submit');
  for (const [name, numbers] of [formats[4], formats[3], formats[1], formats[0], formats[2]]) {
    await toTab(neighbour, name);
    assert.equal((await unitsOn(neighbour)).replace(/ (Owner|Rented),?/g, ''), numbers, 'as the server stored them');
  }
  await tap(neighbour, 'G2 Rented', /^Rent$/);
  await sees(neighbour, 'Is C G2 your house?');
  await tap(neighbour, 'YES', 'OK');
  await neighbour.getByRole('button', { name: /^Lake View.*C G2 Tenant/ }).waitFor();

  const request = 'Dev Rao asks to join as the tenant of C G2.';
  assert.deepEqual(
    heard.map(({ message }) => message),
    [request],
  );
  await tap(founder, /^Lake View/);
  await founder.getByRole('button', { name: society.code }).waitFor();
  await tap(founder, /^Notification/, request);
  await founder.getByRole('heading', { name: 'C G2' }).waitFor();

  // Once the member is gone, the notification does not stand in for them.
  await fromMenu(founder, 'Delete');
  await tap(founder, 'YES', 'OK', 'Back', request, 'OK');
  assert.equal(await countOf(founder.getByRole('heading', { name: 'Dev Rao' })), 0);
  assert.deepEqual([founder.faults, neighbour.faults], [[], []]);
});

test('the cities of a state that was chosen before never replace the right ones', async () => {
  const page = await phoneOf(make.person());
  await tap(page, 'Connect', 'Create New Building');
  await choose(page, 'State', 'Assam');
  await choose(page, 'City', 'Guwahati');
  const release = await holdBack(page, '**/society/cities');
  await choose(page, 'State', 'Bihar');
  await choose(page, 'State', 'Goa');
  await tap(page, 'City: Select City');
  await page.getByRole('radio', { name: 'Panaji' }).waitFor();
  await release();
  await tapOn(page.getByRole('radio', { name: 'Panaji' }));
  await page.getByRole('button', { name: 'City: Panaji' }).waitFor();
});

test('the committee edits the profile and takes the spreadsheet; a resident reads both pages', async () => {
  const home = make.society({ name: 'Old Name' });
  const [{ id: unit_id }] = make.unitsOf(make.wing(home, { name: 'A', floors: 1, units: 1 }));
  const [secretary, owner] = [make.person(), make.person()];
  make.admin(home, { person: secretary });
  make.member(home, 'user', { person: owner, unit_id, unit_status_id: 1, member_count: 4, child_member_count: 3 });

  const page = await phoneOf(secretary);
  await tap(page, /^Old Name/, 'My Building', 'Building Info', 'Edit');
  await fill(page, 'Name', 'New Name');
  await fill(page, 'Mobile Number', '9822012345');
  // A slow phone: the picture is still being shrunk when Enter and "Save" are pressed.
  await page.evaluate(() => {
    const { decode } = HTMLImageElement.prototype;
    HTMLImageElement.prototype.decode = function () {
      return new Promise(resolve => setTimeout(resolve, 1500)).then(() => decode.call(this));
    };
  });
  await attach(page, picture, 'Choose Image');
  await page.getByRole('textbox', { name: 'GST Number' }).press('Enter');
  await tap(page, 'Save', 'OK');
  await page.getByRole('heading', { name: 'New Name' }).waitFor();
  assert.match(db.find(Societies, { id: home.id })!.image, /\.jpg$/);
  await tap(page, 'Back', 'Statistics');
  const [sheet] = await Promise.all([page.waitForEvent('download'), tap(page, /Download Members/)]);
  assert.match(sheet.suggestedFilename(), /\.xlsx$/);
  await tap(page, 'Back', 'Back');
  await page.getByRole('button', { name: 'New Name, my properties' }).waitFor();

  const resident = await phoneOf(owner);
  await tap(resident, /^New Name/, 'My Building', 'Building Info');
  await resident.getByRole('button', { name: 'Mobile: 9822012345' }).waitFor();
  assert.equal(await countOf(resident.getByRole('button', { name: 'Edit' })), 0);
  await tap(resident, 'Back', 'Statistics');
  await sees(resident, '7Total Population');
  assert.equal(await countOf(resident.getByRole('button', { name: /Download/ })), 0);
  assert.deepEqual([page.faults, resident.faults], [[], []]);
});
