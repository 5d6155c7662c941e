import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { Events } from '../server/community/event-records.ts';
import { Notifications } from '../server/core/messages/notify.ts';
import { Societies } from '../server/core/society/records.ts';
import { waitingVisitor } from '../server/security/visitors.fixture.ts';
import { countOf, fill, fromMenu, holdBack, look, openJourney, sees, tap, toTab } from './browser.ts';

const { db, phoneOf, close, ...make } = await openJourney();
after(close);

/** Somebody who chairs one society and lives in another, with a visitor at their door whenever the test wants one. */
async function setUp() {
  const society = make.society({ name: 'Lake View' });
  const palms = make.society({ name: 'Palm Row' });
  const [[unit], [home]] = [society, palms].map(of => make.unitsOf(make.wing(of, { name: 'A', floors: 1, units: 1 })));
  const person = make.person();
  const chair = make.admin(society, { person });
  make.member(palms, 'user', { person, unit_id: home.id, unit_status_id: 1 });
  const page = await phoneOf(person);
  const letVisitorIn = async () => {
    waitingVisitor(make, home, { name: 'Imran Khan' });
    await tap(page, 'Accept', 'YES', 'OK');
  };
  return { society, unit, chair, page, letVisitorIn };
}

/** The last two parts of the path of each request from now on. */
function requestsOf(page: Page) {
  const paths: string[] = [];
  page.on('request', sent => sent.method() === 'POST' && paths.push(sent.url().split('/').slice(-2).join('/')));
  return paths;
}

