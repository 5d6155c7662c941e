import assert from 'node:assert/strict';
import { AsyncLocalStorage } from 'node:async_hooks';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, test } from 'node:test';
import axe from 'axe-core';
import type { APIResponse, Page, Request, Response } from 'playwright-core';
import { roles, type Role } from '../protocol/endpoint.ts';
import type { ScreenName } from '../protocol/routes.ts';
import { Memberships, People } from '../server/core/society/records.ts';
import { seedDemo } from '../server/scenarios/demo.ts';
import { openPracticeGateway } from '../server/scenarios/practice-gateway.ts';
import { fill, openJourney, settle } from './browser.ts';
import { tryForm, type Answer } from './forms.ts';
import { navigate, sessionOf, untilStarted } from './open-screen.ts';
import {
  allRoutes,
  demo,
  keyOf,
  postWith,
  routes,
  stateOf,
  type Name,
  type Route,
  type Step,
  type Trail,
} from './trails.ts';

/**
 * Opens every screen of every role with the demo's records, and tries each form that it meets. With SCREENSHOTS, it
 * saves a picture of each screen in that folder.
 */

const folder = join(import.meta.dirname, 'trails');
const modules: { trails: Trail[] }[] = await Promise.all(readdirSync(folder).map(file => import(join(folder, file))));
const trails = modules.flatMap(module => module.trails);

type Journey = Awaited<ReturnType<typeof openJourney>>;

/** Each phone has a society server of its own, so that none sees what another saves. */
const demos = await Promise.all(
  Array.from({ length: 3 }, async () => {
    const journey = await openJourney();
    after(journey.close);
    seedDemo(journey);
    journey.settings.practiceGateway = openPracticeGateway();
    const sessions = await Promise.all(roles.map(async role => [role, await sessionAs(journey, role)] as const));
    return { ...journey, sessions: Object.fromEntries(sessions) };
  }),
);

/** The demo's person of this role, in Green Meadows. */
function sessionAs(journey: Journey, role: Role) {
  const { id: person_id } = journey.db.find(People, { contact: demo[role] })!;
  return sessionOf(journey, journey.db.find(Memberships, { person_id, role })!);
}

/** The demo of the phone that follows a trail, which may ask its server for parameters. */
const current = new AsyncLocalStorage<Demo>();
postWith((role, endpoint, body) => {
  const { request, sessions } = current.getStore()!;
  const token = sessions[role][endpoint.by === 'person' ? 'primary_token' : 'token'];
  return request(role, endpoint, body as object, { token });
});

type Demo = (typeof demos)[number];

