import type { Page } from 'playwright-core';
import { Wings } from '../../server/core/society/records.ts';
import { openJourney, tap } from '../browser.ts';
import { median, report } from './shared.ts';

/** Clicks a control, and returns how long after the click, or after the data that it fetched, these boxes were painted. */
const painted = (page: Page, control: string, numbers: string[]) =>
  page.evaluate(
    async ([control, numbers]) => {
      const named = (text: string) =>
        [...document.querySelectorAll<HTMLElement>('[role=button], [role=tab]')].findLast(
          one => one.firstChild?.textContent === text,
        );
      const clicked = performance.now();
      named(control)!.click();
      for (let isThere = false; !isThere;) {
        if (performance.now() - clicked > 10_000) throw new Error(`${control} leads to no ${numbers}`);
        await new Promise(requestAnimationFrame);
        isThere = numbers.every(named);
      }
      await new Promise(afterPaint => setTimeout(afterPaint));
      const fetched = (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).findLast(
        ({ initiatorType }) => initiatorType === 'fetch',
      );
      return performance.now() - Math.max(clicked, fetched?.responseEnd ?? 0);
    },
    [control, numbers] as const,
  );

/** Every turn is a new phone, on which no grid was drawn before. The boxes are the corners of what its screen holds. */
async function largeWing() {
  const { phone, society, wing, person, signIn, close } = await openJourney();
  const tower = society({ code: '4711' });
  for (const name of ['North', 'South']) wing(tower, { name, floors: 50, units: 20, format: name === 'North' ? 1 : 5 });
  const [opened, switched]: number[][] = [[], []];
  for (let turn = 0; turn < 5; turn++) {
    const page = await phone({ primary_token: signIn(person()), primary_user: '{}' });
    await tap(page, /Connect/);
    await tap(page, /Join your Building/);
    await page.getByRole('textbox').fill('4711');
    opened.push(await painted(page, 'Submit', ['5001', '4205']));
    await page.waitForTimeout(1000);
    switched.push(await painted(page, 'South', ['150', '542']));
    await page.context().close();
  }
  report('A wing of 1,000 units is on the screen after its data', median(opened), 100);
  report('The wing is switched', median(switched), 100);
  await close();
}

/**
 * Taps a button and returns the time until another one was painted, the server's included, and the page's longest
 * freeze in the second after that.
 */
const tapUntil = (page: Page, tapped: string, awaited: string) =>
  page.evaluate(
    async ([tapped, awaited]) => {
      const button = (name: string) =>
        [...document.querySelectorAll<HTMLElement>('[role=button]')].findLast(
          one => (one.ariaLabel ?? one.textContent) === name,
        );
      const frame = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
      const start = performance.now();
      button(tapped)!.click();
      do await frame();
      while (!button(awaited) && performance.now() - start < 10_000);
      const shown = performance.now();
      let pause = 0;
      for (let last = shown; last < shown + 1000; last = performance.now()) {
        await frame();
        pause = Math.max(pause, performance.now() - last);
      }
      return { took: shown - start, pause };
    },
    [tapped, awaited],
  );

/** A committee lays out 50 floors of 20 units, saves them, and comes back to change one. Three wings; the median counts. */
async function wingSetUp() {
  const { phone, db, society, person, admin, signIn, close } = await openJourney();
  const [home, secretary] = [society({ state_id: 27 }), person()];
  admin(home, { person: secretary });
  for (const name of 'ABCD') db.insert(Wings, { society_id: home.id, name });
  const page = await phone({ primary_token: signIn(secretary) });
  for (const button of [/^Green Meadows/, 'Submit', 'Next', 'Next', 'Done']) await tap(page, button);
  const times: Record<string, number[]> = {};
  const pauses: number[] = [];
  for (const name of 'ABC') {
    let longest = 0;
    const measure = async (what: string, tapped: string, awaited: string) => {
      const { took, pause } = await tapUntil(page, tapped, awaited);
      (times[what] ??= []).push(took);
      longest = Math.max(longest, pause);
    };
    await tap(page, `${name}, not set up yet`);
    await page.getByRole('textbox', { name: 'Total Floor' }).fill('50');
    await page.getByRole('textbox', { name: 'Maximum Unit Per Floor' }).fill('20');
    await measure('the grid is there', 'Next', '5001 Owner');
    await measure('a unit takes its status', '5001 Owner', '5001 Unsold');
    await measure('the wing is saved', 'Save', 'OK');
    await measure('the list is back', 'OK', `${name}, set up`);
    await measure('the wing is open again', `${name}, set up`, '5001 Unsold');
    await measure('a unit takes its status', '5001 Unsold', '5001 Rented');
    await measure('the changes are listed', 'Continue', 'Yes');
    await measure('the wing is saved', 'Yes', 'OK');
    await tap(page, 'OK');
    pauses.push(longest);
  }
  for (const [what, took] of Object.entries(times)) report(`Setting up 1,000 units: ${what}`, median(took), 100);
  report('Setting up 1,000 units: the longest freeze in between', median(pauses), 100);
  await close();
}

export async function benchWings() {
  await largeWing();
  await wingSetUp();
}
