import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { browserToken, type PushMessage } from '../protocol/push.ts';
import { Societies, type Society } from '../server/core/records.ts';
import { fill, openJourney, recordBodies, tap, unitsOn } from './browser.ts';

const { db, pushes, phone, close, ...make } = await openJourney();
after(close);

async function choose(page: Page, picker: string, name: string) {
  await tap(page, new RegExp(`^${picker}:`));
  await page.getByRole('radio', { name, exact: true }).click();
}

async function submitSociety(page: Page) {
  for (const button of ['Submit', 'Next', 'Next', 'Done']) await tap(page, button);
  await page.getByRole('heading', { name: 'Setup Wings' }).waitFor();
}

test('a society is founded with a wing in each number format; a neighbour finds it and asks for their home', async () => {
  const app_token = `${browserToken}asha`;
  const founder = await phone({
    app_token,
    primary_token: make.signIn(make.person({ first_name: 'Asha' }), app_token),
  });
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
  await founder.getByText('Address is required.').waitFor();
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
    await founder.getByRole('radio').nth(at).click();
    await tap(founder, 'Next');
    assert.equal((await unitsOn(founder)).replace(/ Owner,?/g, ''), numbers);
    if (name === 'C') for (const unit of ['G2 Owner', 'G2 Unsold']) await tap(founder, unit);
    await tap(founder, 'Save');
    await founder.getByText(`Wing ${name} is saved.`).waitFor();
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
  pushes.listen(app_token, message => heard.push(message));
  const neighbour = await phone({ primary_token: make.signIn(make.person({ first_name: 'Dev' })) });
  await tap(neighbour, 'Connect');
  await tap(neighbour, 'Join your Building');
  await fill(neighbour, 'Enter Code', society.code);
  await tap(neighbour, 'Submit');
  for (const [name, numbers] of [formats[4], formats[3], formats[1], formats[0], formats[2]]) {
    await neighbour.getByRole('tab', { name }).click();
    assert.equal((await unitsOn(neighbour)).replace(/ (Owner|Rented),?/g, ''), numbers, 'as the server stored them');
  }
  await tap(neighbour, 'G2 Rented');
  await tap(neighbour, /^Rent$/);
  await neighbour.getByText('Is C G2 your house?').waitFor();
  await tap(neighbour, 'YES');
  await tap(neighbour, 'OK');
  await neighbour.getByRole('button', { name: /^Lake View.*C G2 Tenant/ }).waitFor();

  const request = 'Dev Rao asks to join as the tenant of C G2.';
  assert.deepEqual(
    heard.map(({ message }) => message),
    [request],
  );
  await tap(founder, /^Lake View/);
  await founder.getByRole('button', { name: society.code }).waitFor();
  await tap(founder, /^Notification/);
  await tap(founder, request);
  await founder.getByRole('heading', { name: 'C G2' }).waitFor();
  assert.deepEqual([founder.faults, neighbour.faults], [[], []]);
});

test('the cities of a state that was chosen before never replace the right ones', async () => {
  const page = await phone({ primary_token: make.signIn(make.person()) });
  await tap(page, 'Connect');
  await tap(page, 'Create New Building');
  await choose(page, 'State', 'Assam');
  await choose(page, 'City', 'Guwahati');
  const late = Promise.withResolvers<() => Promise<void>>();
  await page.route('**/society/cities', route => late.resolve(() => route.continue()), { times: 1 });
  await choose(page, 'State', 'Bihar');
  const arrive = await late.promise;
  await choose(page, 'State', 'Goa');
  await tap(page, 'City: Select City');
  await page.getByRole('radio', { name: 'Panaji' }).waitFor();
  await Promise.all([page.waitForEvent('requestfinished'), arrive()]);
  await page.getByRole('radio', { name: 'Panaji' }).click();
  await page.getByRole('button', { name: 'City: Panaji' }).waitFor();
});

test('the committee edits the profile and takes the spreadsheet; a resident reads both pages', async () => {
  const home = make.society({ name: 'Old Name' });
  const [{ id: unit_id }] = make.unitsOf(make.wing(home, { name: 'A', floors: 1, units: 1 }));
  const [secretary, owner] = [make.person(), make.person()];
  make.admin(home, { person: secretary });
  make.member(home, 'user', { person: owner, unit_id, unit_status_id: 1, member_count: 4, child_member_count: 3 });

  const page = await phone({ primary_token: make.signIn(secretary) });
  for (const button of [/^Old Name/, 'My Building', 'Building Info', 'Edit']) await tap(page, button);
  await fill(page, 'Name', 'New Name');
  await fill(page, 'Mobile Number', '9822012345');
  // A slow phone: the picture is still being shrunk when Enter and "Save" are pressed.
  await page.evaluate(() => {
    const { decode } = HTMLImageElement.prototype;
    HTMLImageElement.prototype.decode = function () {
      return new Promise(resolve => setTimeout(resolve, 1500)).then(() => decode.call(this));
    };
  });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, 'Choose Image')]);
  await chooser.setFiles(join(import.meta.dirname, '../app/assets/icon.png'));
  await page.getByRole('textbox', { name: 'GST Number' }).press('Enter');
  await tap(page, 'Save');
  await tap(page, 'OK');
  await page.getByRole('heading', { name: 'New Name' }).waitFor();
  assert.match(db.find(Societies, { id: home.id })!.image, /\.jpg$/);
  await tap(page, 'Back');
  await tap(page, 'Statistics');
  const [sheet] = await Promise.all([page.waitForEvent('download'), tap(page, /Download Members/)]);
  assert.match(sheet.suggestedFilename(), /\.xlsx$/);
  await tap(page, 'Back');
  await tap(page, 'Back');
  await page.getByRole('button', { name: 'New Name, my properties' }).waitFor();

  const resident = await phone({ primary_token: make.signIn(owner) });
  for (const button of [/^New Name/, 'My Building', 'Building Info']) await tap(resident, button);
  await resident.getByRole('button', { name: 'Mobile: 9822012345' }).waitFor();
  assert.equal(await resident.getByRole('button', { name: 'Edit' }).count(), 0);
  await tap(resident, 'Back');
  await tap(resident, 'Statistics');
  await resident.getByText('7Total Population').waitFor();
  assert.equal(await resident.getByRole('button', { name: /Download/ }).count(), 0);
  assert.deepEqual([page.faults, resident.faults], [[], []]);
});
