import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { noticeKinds } from '../protocol/community/notifications.ts';
import { adminMay } from '../protocol/permissions.ts';
import { uncheckedRoute } from '../protocol/routes.ts';
import { notify } from '../server/core/messages/notify.ts';
import { AdminRoles, type Person } from '../server/core/society/records.ts';
import { Gates } from '../server/security/gate-records.ts';
import { attach, enterSociety, fill, fromMenu, namesOf, openJourney, picture, sees, tap, tapOn } from './browser.ts';

const { db, now, origin, phoneOf, close, ...make } = await openJourney();
after(close);

function newSociety() {
  const society = make.society();
  const wing = make.wing(society, { name: 'A', floors: 1, units: 1 });
  return { society, unit: make.unitsOf(wing)[0] };
}

/** A phone on which the person has entered their society. */
async function enter(person: Person) {
  const page = await phoneOf(person, { permissions: ['clipboard-read', 'clipboard-write'] });
  await enterSociety(page, /^Green Meadows/);
  return page;
}

/** The same for somebody in the committee who may do only this. */
async function enterAs(...permissions: (keyof typeof adminMay)[]) {
  const { society } = newSociety();
  const person = make.person();
  const data = JSON.stringify(Object.fromEntries(permissions.map(name => [`md${adminMay[name]}`, 1])));
  const permission_id = db.insert(AdminRoles, { society_id: society.id, name: 'Security', data });
  make.admin(society, { person, permission_id });
  const gates = () => db.findAll(Gates, { society_id: society.id }).map(({ name, image }) => ({ name, image }));
  return { page: await enter(person), society, gates };
}

const buttons = (page: Page) => namesOf(page.getByRole('button'));

test('a committee member with a limited role sees what it allows, and looks after the gates', async () => {
  const { page, society, gates } = await enterAs('seeMembers', 'seeGates');
  const code = page.getByRole('button', { name: society.code });
  await code.waitFor();
  assert.deepEqual((await buttons(page)).slice(-3), ['Members', 'My Building', 'Gate Keeper']);

  await Promise.all([sees(page, /^Copied/), tapOn(code)]);
  const invitation = await page.evaluate(() => navigator.clipboard.readText());
  assert.match(invitation, new RegExp(`^Step 1 : .+\r\n${origin}/\r\n.+joining code ${society.code}\r\n`, 's'));

  await tap(page, 'Gate Keeper');
  await page.getByRole('heading', { name: 'Gate Keeper' }).waitFor();
  await tap(page, 'Gates', 'Add');
  await fill(page, 'Gate Number', 'Main gate');
  await attach(page, { name: 'torn.png', mimeType: 'image/png', buffer: Buffer.from('no picture') }, 'Choose Image');
  await sees(page, "This picture can't be read.");
  await tap(page, 'OK');
  await attach(page, picture, 'Choose Image');
  await page.getByRole('img', { name: 'The chosen picture' }).waitFor();
  await tap(page, 'Save', 'OK', 'Main gate');
  const [{ image }] = gates();
  assert.match(image, /\.jpg$/);

  await fromMenu(page, 'Edit');
  await fill(page, 'Gate Number', 'North gate');
  await tap(page, 'Save', 'OK', 'North gate');
  assert.deepEqual(gates(), [{ name: 'North gate', image }]);

  await fromMenu(page, 'Delete');
  await tap(page, 'YES', 'OK');
  await sees(page, 'No gates yet.');
  assert.deepEqual(gates(), []);
  assert.deepEqual(page.faults, []);
});

test('what is saved while answers get lost is stored once', async () => {
  const { page, gates } = await enterAs('seeGates');
  let lost = 0;
  await page.route('**/gates/save', async route => {
    if (lost === 2) return route.continue();
    lost++;
    await route.fetch();
    await route.abort();
  });
  await tap(page, 'Gate Keeper', 'Gates', 'Add');
  await fill(page, 'Gate Number', 'Main gate');
  await tap(page, 'Save');
  await sees(page, 'Gate added.');
  assert.equal(lost, 2);
  assert.deepEqual(gates(), [{ name: 'Main gate', image: '' }]);
});

test('a resident sees where something is new, reads it behind the bell, and is led to it', async () => {
  const { society, unit } = newSociety();
  const person = make.person();
  const { id } = make.member(society, 'user', { person, unit_id: unit.id, unit_status_id: 1 });
  const say = (kind: number, subject: string) =>
    notify({ db, now: now(), push() {} }, [id], {
      kind,
      subject,
      message: 'Please read.',
      route: uncheckedRoute('GateKeeper'),
    });
  say(noticeKinds.meeting, 'Annual meeting');
  say(noticeKinds.visitorEntry, 'Your guest has arrived');

  const page = await enter(person);
  await page.getByRole('button', { name: 'My Visitors, 1 unread' }).waitFor();
  await tap(page, 'Interaction, 1 unread');
  await page.getByRole('button', { name: 'Society Meetings, 1 unread' }).waitFor();
  await tap(page, 'Back');

  // A list that failed to load has shown nothing, so the marks stay.
  await page.route('**/notification/all', route => route.abort());
  await tap(page, 'Notifications, 2 unread', 'OK', 'Back');
  await page.getByRole('button', { name: 'My Visitors, 1 unread' }).waitFor();
  await page.unroute('**/notification/all');

  await tap(page, 'Notifications, 2 unread', /Your guest has arrived/);
  await page.getByRole('heading', { name: 'Visitors' }).waitFor();
  await tap(page, 'Back', 'Back');
  await page.getByRole('button', { name: 'Notifications', exact: true }).waitFor();
  assert.deepEqual(
    (await buttons(page)).filter(name => name?.includes('unread')),
    [],
  );
  assert.deepEqual(page.faults, []);
});
