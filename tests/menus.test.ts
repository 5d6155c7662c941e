import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Role } from '../protocol/endpoint.ts';
import { PUSH_STREAM } from '../protocol/push.ts';
import type { ScreenName } from '../protocol/routes.ts';
import { Memberships, People } from '../server/core/society/records.ts';
import { seedDemo } from '../server/scenarios/demo.ts';
import { fill, namesOf, openJourney, settle, tapOn } from './browser.ts';
import { navigate, sessionOf, untilStarted } from './open-screen.ts';
import { demo, keyOf, routes, stateOf, type Step, type Trail } from './trails.ts';

/** Taps each entry of the menus. */

const journey = await openJourney();
after(journey.close);
seedDemo(journey);

const folder = join(import.meta.dirname, 'trails');
const modules: { trails: Trail[] }[] = await Promise.all(readdirSync(folder).map(file => import(join(folder, file))));
const trails = modules.flatMap(module => module.trails);

/** Each with the taps that lead to it. A trail that ends behind a record's menu leads to the same record each time. */
type Menu = [role: Role, from: ScreenName, ...steps: Step[]];
const menus: Menu[] = [
  ...trails
    .filter(({ steps }) => steps?.at(-2) === 'Menu')
    .map(({ role, from, steps }): Menu => [role, from, ...steps!.slice(0, -1)]),
  ['admin', 'AdminMemberList', 'Menu'],
  ['admin', 'AdminMemberList', /^Imran/, 'Menu'],
  ['admin', 'AdminDashboard'],
  ['admin', 'AdminInteraction'],
  ['admin', 'AdminApartmentMenu'],
  ['admin', 'AdminGateKeeper'],
  ['admin', 'AdminBillsIndex'],
  ['admin', 'AdminBalanceSheet', 'Main Accounts'],
  ['admin', 'AdminBalanceSheet', 'Main Accounts', /^View Financial/],
  ['user', 'UserDashboard'],
  ['user', 'UserInteraction'],
  ['user', 'UserApartmentMenu'],
  ['user', 'UserGateKeeper'],
  ['user', 'UserBalanceSheet', 'Main Accounts'],
  ['visitor', 'GatekeeperDashboard'],
];

/** Buttons that are no entries of a menu. */
const others = /^(Back|Menu|Open|Reload|Notifications)|, my properties$/;

async function openPhone(role: Role) {
  const { id: person_id } = journey.db.find(People, { contact: demo[role] })!;
  const page = await journey.phone(await sessionOf(journey, journey.db.find(Memberships, { person_id, role })!));
  await untilStarted(page);
  const requests: string[] = [];
  page.on('request', request => {
    const { pathname, search } = new URL(request.url());
    if (!pathname.startsWith('/api/') || pathname === PUSH_STREAM) return;
    const all = `${request.method()} ${pathname}${search} ${request.postData() ?? ''}`;
    requests.push(all.replace(/"?token"?[=:][^&,} ]*/, ''));
  });
  return { page, requests };
}

test('no two entries of a menu open the same, and none deletes without a question', async () => {
  const faults: string[] = [];
  for (const [role, own] of Map.groupBy(menus, ([role]) => role)) {
    const { page, requests } = await openPhone(role);
    const path = () => page.evaluate(navigate, undefined).then(names => names.join());
    for (const [, screen, ...steps] of own) {
      const open = async () => {
        await page.keyboard.press('Escape');
        await page.evaluate(navigate, stateOf(routes.get(keyOf(role, screen))!.path));
        await settle(page);
        for (const step of steps)
          await (Array.isArray(step)
            ? fill(page, ...step)
            : tapOn(page.getByLabel(step, { exact: true }).or(page.getByText(step, { exact: true }))));
        return path();
      };
      const from = await open();
      const entries = page.getByRole(steps.at(-1) === 'Menu' ? 'menuitem' : 'button').filter({ visible: true });
      const seen = new Map<string, string>();
      for (const [at, name] of (await namesOf(entries)).entries()) {
        if (others.test(name)) continue;
        await open();
        requests.length = 0;
        await tapOn(entries.nth(at));
        if (/^(Delete|Remove)/.test(name) && requests.length) faults.push(`${screen}: "${name}" asks no question`);
        const to = await path();
        // What opens no other screen has opened a dialog, unless it downloads a file.
        if (to === from && !requests.some(request => request.startsWith('GET'))) continue;
        const opened = [to, ...requests.toSorted()].join(' ');
        if (seen.has(opened)) faults.push(`${screen}: "${seen.get(opened)}" and "${name}" open ${opened}`);
        seen.set(opened, name);
      }
    }
  }
  assert.deepEqual(faults, []);
});
