import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { Notifications } from '../server/core/messages/notify.ts';
import { countOf, openJourney, sees, tap } from './browser.ts';

const { db, phone, phoneOf, close, ...make } = await openJourney();
after(close);

const failed = 'This could not be shown.';

/** A committee member whose notifications each open the route that they are named after. */
async function setUp(routes: Record<string, object>) {
  const person = make.person();
  const society = make.society({ name: 'Lake View' });
  make.wing(society, { name: 'A', floors: 1, units: 1 });
  const { id } = make.admin(society, { person });
  for (const [navigate, params] of Object.entries(routes))
    db.insert(Notifications, { membership_id: id, message: `To ${navigate}.`, navigate, data: JSON.stringify(params) });
  const page = await phoneOf(person);
  await tap(page, /^Lake View/);
  await page.getByRole('button', { name: 'Lake View, my properties' }).waitFor();
  await tap(page, /^Notifications/);
  await sees(page, /^To /);
  return page;
}

test('a screen or a dialog fails, says so, and the person goes on', async () => {
  const roles = [{ id: 2, name: { not: 'a text' } }];
  const page = await setUp({ GateKeeperGateDetail: {}, AdminUserManage: { data: {}, roles, wings: [] } });
  await tap(page, 'To GateKeeperGateDetail.');
  await sees(page, failed, /Cannot read properties of undefined/);
  await tap(page, 'Back');

  await tap(page, 'To AdminUserManage.', 'Add New', /^Role:/);
  await page.getByRole('alert').getByText(failed).waitFor();
  await tap(page, 'Close', 'Back', 'Back', 'Members');
  await sees(page, 'Members : 0');
  assert.deepEqual(page.faults, []);
});

test('a response without its list or record shows as empty', async () => {
  const routes = {
    GateKeeperGateList: {},
    MemberList: {},
    MemberDetails: { data: { id: 1, flat_number: 'A 101' } },
    ApartmentView: {},
    OverView: {},
    Wings: {},
    GateKeeper: {},
  };
  const page = await setUp(routes);
  for (const json of [{}, { data: null }, { data: {}, total: 0 }, { data: [], notification: null }]) {
    await page.route('**/api/admin/**', route => route.fulfill({ json }));
    for (const name of Object.keys(routes)) {
      await Promise.all([page.waitForResponse('**/api/admin/**'), tap(page, `To ${name}.`)]);
      await page.getByRole('progressbar').filter({ visible: true }).waitFor({ state: 'detached' });
      assert.equal(await countOf(page.getByText(failed)), 0, `${name} with ${JSON.stringify(json)}`);
      await tap(page, 'Back');
    }
  }
  assert.deepEqual(page.faults, []);
});

test('a page whose script is lost, or too new for the browser, tells so', async () => {
  const page = await phone();
  const script = '**/_expo/**/index-*.js';
  await page.route(script, route => route.abort());
  await page.reload();
  await sees(page, /Please load the page again/);
  await page.route(script, route => route.fulfill({ contentType: 'text/javascript', body: 'A newer language' }));
  await page.reload();
  await sees(page, /Please update the browser/);
  await page.unroute(script);
  await page.addInitScript('delete Array.prototype.findLastIndex; delete window.reportError;');
  await page.reload();
  await sees(page, /Please update the browser/);
});
