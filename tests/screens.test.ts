import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Request } from 'playwright-core';
import type { State } from '../app/common/navigation/routing.ts';
import { SOCIETY_MAKE_ACTIVE_URL } from '../protocol/account/memberships.ts';
import { roles, type Role } from '../protocol/endpoint.ts';
import { browserToken } from '../protocol/push.ts';
import { Memberships, People } from '../server/core/society/records.ts';
import { seedDemo } from '../server/scenarios/demo.ts';
import { openPracticeGateway } from '../server/scenarios/practice-gateway.ts';
import { fill, openJourney, settle } from './browser.ts';
import { allRoutes, demo, keyOf, postWith, routes, stateOf, type Name, type Route, type Trail } from './trails.ts';

/** Opens every screen of every role with the demo's records. With SCREENSHOTS, it saves a picture of each in that folder. */

const journey = await openJourney();
after(journey.close);
seedDemo(journey);
journey.settings.practiceGateway = openPracticeGateway();

const folder = join(import.meta.dirname, 'phone/trails');
const modules: { trails: Trail[] }[] = await Promise.all(readdirSync(folder).map(file => import(join(folder, file))));
const trails = modules.flatMap(module => module.trails);

/** What the app has stored once the demo's person of this role has signed in and entered Green Meadows. */
async function sessionOf(role: Role) {
  const { password: _, ...person } = journey.db.find(People, { contact: demo[role] })!;
  const primary_token = journey.signIn(person, browserToken + role);
  const { id } = journey.db.find(Memberships, { person_id: person.id, role })!;
  const entered = await journey.request('user', SOCIETY_MAKE_ACTIVE_URL, { id }, { token: primary_token });
  const { token, ...member } = entered.data;
  const rights = { roles: entered.roles, pwid: String(entered.pwid) };
  return {
    primary_token,
    primary_user: JSON.stringify(person),
    token,
    id: String(id),
    user: JSON.stringify(member),
    ...rights,
  };
}
const sessions = Object.fromEntries(await Promise.all(roles.map(async role => [role, await sessionOf(role)] as const)));
postWith((role, endpoint, body) =>
  journey.request(role, endpoint, body as object, {
    token: sessions[role][endpoint.by === 'person' ? 'primary_token' : 'token'],
  }),
);

type Container = { resetRoot: (state: State) => void; getRootState: () => State | undefined };
type Fiber = { ref?: { current?: Partial<Container> }; child?: Fiber; sibling?: Fiber; stateNode: { current: Fiber } };

/** Runs in the page: finds the navigator in React's tree, gives it `state` if there is one, and returns the open routes. */
function navigate(state?: State) {
  const find = (fiber?: Fiber): Container | undefined =>
    fiber &&
    (fiber.ref?.current?.resetRoot ? (fiber.ref.current as Container) : (find(fiber.child) ?? find(fiber.sibling)));
  const root = Object.entries(document.getElementById('root')!).find(([key]) => key.startsWith('__reactContainer'));
  const container = find((root?.[1] as Fiber | undefined)?.stateNode.current);
  if (state) container!.resetRoot(state);
  const path: string[] = [];
  for (let inner = container?.getRootState(); inner;) {
    const route = inner.routes[inner.index ?? inner.routes.length - 1];
    path.push(route.name);
    inner = route.state;
  }
  return path;
}

