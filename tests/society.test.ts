import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Society } from '../server/core/records.ts';
import { openJourney, tap } from './browser.ts';

const { db, phone, close, ...make } = await openJourney();
after(close);

async function choose(page: Page, picker: string, name: string) {
  await tap(page, new RegExp(`^${picker}:`));
  await page.getByRole('radio', { name, exact: true }).click();
}
const fill = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);

test('somebody founds a society, a neighbour finds it by its code and asks for their home', async () => {
  const founder = await phone({ primary_token: make.signIn(make.person({ first_name: 'Asha' })) });
  await tap(founder, 'Connect');
  await tap(founder, 'Create New Building');
  await choose(founder, 'Type', 'Commercial');
  await fill(founder, 'Building Name', 'Trade Point');
  await fill(founder, 'Total Wings', '2');
  await choose(founder, 'State', 'Goa');
  await choose(founder, 'City', 'Panaji');
  await tap(founder, 'Submit');
  await founder.getByText('Address is required.').waitFor();
  await tap(founder, 'OK');
  await fill(founder, 'Address', '5 Station Road');
  await tap(founder, 'Submit');
  await tap(founder, 'Next');
  await tap(founder, 'Next');
  await tap(founder, 'Done');
  await founder.getByRole('heading', { name: 'Setup Wings' }).waitFor();

  // A look back at the form changes the society and founds no other.
  await tap(founder, 'Back');
  assert.equal(await founder.getByRole('textbox', { name: 'Building Name' }).inputValue(), 'Trade Point');
  await fill(founder, 'Total Wings', '1');
  await tap(founder, 'Submit');
  await founder.getByRole('heading', { name: 'One wing at a time' }).waitFor();
  const [society, ...others] = db.all<Society>`select * from societies`;
  assert.deepEqual(others, []);
  db.run`delete from wings`;
  make.wing(society, { name: 'T', floors: 2, units: 3 });

  const neighbour = await phone({ primary_token: make.signIn(make.person({ first_name: 'Dev' })) });
  await tap(neighbour, 'Connect');
  await tap(neighbour, 'Join your Building');
  await fill(neighbour, 'Enter Code', society.code);
  await tap(neighbour, 'Submit');
  await tap(neighbour, '203 Owner');
  await neighbour.getByText('Is T 203 your house?').waitFor();
  await tap(neighbour, 'YES');
  await tap(neighbour, 'OK');
  await neighbour.getByRole('button', { name: /^Trade Point.*T 203 Owner/ }).waitFor();

  await founder.reload();
  await tap(founder, /^Trade Point/);
  await tap(founder, /^Notification/);
  await tap(founder, /Dev Rao asks to join as the owner of T 203/);
  assert.deepEqual([founder.faults, neighbour.faults], [[], []]);
});
