import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Person } from '../server/core/society/records.ts';
import { Visitors } from '../server/gatekeeper/visitor-records.ts';
import { waitingVisitor } from '../server/security/visitors.fixture.ts';
import { look, openJourney, sees, tap } from './browser.ts';

const { db, phoneOf, close, ...make } = await openJourney();
after(close);

async function signedIn(person: Person) {
  const page = await phoneOf(person);
  await page.getByRole('button', { name: /^Green Meadows/ }).waitFor();
  return page;
}

async function setUp() {
  const home = make.society({ name: 'Green Meadows' });
  const [unit] = make.unitsOf(make.wing(home, { name: 'A', floors: 1, units: 1 }));
  const [resident, guard] = [make.person({ first_name: 'Asha' }), make.person()];
  make.member(home, 'user', { person: resident, unit_id: unit.id, unit_status_id: 1 });
  const { id: created_by } = make.member(home, 'visitor', { person: guard });
  const enter = (name: string) => waitingVisitor(make, unit, { name, created_by });
  return { enter, person: resident, resident: await signedIn(resident), guard: await signedIn(guard) };
}

const statusOf = ({ id }: { id: number }) => db.find(Visitors, { id })!.status;

test('a resident lets the visitor in whom they were asked about, and the guard is told', async () => {
  const { enter, resident, guard } = await setUp();
  await tap(guard, /^Green Meadows/);
  const ravi = enter('Ravi Kumar');
  await sees(resident, 'Ravi Kumar is at the gate');
  // Keys that were meant for the screen beneath neither decide nor lose the request.
  for (const key of ['Enter', 'Space', 'Escape']) await resident.keyboard.press(key);
  await tap(resident, 'Accept');
  // Somebody else arrives between the tap and the answer.
  const imran = enter('Imran Khan');
  await sees(resident, '1 more waiting at the gate');
  // The first answer is lost on its way back, so the decision is sent again.
  await resident.route('**/status/update', route => route.fetch().then(() => route.abort()), { times: 1 });
  await tap(resident, 'YES');
  await sees(resident, 'Ravi Kumar will be let in. The gate has been told.');
  await tap(resident, 'OK');
  await guard.getByRole('dialog', { name: 'Visitor Request' }).getByText('A 101: Let Ravi Kumar in.').waitFor();
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [2, 1]);

  await sees(resident, 'Imran Khan is at the gate');
  await tap(resident, 'Reject', 'YES');
  await sees(guard, 'A 101: Do not let Imran Khan in.');
  await tap(resident, 'OK');
  await resident.getByRole('dialog').waitFor({ state: 'detached' });
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [2, 3]);

  // The guard is not held there, and finds what was told again.
  await tap(guard, 'Close', /^Notifications/);
  await guard.getByRole('button', { name: /Do not let Imran Khan in/ }).waitFor();
  assert.deepEqual([...resident.faults, ...guard.faults], []);
});

test('a visitor who comes while an alert is open can be answered after it', async () => {
  const { enter, resident } = await setUp();
  await resident.route('**/make/active', route => route.abort());
  await tap(resident, /^Green Meadows/);
  await resident.getByRole('alertdialog', { name: 'Error: Error while connecting to server.' }).waitFor();
  const ravi = enter('Ravi Kumar');
  await sees(resident, 'Ravi Kumar is at the gate');
  await tap(resident, 'OK', 'Accept', 'NO', 'Reject', 'YES', 'OK');
  assert.equal(statusOf(ravi), 3);
});

test('whoever comes back to the app finds each visitor on the whole screen, and answers for each', async () => {
  const { enter, resident, guard } = await setUp();
  const alertOf = (name: string) => resident.getByRole('alertdialog', { name: `${name} is at the gate` });
  await look(resident, false);
  const ravi = enter('Ravi Kumar');
  await alertOf('Ravi Kumar').waitFor();
  const fetched = resident.waitForResponse('**/visitor/alert');
  const imran = enter('Imran Khan');
  await fetched;
  await look(resident, true);

  // An answer that does not arrive leaves its alert for another try.
  await resident.route('**/alert/answer', route => route.abort(), { times: 4 });
  await tap(resident, 'Accept', 'YES', 'OK');
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [1, 1]);
  await tap(resident, 'Accept', 'YES', 'OK');
  await sees(guard, 'A 101: Let Ravi Kumar in.');
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [2, 1]);

  await alertOf('Imran Khan').waitFor();
  await tap(resident, 'Reject', 'YES', 'OK');
  await alertOf('Imran Khan').waitFor({ state: 'detached' });
  assert.deepEqual([statusOf(ravi), statusOf(imran)], [2, 3]);
  assert.deepEqual(resident.faults, []);
});

test('no message and no item gets the token sent to another server', async () => {
  const { person, resident } = await setUp();
  const elsewhere: string[] = [];
  await resident.route('http://elsewhere.test/**', route => (elsewhere.push(route.request().url()), route.abort()));
  const data = { title: 'Fire drill', action_url: 'http://elsewhere.test/answer' };
  await resident.route('**/api/user/drill', route => route.fulfill({ json: { data } }));
  await look(resident, false);
  for (const url of ['http://elsewhere.test/item', '/api/user/drill'])
    make.pushes.add(person.id, { request_type: 'drill', id: '1', apartment_id: '1', url })();
  await tap(resident, 'OK');
  await sees(resident, 'This can only be answered in the app.');
  assert.deepEqual(elsewhere, []);
});
