import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { browserToken } from '../protocol/push.ts';
import type { Person } from '../server/core/records.ts';
import { openJourney, tap } from './browser.ts';

const { db, phone, close, ...make } = await openJourney();
after(close);

async function signedIn(person: Person) {
  const app_token = browserToken + person.id;
  const page = await phone({ app_token, primary_token: make.signIn(person, app_token) });
  await page.getByRole('button', { name: /^Green Meadows/ }).waitFor();
  return page;
}

async function setUp() {
  const home = make.society({ name: 'Green Meadows' });
  const [unit] = make.unitsOf(make.wing(home, { name: 'A', floors: 1, units: 1 }));
  const [resident, guard] = [make.person({ first_name: 'Asha' }), make.person()];
  make.member(home, 'user', { person: resident, unit_id: unit.id, unit_status_id: 1 });
  make.member(home, 'visitor', { person: guard });
  return { unit, resident: await signedIn(resident), guard: await signedIn(guard) };
}

const statusOf = ({ id }: { id: number }) => db.find('visitors', { id }).status;

/** Turns the phone away from the app, or back to it. */
const look = (page: Page, isThere: boolean) =>
  page.evaluate(hidden => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
    document.dispatchEvent(new Event('visibilitychange'));
  }, !isThere);

test('a resident lets the visitor in whom they were asked about, and the guard is told', async () => {
  const { unit, resident, guard } = await setUp();
  const ravi = make.visitor(unit, { name: 'Ravi Kumar' });
  await resident.getByText('Ravi Kumar is at the gate').waitFor();
  await tap(resident, 'Accept');
  // Somebody else arrives between the tap and the answer.
  const imran = make.visitor(unit, { name: 'Imran Khan' });
  await resident.getByText('1 more waiting at the gate').waitFor();
  await tap(resident, 'YES');
  await resident.getByText('Ravi Kumar will be let in. The gate has been told.').waitFor();
  await tap(resident, 'OK');
  await guard.getByRole('dialog', { name: 'Visitor Request' }).getByText('A 101: Let Ravi Kumar in.').waitFor();
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [2, 1]);

  await resident.getByText('Imran Khan is at the gate').waitFor();
  await tap(resident, 'Reject');
  await tap(resident, 'YES');
  await guard.getByText('A 101: Do not let Imran Khan in.').waitFor();
  await tap(resident, 'OK');
  await resident.getByRole('dialog').waitFor({ state: 'detached' });
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [2, 3]);
  assert.deepEqual([...resident.faults, ...guard.faults], []);
});

test('whoever comes back to the app finds the visitor on the whole screen', async () => {
  const { unit, resident, guard } = await setUp();
  await look(resident, false);
  const ravi = make.visitor(unit, { name: 'Ravi Kumar' });
  const alert = resident.getByRole('alertdialog', { name: 'Ravi Kumar is at the gate' });
  await alert.waitFor();
  await look(resident, true);
  await tap(resident, 'Accept');
  await tap(resident, 'OK');
  await alert.waitFor({ state: 'detached' });
  await guard.getByText('A 101: Let Ravi Kumar in.').waitFor();
  assert.equal(statusOf(ravi), 2);
  assert.deepEqual(resident.faults, []);
});
