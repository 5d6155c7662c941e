import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Page } from 'playwright-core';
import { noticeKinds } from '../protocol/community/notifications.ts';
import { uncheckedRoute } from '../protocol/routes.ts';
import { notify } from '../server/core/messages/notify.ts';
import type { Work } from '../server/core/messages/work.ts';
import { look, namesOf, openJourney, sees, tap } from './browser.ts';

const { db, now, pushes, phoneOf, close, ...make } = await openJourney();
after(close);

/** Somebody in the committee of one society and with a home in another, where they are told things. */
async function setUp() {
  const person = make.person();
  const [meadows, palms] = [make.society(), make.society({ name: 'Palm Row' })];
  const [, [unit]] = [meadows, palms].map(of => make.unitsOf(make.wing(of, { name: 'A', floors: 1, units: 1 })));
  make.admin(meadows, { person });
  const { id } = make.member(palms, 'user', { person, unit_id: unit.id, unit_status_id: 1 });
  const say = (subject: string, push: Work['push'] = (to, message) => pushes.add(to, message)()) =>
    notify({ db, now: now(), push }, [id], {
      kind: noticeKinds.meeting,
      subject,
      message: 'Please read.',
      route: uncheckedRoute('Interaction'),
    });
  const page = await phoneOf(person);
  await page.getByRole('button', { name: /^Palm Row/ }).waitFor();
  return { page, say };
}

/** Taps a push that arrives while the app is in the background. */
async function tapPush(page: Page, send: () => void) {
  await page.evaluate(`window.Notification = class {
    static permission = 'granted';
    constructor() { window.notice = this; }
    close() {}
  }`);
  await look(page, false);
  send();
  await page.waitForFunction('window.notice');
  await look(page, true);
  await page.evaluate('notice.onclick()');
}

test('a tapped push leads into its membership and to its screen, with the dashboard beneath and no question above', async () => {
  const { page, say } = await setUp();
  await tap(page, /^Green Meadows/, 'Bills', /^Bill Collection/, 'Send Payment Reminder');
  await sees(page, /^This will send notification/);
  await tapPush(page, () => say('Annual meeting'));
  await page.getByRole('button', { name: 'Society Meetings', exact: true }).waitFor();
  await tap(page, 'Back');
  await page.getByRole('button', { name: 'Palm Row, my properties' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('a push for a guard leads to the gate, also from the home where they live', async () => {
  const society = make.society({ name: 'Hill Top' });
  const [unit] = make.unitsOf(make.wing(society, { name: 'A', floors: 1, units: 1 }));
  const person = make.person();
  make.member(society, 'user', { person, unit_id: unit.id, unit_status_id: 1 });
  const { id } = make.member(society, 'visitor', { person });
  const page = await phoneOf(person);
  await tap(page, /^Hill Top, Resident/);
  const task = {
    kind: noticeKinds.task,
    subject: 'Task',
    message: 'Clean the tank',
    route: uncheckedRoute('TodoList'),
  };
  const push: Work['push'] = (to, message) => pushes.add(to, message)();
  await tapPush(page, () => notify({ db, now: now(), push }, [id], task));
  await tap(page, 'Back');
  await page.getByRole('button', { name: /^I am at/ }).waitFor();
});

test('a tab that was frozen while another one was in front hears what is pushed once it is back', async () => {
  const { page, say } = await setUp();
  const other = await page.context().newPage();
  await other.goto(page.url());
  await other.getByRole('button', { name: /^Palm Row/ }).waitFor();
  // Until it has this response, the tab stands still.
  await page.route('**/thaw', async route => {
    await look(other, true);
    await route.fulfill();
  });
  await page.evaluate(() => {
    const request = new XMLHttpRequest();
    request.open('GET', '/thaw', false);
    request.send();
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await sees(page, 'My Properties');
  say('Annual meeting');
  await page.getByRole('button', { name: 'Notifications, 1 unread' }).waitFor();
  assert.deepEqual(page.faults, []);
});

test('a page of notifications that did not come is asked for again, and no row is lost or shown twice', async () => {
  const { page, say } = await setUp();
  for (let count = 1; count <= 25; count++) say(`News ${count}`);
  let isDown = true;
  await page.route('**/society/notification', route =>
    isDown && route.request().postDataJSON().page > 0 ? route.abort() : route.continue(),
  );
  const rows = page.getByText(/^News \d+$/);
  const toEnd = () => page.getByRole('list').evaluate(list => void (list.scrollTop = list.scrollHeight));
  await tap(page, /^Notifications/);
  await page.getByText('News 6', { exact: true }).waitFor();
  await toEnd();
  await tap(page, 'OK');

  // Without its push, which would make the list reload.
  say('News 26', () => {});
  const again = page.getByRole('button', { name: 'Try again' });
  await again.waitFor();
  isDown = false;
  // The list may be asking by itself at this moment: then a tap does nothing, or the button goes.
  for (let taps = 0; taps < 10 && (await again.isVisible()); taps++)
    await again.click({ timeout: 1000 }).catch(() => {});
  await page.getByText('News 1', { exact: true }).waitFor();
  assert.deepEqual(
    await namesOf(rows),
    Array.from({ length: 25 }, (_, at) => `News ${25 - at}`),
  );
  assert.deepEqual(page.faults, []);
});
