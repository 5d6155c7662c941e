import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { serve } from '@hono/node-server';
import {
  chromium,
  errors,
  type Browser,
  type BrowserContextOptions,
  type FileChooser,
  type Locator,
  type Page,
  type Request,
} from 'playwright-core';
import { browserToken, PUSH_STREAM } from '../protocol/push.ts';
import type { Settings } from '../server/core/settings.ts';
import { People, type Membership, type Person } from '../server/core/society/records.ts';
import { testZone } from '../server/testing-zone.ts';
import { testServer } from '../server/testing.ts';
import type { Name } from './trails.ts';

/** Chromium or Chrome: named by CHROMIUM, found on the PATH, or installed by the test library. */
export function findBrowser(): string | undefined {
  const places: string[] = (process.env.PATH ?? '').split(':');
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];
  const candidates = [
    process.env.CHROMIUM ?? '',
    ...names.flatMap(name => places.map(place => join(place, name))),
    chromium.executablePath(),
  ];
  return candidates.find(path => existsSync(path));
}

let browser: Promise<Browser> | undefined;

/**
 * Starts a society server that serves the built browser app. Returns its builder, and phones to open the app with.
 * `args` go to the browser, and `start` may bring a server that has records already.
 */
export async function openJourney(
  web = join(import.meta.dirname, '../dist/web'),
  args: string[] = [],
  start: typeof testServer = testServer,
) {
  /** A journey may change them while the server runs. */
  const settings: Settings = {};
  const server = start(Object.assign(settings, { web }));
  const http = serve({ fetch: server.fetch, port: 0, hostname: '127.0.0.1' });
  await new Promise(resolve => http.once('listening', resolve));
  const origin = `http://127.0.0.1:${(http.address() as { port: number }).port}`;
  browser ??= chromium.launch({ executablePath: findBrowser(), args });

  /** Opens the app in a new browser context whose storage holds only `stored`. Uncaught errors collect in `faults`. */
  async function phone(stored: Record<string, string> = {}, options: BrowserContextOptions = {}, address = origin) {
    const context = await (
      await browser!
    ).newContext({
      viewport: { width: 390, height: 800 },
      reducedMotion: 'reduce',
      timezoneId: testZone,
      ...options,
    });
    const page = await context.newPage();
    const faults: string[] = [];
    page.on('pageerror', fault => faults.push(String(fault)));
    watchRequests(page);
    await page.addInitScript(items => {
      if (sessionStorage.getItem('begun')) return;
      sessionStorage.setItem('begun', 'yes');
      for (const [key, value] of Object.entries(items)) localStorage.setItem(key, value);
    }, stored);
    await page.goto(address);
    return Object.assign(page, { faults });
  }

  /** The phone of somebody who has signed in, at their list of memberships. It hears their pushes. */
  async function phoneOf(who: Person | Membership, options?: BrowserContextOptions) {
    const { id, first_name } = 'person_id' in who ? server.db.get(People, who.person_id!) : who;
    const app_token = browserToken + id;
    const primary_token = server.signIn({ id }, app_token);
    const page = await phone({ app_token, primary_token, primary_user: JSON.stringify({ first_name }) }, options);
    await settle(page);
    return page;
  }

  /** The code in the latest text to this mobile number. */
  const codeFor = (contact: string) => /\d{6}/.exec(server.outbox.latest(`+91${contact}`)!.text)![0];

  async function close() {
    http.close();
    await (await browser)?.close();
    browser = undefined;
  }
  return { ...server, settings, origin, phone, phoneOf, codeFor, close };
}

const openRequests = new WeakMap<Page, Set<Request>>();

function watchRequests(page: Page) {
  const open = new Set<Request>();
  openRequests.set(page, open);
  page.on('request', request => request.url().endsWith(PUSH_STREAM) || open.add(request));
  page.on('requestfinished', request => open.delete(request));
  page.on('requestfailed', request => open.delete(request));
  // The end of a request is not reported once its document has gone.
  page.on('framedetached', frame => open.forEach(request => request.frame() === frame && open.delete(request)));
  page.on('response', response => {
    const loaded = response.request();
    if (!loaded.isNavigationRequest() || loaded.frame() !== page.mainFrame()) return;
    page.once('framenavigated', () => open.clear());
  });
}

/**
 * Waits until the app has drawn its responses and asks for no more. The helpers here do so around each tap and before
 * each read. A journey needs it only after something else: a key, a reload, a click of its own.
 */
export async function settle(page: Page) {
  const open = openRequests.get(page)!;
  const deadline = Date.now() + 30_000;
  for (let quiet = 0; quiet < 2;) {
    if (Date.now() > deadline) throw new Error(`No response from ${[...open].map(request => request.url())}.`);
    const wasQuiet = !open.size;
    await (wasQuiet ? page.evaluate(() => new Promise(requestAnimationFrame)) : sleep(10));
    quiet = wasQuiet && !open.size ? quiet + 1 : 0;
  }
}