test('a change reloads each screen when it is in front again, and none that it has closed', async () => {
  const { society, unit, chair, page, letVisitorIn } = await setUp();
  const person = make.person({ first_name: 'Ravi', last_name: 'Rao' });
  const { id } = make.member(society, 'user', { person, unit_id: unit.id, unit_status_id: 1, status: 0 });
  const data = JSON.stringify({ data: { id, flat_number: 'A 101' } });
  db.insert(Notifications, { membership_id: chair.id, message: 'Join request', navigate: 'MemberDetails', data });
  await tap(page, /^Lake View/);
  await page.getByRole('button', { name: 'Lake View, my properties' }).waitFor();
  await tap(page, /^Notifications/, 'Join request');
  await page.getByRole('button', { name: 'Activate' }).waitFor();

  await fromMenu(page, 'Edit');
  await fill(page, 'First Name', 'Ravindra');
  await tap(page, 'Save', 'OK', 'Back');
  await sees(page, 'Ravindra Rao');

  const requests = requestsOf(page);
  await tap(page, 'Decline', 'YES', 'OK');
  await sees(page, 'Members : 0');
  await Promise.all([page.waitForResponse('**/notification/all'), tap(page, 'Back')]);
  await page.getByRole('button', { name: 'Activate', includeHidden: true }).waitFor({ state: 'detached' });
  assert.deepEqual(requests, ['status/update', 'user/lists', 'notification/all']);

  await tap(page, 'Back', 'My Building', 'Building Info', 'Edit');
  await fill(page, 'Name', 'Lake View Towers');
  await Promise.all([page.waitForResponse('**/apartment/details'), letVisitorIn()]);
  await tap(page, 'Save', 'OK');
  await page.getByRole('heading', { name: 'Lake View Towers' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('a paged list that reloads after a change keeps its reader in place', async () => {
  const { chair, page, letVisitorIn } = await setUp();
  for (let count = 1; count <= 35; count++)
    db.insert(Notifications, { membership_id: chair.id, message: `News ${count}`, navigate: 'Interaction' });
  const oldest = page.getByText('News 1', { exact: true });
  const address = '**/society/notification';
  const tellNews = () => make.pushes.add(chair.person_id!, { type: 'notification', id: '1', title: 'Gas leak' })();
  const nearEnd = page.getByText('News 16', { exact: true });
  async function reachEnd(meanwhile: () => Promise<unknown>) {
    await tap(page, /^Notifications/);
    await sees(page, 'News 35');
    const release = await holdBack(page, address);
    await meanwhile();
    await release();
    await page.waitForFunction(
      list => {
        list!.scrollTop = list!.scrollHeight;
        return /News 1(?!\d)/.test(list!.textContent);
      },
      await page.getByRole('list').elementHandle(),
    );
  }
  // It loads anew while its next page is on its way, or its end is reached while it loads anew.
  await reachEnd(async () => {
    await Promise.all([page.waitForRequest(address), nearEnd.scrollIntoViewIfNeeded()]);
    await Promise.all([page.waitForResponse(address), tellNews()]);
  });
  await tap(page, 'Back');
  await reachEnd(async () => {
    tellNews();
    await nearEnd.scrollIntoViewIfNeeded();
  });
  await oldest.scrollIntoViewIfNeeded();

  db.run`update notifications set message = 'Changed' where message = 'News 2'`;
  await letVisitorIn();
  const changed = await page.getByText('Changed').boundingBox();
  assert.ok(changed && changed.y > 0 && changed.y < 800, 'the reloaded row is in view without scrolling');
  assert.deepEqual(page.faults, []);
});

test('a row does not open while its list still shows it as it was before a change', async () => {
  const { page } = await setUp();
  await tap(page, /^Lake View/, 'Gate Keeper', /^Gates/, 'Add');
  await fill(page, 'Gate Number', 'East');
  await tap(page, 'Save', 'OK', 'East');
  await fromMenu(page, 'Edit');
  await fill(page, 'Gate Number', 'West');

  const release = await holdBack(page, '**/gates/all');
  await tap(page, 'Save', 'OK');
  await page.getByRole('button', { name: 'East' }).press('Enter');
  await release();
  await tap(page, 'West');
  await page.getByRole('heading', { name: 'West' }).waitFor();
});

async function leaveForLong(page: Page) {
  await look(page, false);
  await page.evaluate(() => {
    const now = Date.now();
    Date.now = () => now + 120_000;
  });
}

test('what is shown reloads when the app comes back after a while; what is typed stays', async () => {
  const { society, page } = await setUp();
  await tap(page, /^Lake View/, 'My Building', 'Building Info', 'Edit');
  await fill(page, 'Name', 'Lake View Towers');
  db.update(Societies, society.id, { address: '14 Lake Road' });
  await leaveForLong(page);
  await Promise.all([page.waitForResponse('**/apartment/details'), look(page, true)]);
  await tap(page, 'Save', 'OK');
  await sees(page, 'Lake View Towers', '14 Lake Road');
  assert.deepEqual(page.faults, []);
});

test('news whose reload is lost interrupts nobody, unless a list is still to come', async () => {
  const { chair, page } = await setUp();
  async function newsButNoReload(address: string) {
    const lost = Promise.withResolvers<void>();
    let tries = 0;
    await page.route(address, async route => {
      await route.abort();
      if (++tries === 4) lost.resolve();
    });
    make.pushes.add(chair.person_id!, { type: 'notification', id: '1', title: 'Gas leak' })();
    await lost.promise;
  }
  await tap(page, /^Lake View/, 'My Building', 'Building Info');
  await sees(page, '12 Lake Road, Pune');
  await newsButNoReload('**/apartment/details');
  assert.equal(await countOf(page.getByRole('alertdialog')), 0);
  await tap(page, 'Reload');
  await sees(page, 'Error while connecting to server. Please try again.');

  await tap(page, 'OK', 'Back', 'Back', 'Members');
  await holdBack(page, '**/user/lists');
  await toTab(page, 'A');
  await newsButNoReload('**/user/lists');
  await sees(page, 'Error while connecting to server. Please try again.');
});

test('whoever deletes an event is not told that it is gone, though their phone hears of it and of other things', async () => {
  const { society, unit, chair, page } = await setUp();
  make.member(society, 'user', { person_id: chair.person_id, unit_id: unit.id, unit_status_id: 1 });
  db.insert(Events, { society_id: society.id, name: 'Annual day', description: '', date: '2099-04-05 18:30' });
  await tap(page, /^Lake View.*Committee/, 'Interaction', 'Event', /^Annual day/);
  await fromMenu(page, 'Delete');
  await tap(page, 'YES');
  await sees(page, 'Event deleted.');
  make.pushes.add(chair.person_id!, { type: 'notification', id: '1', title: 'Gas leak' })();
  await page.waitForFunction("localStorage.getItem('last_push')");
  await leaveForLong(page);
  await look(page, true);
  await tap(page, 'OK');
  await sees(page, 'No events yet. Add the first one.');
  assert.equal(await countOf(page.getByRole('alertdialog')), 0);
});

test('whoever deletes what a colleague has deleted is told so once', async () => {
  const { society, page } = await setUp();
  const id = db.insert(Events, { society_id: society.id, name: 'Fair', description: '', date: '2099-04-05 18:30' });
  await tap(page, /^Lake View/, 'Interaction', 'Event', /^Fair/);
  db.delete(Events, id);
  await fromMenu(page, 'Delete');
  await tap(page, 'YES', 'OK');
  assert.equal(await countOf(page.getByRole('alertdialog')), 0);
});

test('without a connection, a form that has also loaded something tells so once', async () => {
  const { page } = await setUp();
  await tap(page, /^Lake View/, 'Bills', 'Settings');
  await fill(page, 'Bill Instruction', 'By cheque only');
  await page.context().setOffline(true);
  await tap(page, 'Save', 'OK');
  assert.equal(await countOf(page.getByRole('alertdialog')), 0);
});