const brokenText = /\bundefined\b|\bNaN\b|\bnull\b|\[object |Invalid Date|0000-00-00|This could not be shown/;

async function openPhone(role: Role) {
  const page = await journey.phone(sessions[role]);
  const responses: Promise<void>[] = [];
  async function noteRefusal(request: Request) {
    const response = await request.response().catch(() => null);
    const body = request.method() === 'POST' ? await response?.json().catch(() => null) : null;
    if (body?.error || response?.ok() === false)
      page.faults.push(`${new URL(request.url()).pathname}: ${body?.message ?? response?.status()}`);
  }
  page.on('requestfinished', request => responses.push(noteRefusal(request)));

  /** Returns the screen in front. */
  async function check() {
    await settle(page);
    const path = (await page.evaluate(navigate, undefined)).join();
    const { screen = path } = allRoutes.find(route => route.path.join() === path) ?? {};
    const shown = await page.evaluate(() => {
      const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea')].map(({ value }) => value);
      return [document.body.innerText, ...fields].join('\n');
    });
    const broken = shown.split('\n').filter(line => brokenText.test(line));
    if (process.env.SCREENSHOTS && !seen.has(keyOf(role, screen)))
      await page.screenshot({ path: join(process.env.SCREENSHOTS, `${role}-${screen}.png`) });
    seen.add(keyOf(role, screen));
    await Promise.all(responses.splice(0));
    const faults = [...page.faults.splice(0), ...broken];
    if (faults.length) throw new Error(`${screen} has ${faults.join(' | ')}`);
    return screen;
  }

  async function find(name: Name) {
    const [labelled, written] = [page.getByLabel(name, { exact: true }), page.getByText(name, { exact: true })].map(
      all => all.filter({ visible: true }).last(),
    );
    await labelled.or(written).first().waitFor({ timeout: 10_000 });
    return (await labelled.count()) ? labelled : written;
  }

  /** Some screens end the session, or leave an alert that would cover the next one. */
  async function restartIfNeeded() {
    await settle(page);
    const isClean = await page.evaluate(
      ({ token }) =>
        localStorage.token === token && !document.querySelector('[role=alertdialog], [role=dialog], [role=menu]'),
      sessions[role],
    );
    if (isClean && (await page.evaluate(navigate, undefined)).length) return;
    await page.evaluate(items => void Object.assign(localStorage, items), sessions[role]);
    await page.reload();
    while (!(await page.evaluate(navigate, undefined)).length) await sleep(50);
    await settle(page);
  }

  return async function follow({ path, screen }: Route, { params, becomes, steps = [] }: Partial<Trail> = {}) {
    await restartIfNeeded();
    await page.evaluate(navigate, stateOf(path, await params?.()));
    const first = await check();
    if (params || steps.length) assert.equal(first, becomes ?? screen);
    if (becomes) seen.add(keyOf(role, screen));
    for (const step of steps) {
      if (Array.isArray(step)) await fill(page, ...step);
      else await (await find(step)).click({ timeout: 10_000 });
      await check();
    }
  };
}

const seen = new Set<string>();

/** Shares the work among a few phones, and returns what went wrong. */
async function onPhones<Item>(
  role: Role,
  items: Item[],
  visit: (follow: Follow, item: Item) => Promise<void>,
  nameOf: (item: Item) => string,
) {
  const failures: string[] = [];
  const phones = Array.from({ length: Math.min(3, Math.ceil(items.length / 20)) }, async () => {
    const follow = await openPhone(role);
    for (let item; (item = items.shift());) {
      const name = nameOf(item);
      await visit(follow, item).catch(failure => failures.push(`${name}: ${failure.message}`));
    }
  });
  await Promise.all(phones);
  return failures;
}
type Follow = Awaited<ReturnType<typeof openPhone>>;

describe('every screen opens without an error, a refusal or a broken value', () => {
  for (const role of roles)
    test(role, async () => {
      const own = trails.filter(trail => trail.role === role);
      const onTrails = await onPhones(
        role,
        own,
        (follow, trail) => follow(routes.get(keyOf(role, trail.from))!, trail),
        ({ from, steps }) => `${from} ${steps ?? ''}`,
      );
      const rest = [...routes.values()].filter(route => route.role === role && !seen.has(keyOf(role, route.screen)));
      const others = await onPhones(
        role,
        rest,
        (follow, route) => follow(route),
        ({ screen }) => screen,
      );
      assert.deepEqual([...onTrails, ...others], []);
    });
});