/** Keeps the next response from this address from the page, which counts as settled meanwhile. Returns its release. */
export async function holdBack(page: Page, address: string) {
  const released = Promise.withResolvers<void>();
  const held = Promise.withResolvers<Request>();
  await page.route(
    address,
    async route => {
      const response = await route.fetch();
      openRequests.get(page)!.delete(route.request());
      held.resolve(route.request());
      await released.promise;
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  return async () => {
    openRequests.get(page)!.add(await held.promise);
    released.resolve();
    await settle(page);
  };
}

/** Taps the last visible one of these, and waits for what that sets off. */
export async function tapOn(all: Locator) {
  const page = all.page();
  if (openRequests.get(page)!.size) await settle(page);
  // A click keeps waiting for the element that it found first, although another screen may have covered it since.
  for (const deadline = Date.now() + 30_000; ;) {
    try {
      await all.filter({ visible: true }).last().click({ timeout: 10_000 });
      break;
    } catch (error) {
      if (!(error instanceof errors.TimeoutError)) throw error;
      // A busy page can be late in confirming a click, which must not be repeated.
      if (error.message.includes('performing click action')) break;
      if (Date.now() > deadline) throw error;
    }
  }
  await settle(page);
}

/** Taps the buttons or links with these accessible names in turn. An alert's answers match whole: "OK" is not "Cook". */
export async function tap(page: Page, ...names: Name[]) {
  for (const given of names) {
    const name = typeof given === 'string' && /^(ok|yes|no)$/i.test(given) ? new RegExp(`^${given}$`, 'i') : given;
    await tapOn(page.getByRole('button', { name }).or(page.getByRole('link', { name })));
  }
}

/** Taps a membership's card and waits for its dashboard, since the list of cards has a bell and a menu too. */
export async function enterSociety(page: Page, card: RegExp) {
  await tap(page, card);
  await page.getByRole('button', { name: /, my properties$/ }).waitFor();
}

export const toTab = (page: Page, name: string) => tapOn(page.getByRole('tab', { name, exact: true }));

/** Chooses an entry of the header's menu. */
export async function fromMenu(page: Page, name: string) {
  await tap(page, /^Menu$/);
  await tapOn(page.getByRole('menuitem', { name }));
}

/** Opens the picker with this label. A long list has a search box, and draws only its first entries. */
async function findIn(page: Page, picker: string, name: string) {
  await tap(page, new RegExp(`^${picker}:`));
  await page.getByRole('radio').or(page.getByRole('checkbox')).filter({ visible: true }).first().waitFor();
  const search = page.getByRole('dialog').getByRole('textbox', { name: 'Search' });
  if (await countOf(search)) await search.fill(name);
}

export async function choose(page: Page, picker: string, name: string) {
  await findIn(page, picker, name);
  await tapOn(page.getByRole('radio', { name, exact: true }));
}

/** The same in a picker of several entries. */
export async function tick(page: Page, picker: string, name: string) {
  await findIn(page, picker, name);
  await tapOn(page.getByRole('checkbox', { name }));
  await tap(page, 'Done');
}

export const picture = join(import.meta.dirname, '../app/assets/icon.png');

/** Taps these names, the last of which asks for a file, and hands it over. */
export async function attach(page: Page, file: Parameters<FileChooser['setFiles']>[0], ...names: Name[]) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, ...names)]);
  await chooser.setFiles(file);
}

/** Types into the field with this name. */
export const fill = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);

/** Waits for each of these texts. */
export async function sees(page: Page, ...texts: Name[]) {
  for (const text of texts) await page.getByText(text).filter({ visible: true }).last().waitFor();
}

/** How many there are once the screen has loaded. */
export async function countOf(all: Locator) {
  await settle(all.page());
  return all.count();
}

/** The accessible names of the visible ones, once there is one and the screen has loaded. */
export async function namesOf(all: Locator) {
  const shown = all.filter({ visible: true });
  await shown.first().waitFor();
  await settle(all.page());
  return shown.evaluateAll(found => found.map(one => one.ariaLabel ?? one.textContent));
}

/** The boxes of the visible unit grid: "101 Owner, 102 Rented". */
export const unitsOn = async (page: Page) => (await namesOf(page.getByRole('button', { name: /^G?\d+ / }))).join(', ');

/** What the app keeps under this key. */
export async function stored(page: Page, key: string) {
  await settle(page);
  return page.evaluate(name => localStorage.getItem(name), key);
}

/** Collects the JSON or form bodies that the page posts from now on to the path with this ending. */
export function recordBodies(page: Page, path: string) {
  const bodies: Record<string, unknown>[] = [];
  page.on('request', request => {
    if (request.url().endsWith(path)) bodies.push(request.postDataJSON());
  });
  return bodies;
}

/** Brings the app to the foreground, or sends it to the background. */
export const look = (page: Page, isThere: boolean) =>
  page.evaluate(hidden => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
    const visibilityState = hidden ? 'hidden' : 'visible';
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: visibilityState });
    document.dispatchEvent(new Event('visibilitychange'));
  }, !isThere);
