import type { Locator } from 'playwright-core';
import { openJourney, tap } from '../browser.ts';
import { fill, median, report } from './shared.ts';

/**
 * A list of 5,000 rows is flung for ten seconds at five screens a second, by the clock and not by the frame. A frame
 * has a gap when no row is at its top, middle or foot, or when the list ends before the place that it is moved to.
 */
async function longList() {
  const journey = await openJourney();
  const page = await journey.phoneOf(fill(journey, 1).secretary);
  await tap(page, /Green Meadows/);
  await tap(page, 'Members');
  await page
    .getByText(/Resident/)
    .first()
    .waitFor();
  await page.waitForTimeout(1000);
  const { gaps, frames } = await page.evaluate(async () => {
    const scrolls = (element: Element) =>
      getComputedStyle(element).overflowY === 'auto' && element.scrollHeight > element.clientHeight;
    const list = [...document.querySelectorAll('*')].findLast(scrolls)!;
    const { top, height } = list.getBoundingClientRect();
    const hasRow = (share: number) => document.elementFromPoint(100, top + share * height)?.closest('[role=listitem]');
    const count = { gaps: 0, frames: 0 };
    for (const start = performance.now(); performance.now() - start < 10_000; count.frames++) {
      await new Promise(requestAnimationFrame);
      const place = ((performance.now() - start) / 1000) * 5 * height;
      list.scrollTop = place;
      if (list.scrollTop < place - 1 || ![0.05, 0.5, 0.95].every(hasRow)) count.gaps++;
    }
    return count;
  });
  report('Frames with a gap while 5,000 rows are scrolled', gaps, 0, `of ${frames}`);
  await journey.close();
}

/** From a tap to the first row on the screen, the server's work included. */
async function largeRegister() {
  const journey = await openJourney();
  const page = await journey.phoneOf(fill(journey, 5).secretary);
  const timed = async (control: Locator, row: string) => {
    await control.waitFor();
    return control.evaluate(async (element: HTMLElement, row) => {
      const start = performance.now();
      element.click();
      const isThere = () => [...document.querySelectorAll('[role=list]')].at(-1)?.textContent?.includes(row);
      do await new Promise(requestAnimationFrame);
      while (!isThere());
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    }, row);
  };
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const [opened, switched, found]: number[][] = [[], [], []];
  await tap(page, /Green Meadows/);
  for (const wing of [1, 2, 3, 4, 1]) {
    opened.push(await timed(button('Members'), 'T0 101'));
    switched.push(await timed(page.getByRole('tab', { name: `T${wing}` }), `T${wing} 101`));
    await tap(page, 'Search');
    // The worst of searches: it finds everybody.
    await page.getByRole('textbox').fill('Resident');
    found.push(await timed(button('Search'), 'T0 101 Resident'));
    await tap(page, 'Back');
    await tap(page, 'Back');
  }
  report('The register of 5,000 members opens', median(opened), 200);
  report('Its wing is switched', median(switched), 200);
  report('A search shows 5,000 members', median(found), 200);
  await journey.close();
}

export async function benchLongLists() {
  await longList();
  await largeRegister();
}
