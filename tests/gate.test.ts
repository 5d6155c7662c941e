import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { browserToken } from '../protocol/push.ts';
import type { Person } from '../server/core/records.ts';
import { GateSettings } from '../server/gatekeeper/hosts.ts';
import { Visitors } from '../server/gatekeeper/visitor-records.ts';
import { waitingVisitor } from '../server/gatekeeper/visitors.fixture.ts';
import { Gates } from '../server/security/gate-records.ts';
import { fill, openJourney, tap } from './browser.ts';

const { db, phone, close, ...make } = await openJourney();
after(close);

async function entered(person: Person) {
  const app_token = browserToken + person.id;
  const page = await phone({ app_token, primary_token: make.signIn(person, app_token) });
  await tap(page, /^Green Meadows/);
  return page;
}

const see = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).last().waitFor();

async function choose(page: Page, picker: string, option: string) {
  await tap(page, picker);
  await page.getByRole('radio', { name: option }).click();
}

/** Asha lives in A 101 and Nisha in A 102. The guard has chosen a gate. */
async function setUp() {
  const society = make.society();
  const units = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 }));
  const [asha, nisha, ganesh] = ['Asha', 'Nisha', 'Ganesh'].map(first_name => make.person({ first_name }));
  const hosts = [asha, nisha].map((person, at) =>
    make.member(society, 'user', { person, unit_id: units[at].id, unit_status_id: 1 }),
  );
  make.member(society, 'visitor', { person: ganesh });
  db.insert(Gates, { society_id: society.id, name: 'Main gate' });
  const guard = await entered(ganesh);
  await choose(guard, 'I am at: Select Gate', 'Main gate');
  return { society, units, asha, hosts, guard };
}

async function newVisitor(guard: Page) {
  await tap(guard, 'Visitor Entry');
  await tap(guard, /^New Visitor/);
}

