import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { completeMap, permissionIds } from '../protocol/permissions.ts';
import { PERMISSION_LIST_URL } from '../protocol/society/access.ts';
import { ADMIN_USER_DELETE_URL, ADMIN_USER_LIST_URL, ADMIN_USER_SAVE_URL } from '../protocol/society/committee.ts';
import { MEMBER_DELETE_URL } from '../protocol/society/members.ts';
import { AdminRoles } from '../server/core/society/records.ts';
import { attempt } from '../server/testing.ts';
import { fill, namesOf, openJourney, sees, stored, tap, tapOn, toTab } from './browser.ts';

const { db, request, phoneOf, close, ...make } = await openJourney();
after(close);

/** Returns what was on offer. */
async function chooseAmong(page: Page, picker: string, role: 'checkbox' | 'radio', name: string) {
  await tap(page, new RegExp(`^${picker}:`));
  await page.getByRole('dialog').getByRole(role, { name, exact: true }).waitFor();
  const offered = await namesOf(page.getByRole(role));
  await tapOn(page.getByRole(role, { name, exact: true }));
  return offered;
}

test('a committee member for one wing sees and can do what their role leaves them, and nothing else', async () => {
  const society = make.society({ name: 'Green Meadows' });
  const [a, b] = ['A', 'B'].map(name => make.wing(society, { name, floors: 1, units: 2 }));
  const [asha, ravi] = ['Asha', 'Ravi'].map(first_name => make.person({ first_name, last_name: '' }));
  const resident = (of: typeof a, at: number, given: object) =>
    make.member(society, 'user', { unit_id: make.unitsOf(of)[at].id, unit_status_id: 1, ...given });
  resident(a, 0, { person: ravi });
  resident(a, 1, { first_name: 'Meera', contact: '9811111111' });
  const kabir = resident(b, 0, { first_name: 'Kabir', contact: '9822222222' });
  const chair = make.admin(society, { person: asha });
  const data = JSON.stringify(completeMap(permissionIds.admin, 1));
  const permission_id = db.insert(AdminRoles, { society_id: society.id, name: 'Secretary', data });

  const committee = await phoneOf(asha);
  await tap(committee, /^Green Meadows/, 'My Building', 'Permission');
  await toTab(committee, 'Admin');
  await tap(committee, 'Add');
  await fill(committee, 'Role Name', 'Observer');
  await tap(committee, 'Save', 'OK');
  const { data: untouched } = db.find(AdminRoles, { name: 'Observer' })!;
  assert.deepEqual(JSON.parse(untouched), completeMap(permissionIds.admin, 0));
  await tap(committee, 'Secretary');
  for (const name of ['Delete an admin or a gatekeeper', 'See permissions, choose payment methods'])
    await tapOn(committee.getByRole('checkbox', { name }));
  await tap(committee, 'Save', 'OK', 'Back', 'Admin', 'Add', 'Add From Society Members');
  await chooseAmong(committee, 'Members', 'checkbox', 'A 101 Ravi');
  await tap(committee, 'Done');
  await chooseAmong(committee, 'Role', 'radio', 'Secretary');
  await committee.getByRole('button', { name: 'Wing: All wings' }).waitFor();
  await chooseAmong(committee, 'Wing', 'radio', 'A');
  await tap(committee, 'Save', 'OK');
  await committee.getByRole('button', { name: /^Ravi.*Secretary.*Wing: A$/ }).waitFor();

  const page = await phoneOf(ravi);
  await tap(page, /^Green Meadows.*Committee/);
  // The back key skips a new member's introduction.
  await page.getByRole('heading', { name: 'Member Directory' }).waitFor();
  await page.goBack();
  await tap(page, 'Members');
  await sees(page, 'Members : 2');
  assert.deepEqual(await namesOf(page.getByRole('tab')), ['A']);
  await tap(page, 'Back', 'My Building');
  await page.getByRole('button', { name: 'Admin' }).waitFor();
  const building = await namesOf(page.getByRole('button'));
  assert.deepEqual([building.includes('Rules'), building.includes('Permission')], [true, false]);
  // She has further rights.
  await tap(page, 'Admin', /^Asha/);
  await sees(page, 'Admin Details');
  assert.ok(!(await namesOf(page.getByRole('button'))).includes('Menu'));
  await tap(page, 'Back', /^Ravi/, 'Menu');
  assert.deepEqual(await namesOf(page.getByRole('menuitem')), ['Edit']);
  await page.goBack();
  await tap(page, 'Back');

  await tap(page, 'Add', 'Add From Society Members');
  assert.deepEqual(await chooseAmong(page, 'Members', 'checkbox', 'A 102 Meera'), ['A 102 Meera']);
  await tap(page, 'Done');
  assert.deepEqual(await chooseAmong(page, 'Role', 'radio', 'Secretary'), ['Secretary', 'Observer']);
  await page.getByRole('button', { name: 'Wing: Select' }).waitFor();
  assert.deepEqual(await chooseAmong(page, 'Wing', 'radio', 'A'), ['A']);
  await tap(page, 'Save', 'OK');
  await page.getByRole('button', { name: /^Meera/ }).waitFor();
  assert.deepEqual([committee.faults, page.faults], [[], []]);

  const token = (await stored(page, 'token'))!;
  const before = await request('admin', ADMIN_USER_LIST_URL, {}, { token });
  const post = { permission_id, permission_wing_id: b.id };
  const refused = [
    await attempt(request('admin', PERMISSION_LIST_URL, {}, { token })),
    await attempt(request('admin', ADMIN_USER_DELETE_URL, { id: before.data.users.at(-1)!.id }, { token })),
    await attempt(request('admin', ADMIN_USER_SAVE_URL, { status: 1, selectedItems: [kabir.id], ...post }, { token })),
    await attempt(request('admin', ADMIN_USER_SAVE_URL, { ...chair, ...post, status: 2 }, { token })),
    await attempt(request('admin', MEMBER_DELETE_URL, { id: kabir.id }, { token })),
  ];
  assert.deepEqual(
    refused.map(({ error }) => error),
    [true, true, true, true, true],
  );
  assert.deepEqual(await request('admin', ADMIN_USER_LIST_URL, {}, { token }), before);
});
