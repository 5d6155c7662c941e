import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { Memberships } from '../server/core/society/records.ts';
import { Visitors } from '../server/gatekeeper/visitor-records.ts';
import { createBook } from '../server/money/books.ts';
import { Vouchers } from '../server/money/tables.ts';
import { Gates } from '../server/security/gate-records.ts';
import { membershipFor, StaffLinks } from '../server/security/staff-records.ts';
import { waitingVisitor } from '../server/security/visitors.fixture.ts';
import { choose, countOf, enterSociety, fill, fromMenu, holdBack, openJourney, sees, settle, tap } from './browser.ts';

const { db, phoneOf, close, ...make } = await openJourney();
after(close);

test('an advance whose response is lost is stored once, however often it is saved, and a changed one is told of it', async () => {
  const society = make.society({ name: 'Lake View' });
  for (const { id: unit_id } of make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 2 })))
    make.member(society, 'user', { first_name: 'Ravi', unit_id, unit_status_id: 1 });
  make.transaction(work =>
    createBook(work, society.id, { name: 'Main', notes: '', created_by: 'Asha', hasDefaultAccounts: true }),
  );
  const page = await phoneOf(make.admin(society));
  await enterSociety(page, /^Lake View/);
  const amounts = () => db.findAll(Vouchers, {}).map(({ amount }) => amount / 100);
  /** The server stores what is sent, and the app reads no response. */
  const loseResponses = (until?: Promise<void>) =>
    page.route('**/wallet/add/money', async route => {
      await route.fetch();
      await until;
      await route.abort();
    });
  async function enter(amount: string) {
    await fromMenu(page, 'Advanced Payment');
    await fill(page, 'Amount', amount);
    await choose(page, 'Ledger Account', 'Bank');
  }
  await tap(page, /^Bills/, /^Bill Collection Status/, /^101 /);
  await enter('5000');
  await loseResponses();
  await tap(page, 'Save');
  await sees(page, 'Error while connecting to server. Please try again.');
  await tap(page, 'OK');
  await page.unroute('**/wallet/add/money');
  await tap(page, 'Save');
  await sees(page, 'The advance of Rs 5000.00 is recorded.');
  assert.deepEqual(amounts(), [5000]);
  await tap(page, 'OK');

  await enter('70');
  await loseResponses();
  await tap(page, 'Save', 'OK');
  await page.unroute('**/wallet/add/money');
  await fill(page, 'Amount', '700');
  await tap(page, 'Save');
  await sees(page, /has arrived after all/);
  assert.deepEqual(amounts(), [5000, 70]);
  await tap(page, 'OK', 'Save');
  await sees(page, 'The advance of Rs 700.00 is recorded.');
  await tap(page, 'OK');

  // Whoever has left the form by then reads what failed, and enters it again. An hour later the same is another advance,
  // and what differs is another one at once.
  for (const [amount, next, hours] of [
    ['30', '30', 0],
    ['40', '40', 1],
    ['50', '60', 0],
  ] as const) {
    await enter(amount);
    const hasLeft = Promise.withResolvers<void>();
    await loseResponses(hasLeft.promise);
    for (const name of ['Save', 'Back'])
      await page.getByRole('button', { name }).filter({ visible: true }).last().click();
    // The screen beneath can't reload either, which adds no second alert.
    await page.context().setOffline(true);
    hasLeft.resolve();
    await page.getByRole('alertdialog', { name: /^Advanced Payment: Error while connecting/ }).waitFor();
    await settle(page);
    await page.context().setOffline(false);
    await page.unroute('**/wallet/add/money');
    await tap(page, 'OK');
    await page.clock.setSystemTime(Date.now() + hours * 3_600_000);
    await enter(next);
    await tap(page, 'Save');
    await sees(page, `The advance of Rs ${next}.00 is recorded.`);
    await tap(page, 'OK');
  }
  assert.deepEqual(amounts(), [5000, 70, 700, 30, 40, 40, 50, 60]);

  // Nor is it stored twice for somebody who does not wait for the response, and enters another unit's advance first.
  const release = await holdBack(page, '**/wallet/add/money');
  await enter('80');
  await tap(page, 'Save', 'Back', 'Back', /^102 /);
  await enter('90');
  await tap(page, 'Save', 'OK', 'Back', /^101 /);
  await enter('80');
  await tap(page, 'Save', 'OK');
  await release();
  await tap(page, 'OK');
  assert.deepEqual([amounts().slice(8), page.faults], [[80, 90], []]);
});