const brokenText = /\bundefined\b|\bNaN\b|\bnull\b|\[object |Invalid Date|0000-00-00|This could not be shown/;

/** What would keep people from using this screen who don't see it, or who have no mouse. */
async function barriersOn(page: Page) {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  return page.evaluate(async () => {
    const { violations } = await (window as unknown as { axe: typeof axe }).axe.run({
      // The colours are given, and the second one joins neighbouring texts without a blank.
      rules: { 'color-contrast': { enabled: false }, 'label-content-name-mismatch': { enabled: false } },
    });
    return violations.map(({ help, nodes }) => `${help}: ${nodes.map(({ html }) => html.slice(0, 200)).join(', ')}`);
  });
}

async function openPhone({ db, phone, sessions }: Demo, role: Role) {
  const page = await phone(sessions[role]);
  const responses: Promise<Answer>[] = [];
  async function answerTo(
    request: Request,
    answer: Promise<Response | APIResponse | null> = request.response(),
  ): Promise<Answer> {
    const response = await answer.catch(() => null);
    const body = request.method() === 'POST' ? await response?.json().catch(() => null) : null;
    const isChange = 'idempotency-key' in request.headers();
    const resend = isChange ? () => answerTo(request, page.request.fetch(request)) : undefined;
    const sent = request.postData() ?? '';
    if (!body?.error && response?.ok() !== false) return { resend, sent };
    // The version comes back with a new digest for each column that somebody else has changed.
    const columns = body?.version?.split(' ').filter((pair: string) => !request.postData()?.includes(pair.slice(-6)));
    const why = [body?.message ?? response?.status(), ...(columns ?? [])].join(' ');
    return { resend, sent, refusal: `${new URL(request.url()).pathname}: ${why}` };
  }
  page.on('requestfinished', request => responses.push(answerTo(request)));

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
    const isNew = !seen.has(keyOf(role, screen));
    if (process.env.SCREENSHOTS && isNew)
      await page.screenshot({ path: join(process.env.SCREENSHOTS, `${role}-${screen}.png`) });
    seen.add(keyOf(role, screen));
    const barriers = isNew ? await barriersOn(page) : [];
    const refusals = (await Promise.all(responses.splice(0))).flatMap(({ refusal }) => refusal ?? []);
    const faults = [...refusals, ...page.faults.splice(0), ...broken, ...barriers];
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
    await untilStarted(page);
  }

  /** Returns the screen at the trail's end. */
  async function follow({ path, screen }: Route, { params, becomes, steps = [] }: Partial<Trail> = {}) {
    await restartIfNeeded();
    await page.evaluate(navigate, stateOf(path, await params?.()));
    let last = await check();
    if (params || steps.length) assert.equal(last, becomes ?? screen);
    if (becomes) seen.add(keyOf(role, screen));
    for (const step of steps) {
      if (Array.isArray(step)) await fill(page, ...step);
      else await (await find(step)).click({ timeout: 10_000 });
      last = await check();
    }
    return last as ScreenName;
  }

  return async function visit(route: Route, trail: Partial<Trail> = {}) {
    const screen = await follow(route, trail);
    const isForm = await page.getByRole('button', { name: /^(Save|Update|Confirm|Cancel)$/ }).count();
    // A gate pass fills this one in, and saving it lets the guest in.
    if (!isForm || screen === 'GatekeeperVisitorManage') return;
    await tryForm({
      page,
      db,
      screen,
      isEdit: trail.steps?.at(-1) === 'Edit',
      reopen: (rename = text => text) =>
        follow(route, { ...trail, steps: trail.steps?.map(step => withTexts(step, rename)) }),
      answers: () => Promise.all(responses.splice(0)),
    });
    await check();
  };
}

/** The step that finds a record once its texts have changed. */
function withTexts(step: Step, rename: (text: string) => string): Step {
  if (Array.isArray(step)) return step;
  return typeof step === 'string' ? rename(step) : new RegExp(rename(step.source));
}

const seen = new Set<string>();

/** Shares the work among the phones, and returns what went wrong. */
async function share<Item>(
  phones: Phone[],
  items: Item[],
  visit: (phone: Phone, item: Item) => Promise<void>,
  nameOf: (item: Item) => string,
) {
  const failures: string[] = [];
  const work = async (phone: Phone) => {
    for (let item; (item = items.shift());) {
      const name = nameOf(item);
      await visit(phone, item).catch(failure => failures.push(`${name}: ${failure.message}`));
    }
  };
  await Promise.all(phones.map((phone, at) => current.run(demos[at], work, phone)));
  return failures;
}
type Phone = Awaited<ReturnType<typeof openPhone>>;

describe('every screen opens without an error, a refusal or a broken value, and forms keep what they hold', () => {
  for (const role of roles)
    test(role, async () => {
      const own = trails.filter(trail => trail.role === role);
      const phones = await Promise.all(demos.slice(0, Math.ceil(own.length / 8)).map(demo => openPhone(demo, role)));
      const onTrails = await share(
        phones,
        own,
        (visit, trail) => visit(routes.get(keyOf(role, trail.from))!, trail),
        ({ from, steps }) => `${from} ${steps ?? ''}`,
      );
      const others = await share(
        phones,
        [...routes.values()].filter(route => route.role === role && !seen.has(keyOf(role, route.screen))),
        (visit, route) => visit(route),
        ({ screen }) => screen,
      );
      assert.deepEqual([...onTrails, ...others], []);
    });
});
