import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { GET_CITY_LISTS, SOCIETY_SAVE_URL } from '../protocol/societies.ts';
import { openJourney, tap } from './browser.ts';

const { ask, phone, close, ...make } = await openJourney();
after(close);

/** The phone of somebody who has just founded a society with one wing, at the list of its wings. */
async function found(type: 1 | 2) {
  const token = make.signIn(make.person({ password: 'secret' }));
  const { cities } = await ask('user', GET_CITY_LISTS, { selectedState: [4] }, { token });
  const place = { selectedState: [4], selectedItems: [cities[0].id], address: '12 Lake Road' };
  await ask('user', SOCIETY_SAVE_URL, { type, app_name: 'Green Meadows', total_wings: '1', ...place }, { token });
  const page = await phone({ primary_token: token });
  await tap(page, /^Green Meadows/);
  await tap(page, 'Submit');
  await tap(page, 'Next');
  await tap(page, 'Next');
  await tap(page, 'Done');
  await tap(page, 'A, not set up yet');
  return page;
}

const fill = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);

const units = (page: Page) =>
  page
    .getByRole('button', { name: /^\w*\d / })
    .filter({ visible: true })
    .evaluateAll(found => found.map(({ ariaLabel }) => ariaLabel).join(', '));

test('a wing is laid out, changed through the confirmation, and set up again with the password', async () => {
  const page = await found(1);
  await fill(page, 'Name', 'Ashoka');
  await fill(page, 'Total Floor', '200');
  await fill(page, 'Maximum Unit Per Floor', '2');
  await page.getByRole('radio', { name: /^G1, G2 on the ground, next floor 101/ }).click();
  await tap(page, 'Next');
  await page.getByText('Total Floor must be between 1 and 99.').waitFor();
  await tap(page, 'OK');
  await fill(page, 'Total Floor', '3');
  await tap(page, 'Next');
  await tap(page, '102 Owner');
  // A look back at the form keeps what was tapped, as long as the wing keeps its size.
  await tap(page, 'Back');
  await tap(page, 'Next');
  assert.equal(await units(page), '201 Owner, 202 Owner, 101 Owner, 102 Unsold, G1 Owner, G2 Owner');
  await tap(page, 'Save');
  await tap(page, 'OK');

  await tap(page, 'My Building');
  await tap(page, 'Wings');
  await tap(page, 'Ashoka, set up');
  for (const unit of ['G2 Owner', '102 Unsold', '102 Rented', '201 Owner']) await tap(page, unit);
  await tap(page, 'Back');
  await tap(page, 'Ashoka, set up');
  await page.getByRole('button', { name: 'G2 Owner' }).waitFor();
  for (const unit of ['201 Owner', 'G2 Owner', 'G2 Unsold', '102 Unsold']) await tap(page, unit);
  await tap(page, 'Continue');
  const changes = page.getByText(/^Ashoka .* to /);
  const expected = ['Ashoka G2 Owner to Rented', 'Ashoka 102 Unsold to Rented', 'Ashoka 201 Owner to Unsold'];
  await changes.first().waitFor();
  assert.deepEqual(await changes.allTextContents(), expected);
  await tap(page, 'No');
  await tap(page, 'Continue');
  await tap(page, 'Yes');
  await tap(page, 'OK');
  await tap(page, 'Ashoka, set up');
  await page.getByRole('button', { name: 'G2 Rented' }).waitFor();
  assert.equal(await units(page), '201 Unsold, 202 Owner, 101 Owner, 102 Rented, G1 Owner, G2 Rented');

  await tap(page, 'Setup Again?');
  await tap(page, 'YES');
  await fill(page, 'Password', 'Secret');
  await tap(page, 'Submit');
  await page.getByText('This password is not right.').waitFor();
  await tap(page, 'OK');
  await fill(page, 'Password', 'secret');
  await tap(page, 'Submit');
  await tap(page, 'OK');
  await tap(page, 'Ashoka, not set up yet');
  assert.equal(await page.getByRole('textbox', { name: 'Total Floor' }).inputValue(), '');
  assert.deepEqual(page.faults, []);
});

test('a row of houses is laid out by their number', async () => {
  const page = await found(2);
  await fill(page, 'Total Unit', '3');
  await page.getByRole('radio', { name: /^1, 2, 3/ }).click();
  await tap(page, 'Next');
  await tap(page, '2 Owner');
  assert.equal(await units(page), '1 Owner, 2 Unsold, 3 Owner');
  await tap(page, 'Save');
  await tap(page, 'OK');
  await page.getByRole('button', { name: 'Green Meadows, my properties' }).waitFor();
  assert.deepEqual(page.faults, []);
});
