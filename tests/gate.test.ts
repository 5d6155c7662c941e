import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Person } from '../server/core/society/records.ts';
import { GateSettings } from '../server/gatekeeper/hosts.ts';
import { Visitors } from '../server/gatekeeper/visitor-records.ts';
import { chooseGate, Gates } from '../server/security/gate-records.ts';
import { waitingVisitor } from '../server/security/visitors.fixture.ts';
import { attach, choose, countOf, fill, holdBack, openJourney, picture, sees, tap, tapOn } from './browser.ts';

const { db, phoneOf, close, ...make } = await openJourney();
after(close);

async function entered(person: Person) {
  const page = await phoneOf(person);
  await tap(page, /^Green Meadows/);
  return page;
}

/** Asha lives in A 101, Nisha in A 102 and nobody in A 103. The guard has chosen a gate. */
async function setUp() {
  const society = make.society();
  const units = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 3 }));
  const [asha, nisha, ganesh] = ['Asha', 'Nisha', 'Ganesh'].map(first_name => make.person({ first_name }));
  const hosts = [asha, nisha].map((person, at) =>
    make.member(society, 'user', { person, unit_id: units[at].id, unit_status_id: 1 }),
  );
  make.member(society, 'visitor', { person: ganesh });
  for (const name of ['Main gate', 'Back gate']) db.insert(Gates, { society_id: society.id, name });
  const guard = await entered(ganesh);
  await choose(guard, 'I am at', 'Main gate');
  return { society, units, asha, nisha, hosts, guard };
}

async function newVisitor(guard: Page) {
  await tap(guard, 'Visitor Entry', /^New Visitor/);
}

/** For a list that searches on the keyboard's search key only. */
async function searchFor(guard: Page, text: string) {
  await fill(guard, 'Search', text);
  await guard.keyboard.press('Enter');
}

test('the gate that the guard has chosen last holds, even while the one before it is being saved', async () => {
  const { guard } = await setUp();
  const release = await holdBack(guard, '**/dashboard/save');
  await choose(guard, 'I am at', 'Back gate');
  await choose(guard, 'I am at', 'Main gate');
  await release();
  await tap(guard, 'Reload');
  await guard.getByRole('button', { name: 'I am at: Main gate' }).waitFor();
  assert.deepEqual(guard.faults, []);
});