test('the guard enters a visitor, the host accepts, the visitor leaves, and the committee finds the visit', async () => {
  const { society, asha, guard } = await setUp();
  const chair = make.person();
  make.admin(society, { person: chair });
  const [host, committee] = await Promise.all([entered(asha), entered(chair)]);

  await newVisitor(guard);
  await tap(guard, /^101 /);
  await see(guard, 'Asha Rao');
  const [camera] = await Promise.all([guard.waitForEvent('filechooser'), tap(guard, 'Choose Image')]);
  await camera.setFiles(join(import.meta.dirname, '../app/assets/gatepass.png'));
  await fill(guard, 'Name', 'Ravi Kumar');
  await fill(guard, 'Number', 'mh 12 ab 1');
  await choose(guard, 'Type: Select type', 'Scooter');
  await tap(guard, 'Save');
  await guard.getByRole('timer').waitFor();
  // The host is late, and the guard is about to decide.
  await guard.clock.setSystemTime(Date.now() + 60_000);
  await tap(guard, 'Reject');
  const reasonDialog = guard.getByRole('dialog', { name: 'Reject Reason', includeHidden: true });
  await reasonDialog.waitFor();

  await see(host, 'Ravi Kumar is at the gate');
  for (const button of ['Accept', 'YES', 'OK']) await tap(host, button);
  await reasonDialog.waitFor({ state: 'detached' });
  await tap(guard, 'Close');
  await guard.getByRole('status').getByText('A 101: Let Ravi Kumar in.').waitFor();
  for (const button of ['Dashboard', 'Visitor Exit', /^Out$/, 'YES']) await tap(guard, button);
  await see(guard, 'Nobody is inside.');

  for (const button of ['Gate Keeper', 'Visitor Statistics and History', /^1 Visitors/]) await tap(committee, button);
  await see(committee, /^OUT: /);
  await tap(committee, /^A 101 Ravi Kumar/);
  for (const text of ['Approved By:', 'Asha Rao', 'MH 12 AB 1', 'Visitor, Main gate']) await see(committee, text);
  assert.match(db.find(Visitors, { society_id: society.id })!.image, /^\/visitor\//);
  assert.deepEqual([...guard.faults, ...host.faults, ...committee.faults], []);
});

test('without an answer the guard decides with a reason; an answer for somebody else changes nothing', async () => {
  const { society, asha, hosts, guard } = await setUp();
  db.insert(GateSettings, { membership_id: hosts[1].id, asks: 1, is_closed: 1 });
  const host = await entered(asha);

  await newVisitor(guard);
  await fill(guard, 'Search', 'asha');
  await tap(guard, 'A 101 Asha Rao');
  await fill(guard, 'Name', 'Imran Khan');
  for (const button of ['Save', 'Dashboard']) await tap(guard, button);

  await newVisitor(guard);
  await tap(guard, /^102 /);
  await see(guard, 'Would you like to allow?');
  await tap(guard, 'Yes');
  await fill(guard, 'Name', 'Ravi Kumar');
  await tap(guard, 'Save');
  await guard.getByRole('timer').waitFor();
  assert.equal(await guard.getByRole('button', { name: 'Reject' }).count(), 0);

  for (const button of ['Accept', 'YES']) await tap(host, button);
  await tap(guard, 'Close');
  await guard.getByRole('timer').waitFor();
  await guard.clock.setSystemTime(Date.now() + 60_000);
  await tap(guard, 'Reject');
  await choose(guard, 'Reason: Select Reason', 'Host not reachable');
  await fill(guard, 'Note (optional)', 'Called twice');
  for (const button of ['Submit', 'OK', 'Visitor Queue']) await tap(guard, button);
  await see(guard, 'Nobody is waiting.');

  const stored = db.findAll(Visitors, { society_id: society.id });
  assert.deepEqual(
    stored.map(visit => [visit.name, visit.host_id, visit.status, visit.reason_id, visit.verification_note]),
    [
      ['Imran Khan', hosts[0].id, 2, 0, ''],
      ['Ravi Kumar', hosts[1].id, 3, 4, 'Called twice'],
    ],
  );
  assert.deepEqual(guard.faults, []);
});

/** Holds back the next response from this address until the returned function is called. */
async function holdBack(page: Page, address: string) {
  const { promise, resolve } = Promise.withResolvers<void>();
  await page.route(
    address,
    async route => {
      const response = await route.fetch();
      await promise;
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  return resolve;
}

test("a late response neither hides the host's decision nor passes for the next visitor's", async () => {
  const { units, asha, guard } = await setUp();
  const host = await entered(asha);
  const releaseSave = await holdBack(guard, '**/visitor/save');
  await newVisitor(guard);
  await tap(guard, /^101 /);
  await fill(guard, 'Name', 'Ravi Kumar');
  await tap(guard, 'Save');
  for (const button of ['Reject', 'YES']) await tap(host, button);
  await tap(guard, 'Close');
  releaseSave();
  await guard.getByRole('status').getByText('A 101: Do not let Ravi Kumar in.').waitFor();

  const [, lata] = ['Imran', 'Lata'].map(name => waitingVisitor(make, units[1], { name }));
  const releaseDecision = await holdBack(guard, '**/status/update');
  for (const button of ['Dashboard', 'Visitor Queue', 'Accept', 'Submit', 'Close']) await tap(guard, button);
  await guard.getByRole('button', { name: 'Reject' }).first().click();
  releaseDecision();
  await guard.getByText('Imran', { exact: true }).waitFor({ state: 'detached' });
  await guard.getByRole('dialog', { name: 'Reject Reason' }).getByText('A 102: Lata').waitFor();

  // Her host was quicker, and the push did not arrive.
  db.update(Visitors, lata.id, { status: 2, decided_by_name: 'Nisha' });
  await tap(guard, 'Submit');
  await see(guard, 'Lata has already been let in by Nisha.');
  await tap(guard, 'OK');
  await guard.getByRole('dialog').waitFor({ state: 'detached' });
  await see(guard, 'Nobody is waiting.');
  assert.deepEqual(guard.faults, []);
});
