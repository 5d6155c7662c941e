import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { openJourney, tap } from './browser.ts';

const { db, phone, close, ...make } = await openJourney();
after(close);

const fill = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);
async function choose(page: Page, entry: string) {
  await tap(page, 'Menu');
  await page.getByRole('menuitem', { name: entry }).click();
}

test('the committee lets a tenant in, makes them the owner, and moves the former owner out', async () => {
  const society = make.society({ name: 'Green Meadows' });
  const [, flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 3 }));
  db.update('units', flat.id, { status: 3 });
  const [asha, omar, ravi] = ['Asha', 'Omar', 'Ravi'].map(first_name => make.person({ first_name, last_name: '' }));
  make.admin(society, { person: asha });
  make.member(society, 'user', { person: omar, unit_id: flat.id, unit_status_id: 1 });
  make.member(society, 'user', { person: ravi, unit_id: flat.id, unit_status_id: 3, status: 0 });

  const committee = await phone({ primary_token: make.signIn(asha) });
  await tap(committee, /^Green Meadows/);
  await tap(committee, 'Members');
  await tap(committee, /^Ravi/);
  await tap(committee, 'Activate');
  await tap(committee, 'YES');
  await committee.getByText('Request accepted.').waitFor();
  await tap(committee, 'OK');
  await committee.getByText('Members : 2').waitFor();

  const resident = await phone({ primary_token: make.signIn(ravi) });
  await tap(resident, /^Green Meadows/);
  await tap(resident, 'Members');
  await tap(resident, /^Omar.*Owner/);
  await resident.getByRole('button', { name: `Mobile: ${omar.contact}` }).waitFor();

  await tap(committee, /^Ravi.*Tenant/);
  await choose(committee, 'Swap - Rent/Owner');
  await tap(committee, 'YES');
  await tap(committee, /^Omar.*Tenant/);
  await choose(committee, 'Delete Tenant Omar');
  await committee.getByText('Are you sure to delete Omar?').waitFor();
  await tap(committee, 'YES');
  await tap(committee, 'OK');
  await committee.getByText('Members : 1').waitFor();

  await tap(committee, /^Ravi.*Owner/);
  await choose(committee, 'Member History');
  await committee.getByRole('heading', { name: 'A 102 History' }).waitFor();
  await tap(committee, /^Omar/);
  await committee.getByRole('button', { name: `Mobile: ${omar.contact}` }).waitFor();
  await tap(committee, 'Back');
  await tap(committee, 'Back');

  // The next tenant is entered by hand. What the server refuses stays in the form.
  await tap(committee, 'Add Tenant Details');
  await fill(committee, 'First Name', 'Nisha');
  await tap(committee, 'Save');
  await committee.getByText('Mobile Number is required.').waitFor();
  await tap(committee, 'OK');
  await fill(committee, 'Mobile Number', '9811111111');
  await committee.getByRole('checkbox', { name: 'Copy as Above' }).click();
  await tap(committee, 'Save');
  await tap(committee, 'OK');
  await committee.getByRole('button', { name: /^Nisha.*A 102.*Tenant/ }).waitFor();
  const { billing_name, billing_mobile } = db.find('memberships', { first_name: 'Nisha' });
  assert.deepEqual([billing_name, billing_mobile], ['Nisha', '9811111111']);
  assert.deepEqual([committee.faults, resident.faults], [[], []]);
});
