import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { serve } from '@hono/node-server';
import { chromium, errors, type Browser, type BrowserContextOptions, type Page } from 'playwright-core';
import type { Settings } from '../server/core/settings.ts';
import { testServer } from '../server/testing.ts';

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
 * `args` go to the browser.
 */
export async function openJourney(web = join(import.meta.dirname, '../dist/web'), args: string[] = []) {
  /** A journey may change them while the server runs. */
  const settings: Settings = {};
  const server = testServer(Object.assign(settings, { web }));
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
      timezoneId: 'Asia/Kolkata',
      ...options,
    });
    const page = await context.newPage();
    const faults: string[] = [];
    page.on('pageerror', fault => faults.push(String(fault)));
    await page.addInitScript(items => {
      if (sessionStorage.getItem('begun')) return;
      sessionStorage.setItem('begun', 'yes');
      for (const [key, value] of Object.entries(items)) localStorage.setItem(key, value);
    }, stored);
    await page.goto(address);
    return Object.assign(page, { faults });
  }

  async function close() {
    http.close();
    await (await browser)?.close();
    browser = undefined;
  }
  return { ...server, settings, origin, phone, close };
}

/** Taps the last visible button or link with this accessible name. An alert's answers match whole: "OK" is not "Cook". */
export async function tap(page: Page, given: string | RegExp) {
  const name = typeof given === 'string' && /^(ok|yes|no)$/i.test(given) ? new RegExp(`^${given}$`, 'i') : given;
  const target = page
    .getByRole('button', { name })
    .or(page.getByRole('link', { name }))
    .filter({ visible: true })
    .last();
  // A click keeps waiting for the element that it found first, although another screen may have covered it since.
  for (const deadline = Date.now() + 30_000; ;) {
    try {
      return await target.click({ timeout: 10_000 });
    } catch (error) {
      const isUntouched = error instanceof errors.TimeoutError && !error.message.includes('performing click action');
      if (!isUntouched || Date.now() > deadline) throw error;
    }
  }
}

export async function taps(page: Page, ...names: (string | RegExp)[]) {
  for (const name of names) await tap(page, name);
}

/** Taps a membership's card and waits for its dashboard, since the list of cards has a bell and a menu too. */
export async function enterSociety(page: Page, card: RegExp) {
  await tap(page, card);
  await page.getByRole('button', { name: /, my properties$/ }).waitFor();
}

/** Types into the field with this name. */
export const fill = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);

/** Collects the JSON or form bodies that the page posts from now on to the path with this ending. */
export function recordBodies(page: Page, path: string) {
  const bodies: Record<string, unknown>[] = [];
  page.on('request', request => {
    if (request.url().endsWith(path)) bodies.push(request.postDataJSON());
  });
  return bodies;
}

/** The accessible names of the visible unit grid's boxes: "101 Owner, 102 Rented". */
export async function unitsOn(page: Page) {
  const boxes = page.getByRole('button', { name: /^G?\d+ / }).filter({ visible: true });
  await boxes.first().waitFor();
  return boxes.evaluateAll(found => found.map(({ ariaLabel }) => ariaLabel).join(', '));
}

/** Brings the app to the foreground, or sends it to the background. */
export const look = (page: Page, isThere: boolean) =>
  page.evaluate(hidden => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
    document.dispatchEvent(new Event('visibilitychange'));
  }, !isThere);