test('an answer for a visitor whose response is lost does not hold up the next visitor', async () => {
  const society = make.society({ name: 'Palm Row' });
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const person = make.person();
  make.member(society, 'user', { person, unit_id: flat.id, unit_status_id: 1 });
  const page = await phoneOf(person);
  await page.getByRole('button', { name: /^Palm Row/ }).waitFor();
  const ravi = waitingVisitor(make, flat, { name: 'Ravi Kumar' });
  await page.route('**/status/update', route => route.fetch().then(() => route.abort()));
  await tap(page, 'Accept', 'YES', 'OK');
  await page.unroute('**/status/update');
  const imran = waitingVisitor(make, flat, { name: 'Imran Khan' });
  await sees(page, 'Imran Khan is at the gate');
  await tap(page, 'Reject', 'YES');
  await sees(page, 'Imran Khan will be turned away. The gate has been told.');
  assert.deepEqual(
    [ravi, imran].map(({ id }) => db.get(Visitors, id).status),
    [2, 3],
  );
});

test('a member whom somebody else has deleted leaves the list once a save was refused', async () => {
  const society = make.society({ name: 'Hill Top' });
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const ravi = make.member(society, 'user', { first_name: 'Ravi', unit_id: flat.id, unit_status_id: 1 });
  const page = await phoneOf(make.admin(society));
  await enterSociety(page, /^Hill Top/);
  await tap(page, 'Members', /^Ravi/);
  await fromMenu(page, 'Edit');
  db.delete(Memberships, ravi.id);
  await tap(page, 'Save');
  await sees(page, 'This member no longer exists.');
  await tap(page, 'OK', 'Back', 'OK', 'Back');
  assert.equal(await countOf(page.getByRole('button', { name: /^Ravi/ })), 0);
});

test('whoever goes back from a refused form finds what somebody else has saved', async () => {
  const society = make.society({ name: 'Rose Garden' });
  make.wing(society, { name: 'A', floors: 1, units: 1 });
  db.insert(Gates, { society_id: society.id, name: 'East' });
  const page = await phoneOf(make.admin(society));
  await enterSociety(page, /^Rose Garden/);
  await tap(page, 'Gate Keeper', /^Gates/, 'East');
  await fromMenu(page, 'Edit');
  await fill(page, 'Gate Number', 'North');
  db.run`update gates set name = 'West' where name = 'East'`;
  await tap(page, 'Save');
  await sees(page, /^This has been changed since/);
  await tap(page, 'OK', 'Back');
  await page.getByRole('heading', { name: 'West' }).waitFor();
  await fromMenu(page, 'Edit');
  assert.equal(await page.getByRole('textbox', { name: 'Gate Number' }).inputValue(), 'West');
  assert.deepEqual(page.faults, []);
});

test('a new SIM card, entered by the committee: the new login finds the household, and the old one nothing', async () => {
  const society = make.society({ name: 'Green Meadows' });
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const [before, since] = ['9811111111', '9822222222'].map(contact => make.person({ first_name: 'Asha', contact }));
  const home = { unit_id: flat.id, unit_status_id: 1 };
  const asha = make.member(society, 'user', { person: before, ...home });
  make.transaction(work =>
    db.insert(StaffLinks, {
      society_id: society.id,
      kind: 'helper',
      first_name: 'Lata',
      membership_id: membershipFor(work, society.id, 'worker', { first_name: 'Lata', contact: '9700000001' }),
      unit_id: flat.id,
      resident_id: asha.id,
    }),
  );
  const old = await phoneOf(before);
  await enterSociety(old, /^Green Meadows/);

  const committee = await phoneOf(make.admin(society));
  await tap(committee, /^Green Meadows/, 'Members', /^Asha/);
  await fromMenu(committee, 'Edit');
  await fill(committee, 'Mobile Number', since.contact);
  await tap(committee, 'Save');
  await sees(committee, /Asha now logs in with 9822222222, and both numbers have been told/);

  await tap(old, 'Members');
  await sees(old, 'Your membership in Green Meadows has ended.');
  await tap(old, 'OK');
  await old.getByRole('button', { name: /^Green Meadows/ }).waitFor({ state: 'detached' });

  const page = await phoneOf(since);
  await enterSociety(page, /^Green Meadows/);
  await tap(page, 'Visitors', 'Daily Helper');
  await sees(page, 'Lata');
  assert.deepEqual([...page.faults, ...old.faults, ...committee.faults], []);
});