test('the guard enters a visitor, the host accepts, the visitor leaves, and the committee finds the visit', async () => {
  const { society, asha, guard } = await setUp();
  const chair = make.person();
  make.admin(society, { person: chair });
  const [host, committee] = await Promise.all([entered(asha), entered(chair)]);

  await newVisitor(guard);
  await tap(guard, /^101 /);
  await sees(guard, 'Asha Rao');
  await attach(guard, picture, 'Choose Image');
  await fill(guard, 'Name', 'Ravi Kumar');
  await fill(guard, 'Number', 'mh 12 ab 1');
  await choose(guard, 'Type', 'Scooter');
  await tap(guard, 'Save');
  await guard.getByRole('timer').waitFor();
  // The host is late, and the guard is about to decide.
  await guard.clock.setSystemTime(Date.now() + 60_000);
  await tap(guard, 'Reject');
  const reasonDialog = guard.getByRole('dialog', { name: 'Reject Reason', includeHidden: true });
  await reasonDialog.waitFor();

  await sees(host, 'Ravi Kumar is at the gate');
  await tap(host, 'Accept', 'YES', 'OK');
  await reasonDialog.waitFor({ state: 'detached' });
  await tap(guard, 'Close');
  await guard.getByRole('status').getByText('A 101: Let Ravi Kumar in.').waitFor();
  await tap(guard, 'Dashboard', 'Visitor Exit');
  await searchFor(guard, 'somebody else');
  await sees(guard, 'Nobody matches this search.');
  await searchFor(guard, 'ravi');
  await tap(guard, /^Out$/, 'YES');
  await sees(guard, 'Nobody matches this search.');

  await tap(committee, 'Gate Keeper', 'Visitor Statistics and History', /^1 Visitors/);
  await tapOn(committee.getByText(/^OUT: /));
  await sees(committee, 'Approved By:', 'Asha Rao', 'MH 12 AB 1', 'Visitor, Main gate');
  assert.match(db.find(Visitors, { society_id: society.id })!.image, /^\/visitor\//);
  assert.deepEqual([...guard.faults, ...host.faults, ...committee.faults], []);
});

test('a tap that is on its way while the list moves up marks nobody else as gone', async () => {
  const { units, guard } = await setUp();
  for (const name of ['Lata', 'Imran', 'Ravi']) waitingVisitor(make, units[2], { name, status: 2 });
  await tap(guard, 'Visitor Exit');
  const buttons = guard.getByRole('button', { name: 'Out' });
  const second = (await buttons.nth(1).boundingBox())!;
  const release = await holdBack(guard, '**/visitor/lists');
  await tapOn(buttons.first());
  await tap(guard, 'YES');
  // Until the list has loaded anew, it asks nothing.
  await buttons.last().click({ force: true });
  await guard.evaluate(({ x, y }) => {
    const press = () => (document.elementFromPoint(x + 9, y + 9) as HTMLElement).click();
    new MutationObserver(() => setTimeout(press, 50)).observe(document.body, { childList: true, subtree: true });
  }, second);
  await release();
  // A question would cover them.
  assert.equal(await countOf(buttons), 2);
  assert.deepEqual(guard.faults, []);
});

test('without an answer the guard decides with a reason; an answer for somebody else changes nothing', async () => {
  const { society, asha, nisha, hosts, guard } = await setUp();
  db.insert(GateSettings, { membership_id: hosts[1].id, asks: 1, is_closed: 1 });
  const [host] = await Promise.all([entered(asha), entered(nisha)]);

  await newVisitor(guard);
  await fill(guard, 'Search', 'asha');
  await tap(guard, 'A 101 Asha Rao');
  await fill(guard, 'Name', 'Imran Khan');
  const release = await holdBack(guard, '**/visitor/save');
  await tap(guard, 'Save', 'Back');
  await Promise.all([sees(guard, 'The host has been asked.'), release()]);
  await tap(guard, 'Back');

  await newVisitor(guard);
  await tap(guard, /^102 /);
  await sees(guard, 'Would you like to allow?');
  await tap(guard, 'Yes');
  await fill(guard, 'Name', 'Ravi Kumar');
  await tap(guard, 'Save');
  await guard.getByRole('timer').waitFor();
  assert.equal(await countOf(guard.getByRole('button', { name: 'Reject' })), 0);

  await tap(host, 'Accept', 'YES');
  await tap(guard, 'Close');
  await guard.getByRole('timer').waitFor();
  await guard.clock.setSystemTime(Date.now() + 60_000);
  await tap(guard, 'Reject');
  await choose(guard, 'Reason', 'Host not reachable');
  await fill(guard, 'Note (optional)', 'Called twice');
  await tap(guard, 'Submit', 'OK', 'Visitor Queue');
  await sees(guard, 'Nobody is waiting.');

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

test("a late response neither hides the host's decision nor passes for the next visitor's", async () => {
  const { units, asha, guard } = await setUp();
  const host = await entered(asha);
  const releaseSave = await holdBack(guard, '**/visitor/save');
  await newVisitor(guard);
  await tap(guard, /^101 /);
  await fill(guard, 'Name', 'Ravi Kumar');
  await tap(guard, 'Save');
  await tap(host, 'Reject', 'YES');
  await tap(guard, 'Close');
  await releaseSave();
  await guard.getByRole('status').getByText('A 101: Do not let Ravi Kumar in.').waitFor();

  const [, lata] = ['Imran', 'Lata'].map(name => waitingVisitor(make, units[1], { name }));
  const releaseDecision = await holdBack(guard, '**/status/update');
  await tap(guard, 'Dashboard', 'Visitor Queue', 'Accept', 'Submit');
  await guard.getByText('Imran', { exact: true }).waitFor({ state: 'detached' });
  await fill(guard, 'Search', 'lata');
  await tapOn(guard.getByRole('button', { name: 'Reject' }).first());
  await releaseDecision();
  await guard.getByText('Lata', { exact: true }).waitFor();
  await guard.getByRole('dialog', { name: 'Reject Reason' }).getByText('A 102: Lata').waitFor();

  // Her host was quicker, and the push did not arrive.
  db.update(Visitors, lata.id, { status: 2, decided_by_name: 'Nisha' });
  await tap(guard, 'Submit');
  await sees(guard, 'Lata has already been let in by Nisha.');
  await tap(guard, 'OK');
  await guard.getByRole('dialog').waitFor({ state: 'detached' });
  await sees(guard, 'Nobody matches this search.');
  assert.deepEqual(guard.faults, []);
});

test('one answer of the family ends the question on their other phone; only the guard who asked hears it', async () => {
  const { society, asha, guard } = await setUp();
  const gita = make.person({ first_name: 'Gita' });
  const { id: membership_id } = make.member(society, 'visitor', { person: gita });
  chooseGate(db, membership_id, db.find(Gates, { society_id: society.id })!.id);
  const [other, host, spouse] = [await entered(gita), await entered(asha), await entered(asha)];

  await newVisitor(guard);
  await tap(guard, /^101 /);
  await fill(guard, 'Name', 'Ravi Kumar');
  await tap(guard, 'Save');
  await newVisitor(other);
  await tap(other, /^103 /);
  await fill(other, 'Name', 'Imran Khan');
  await sees(spouse, 'Ravi Kumar is at the gate');
  await tap(host, 'Accept', 'YES', 'OK');
  await spouse.getByRole('dialog').waitFor({ state: 'detached' });
  await tap(guard, 'Close', 'Dashboard');
  await guard.getByRole('button', { name: 'Notifications', exact: true }).waitFor();

  // No window covers this form, and nobody has to be waited for.
  await tap(other, 'Save');
  await sees(other, 'Nobody in A 103 uses the app, so nobody could be asked.');
  await tap(other, 'Accept');
  await choose(other, 'Reason', 'Known visitor');
  await tap(other, 'Submit');
  await sees(other, 'Let Imran Khan in.');
  assert.deepEqual([...guard.faults, ...other.faults, ...host.faults, ...spouse.faults], []);
});

test('a visitor is refused after a change of guards: the next one hears it, and nothing says that he is in', async () => {
  const { society, asha, guard } = await setUp();
  const gita = make.person({ first_name: 'Gita' });
  const { id: membership_id } = make.member(society, 'visitor', { person: gita });
  chooseGate(db, membership_id, db.find(Gates, { society_id: society.id })!.id);
  const host = await entered(asha);
  await newVisitor(guard);
  await tap(guard, /^101 /);
  await fill(guard, 'Name', 'Ravi Kumar');
  await tap(guard, 'Save', 'Dashboard', /, my properties$/, 'Menu', 'Logout');

  const next = await entered(gita);
  await tap(next, 'Visitor History');
  await sees(next, 'Ravi Kumar', 'At the gate: ');
  await tap(host, 'Reject', 'YES');
  await sees(next, 'A 101: Do not let Ravi Kumar in.');
  await tap(next, 'Close');
  await sees(next, 'Ravi Kumar', 'At the gate: ');
  assert.equal(await countOf(next.getByText(/^IN: /)), 0);
  await tapOn(next.getByText('Ravi Kumar'));
  await sees(next, 'Rejected By:');
  assert.deepEqual([...guard.faults, ...host.faults, ...next.faults], []);
});
