/*
 * Times the app in a real browser and passes each result to `report` together with its limit. Each
 * scenario opens journeys of its own, brings a page to the place that matters, repeats an action
 * there and reports a median, except for the long list, whose gaps are counted. Apart from the
 * first screen, clicks and clocks run inside the page through `evaluate`, so that Playwright's
 * round trips stay out of the figures. The scenarios run one after another, so that none slows
 * another.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { People, Wings } from '../../server/core/records.ts';
import { openJourney, tap } from '../browser.ts';
import { fill, folder, median, report } from './shared.ts';

/** The same libraries with nothing to do: what the first screen is compared with. */
function buildEmptyApp() {
  const app = join(folder, 'empty');
  mkdirSync(app);
  // The link takes the place of an installation: imports in the empty app resolve to the very
  // packages that the real one uses.
  symlinkSync(join(import.meta.dirname, '../../node_modules'), join(app, 'node_modules'));
  // Read from the working directory, whereas the linked modules are found from this folder, so the
  // benchmark has to be started where that package.json lies.
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  writeFileSync(join(app, 'package.json'), JSON.stringify({ name: 'empty', main: 'index.js', dependencies }));
  writeFileSync(join(app, 'app.json'), JSON.stringify({ expo: { name: 'empty', slug: 'empty', platforms: ['web'] } }));
  writeFileSync(
    join(app, 'index.js'),
    `import { registerRootComponent } from 'expo';
    import { NavigationContainer } from '@react-navigation/native';
    import { createStackNavigator } from '@react-navigation/stack';
    import { createElement } from 'react';
    import { Text } from 'react-native';
    import { GestureHandlerRootView } from 'react-native-gesture-handler';
    const Stack = createStackNavigator();
    const Ready = () => createElement(Text, null, 'Login');
    registerRootComponent(() => createElement(GestureHandlerRootView, null, createElement(NavigationContainer, null,
      createElement(Stack.Navigator, null, createElement(Stack.Screen, { name: 'Ready', component: Ready })))));`,
  );
  // Expo's output is discarded, but a failed export still throws and ends the benchmark. The
  // `expo` command must be on the path.
  execFileSync('expo', ['export', '--platform', 'web', '--output-dir', 'web'], { cwd: app, stdio: 'ignore' });
  return join(app, 'web');
}

async function firstScreen(web?: string) {
  const { phone, close } = await openJourney(web);
  const times: number[] = [];
  for (let turn = 0; turn < 8; turn++) {
    // The clock starts before the page exists, so opening it and loading the app both count.
    const start = performance.now();
    const page = await phone();
    await page.getByText('Login', { exact: true }).first().waitFor();
    times.push(performance.now() - start);
    await page.context().close();
  }
  await close();
  // The first of the eight turns is dropped, as it also pays for whatever is still cold; the
  // median is that of the other seven.
  return median(times.slice(1));
}

/** Clicks a control, and returns how long after the click, or after the data that it fetched, these boxes were painted. */
const painted = (page: Page, control: string, numbers: string[]) =>
  page.evaluate(
    async ([control, numbers]) => {
      // Only the first child's text is compared, so a box is found by its number whatever else it
      // shows. The last match in the document wins, which prefers a screen that was added later
      // over one that is still mounted before it.
      const named = (text: string) =>
        [...document.querySelectorAll<HTMLElement>('[role=button], [role=tab]')].findLast(
          one => one.firstChild?.textContent === text,
        );
      const clicked = performance.now();
      named(control)!.click();
      // Looks once per frame until all the boxes are there. After ten seconds it throws, which
      // rejects the `evaluate` and stops the benchmark instead of hanging it.
      for (let isThere = false; !isThere;) {
        if (performance.now() - clicked > 10_000) throw new Error(`${control} leads to no ${numbers}`);
        await new Promise(requestAnimationFrame);
        isThere = numbers.every(named);
      }
      // The boxes were found in a frame callback, which runs before that frame is painted. A
      // timeout set there gives the browser the chance to paint first.
      await new Promise(afterPaint => setTimeout(afterPaint));
      const fetched = (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).findLast(
        ({ initiatorType }) => initiatorType === 'fetch',
      );
      // Both clocks count from the same origin. With a click at 1000, a response that ended at
      // 1040 and the paint at 1090, the result is 50 ms. If the last fetch had ended at 900,
      // before the click, the click would count and the result would be 90 ms.
      return performance.now() - Math.max(clicked, fetched?.responseEnd ?? 0);
    },
    [control, numbers] as const,
  );

/** Every turn is a new phone, on which no grid was drawn before. The boxes are the corners of what its screen holds. */
async function largeWing() {
  const { phone, society, wing, person, signIn, close } = await openJourney();
  const tower = society({ code: '4711' });
  // Fifty floors of 20 units make 1,000 boxes in each wing. The two formats number them
  // differently, so other boxes are awaited after the switch than after the opening.
  for (const name of ['North', 'South']) wing(tower, { name, floors: 50, units: 20, format: name === 'North' ? 1 : 5 });
  const [opened, switched]: number[][] = [[], []];
  for (let turn = 0; turn < 5; turn++) {
    const page = await phone({ primary_token: signIn(person()), primary_user: '{}' });
    await tap(page, /Connect/);
    await tap(page, /Join your Building/);
    await page.getByRole('textbox').fill('4711');
    opened.push(await painted(page, 'Submit', ['5001', '4205']));
    // Lets work that follows the opening settle, so that it isn't charged to the switch.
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
      // Here the whole label has to match, or the whole text where there is no label. That is how
      // '5001 Owner' and '5001 Unsold' are told apart as the same unit before and after a tap.
      const button = (name: string) =>
        [...document.querySelectorAll<HTMLElement>('[role=button]')].findLast(
          one => (one.ariaLabel ?? one.textContent) === name,
        );
      // Resolves in a timeout set by the frame callback, and so normally after that frame was
      // painted.
      const frame = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
      const start = performance.now();
      button(tapped)!.click();
      // After ten seconds the wait ends without an error, unlike in `painted`; `took` is then
      // 10,000 ms or more.
      do await frame();
      while (!button(awaited) && performance.now() - start < 10_000);
      const shown = performance.now();
      let pause = 0;
      // Measures from the end of one frame to the end of the next. Frames that end 16, 33 and 183
      // ms after `shown` give a pause of 150, because the page could not draw in between.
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
  // Only A, B and C are set up below; D stays without a grid throughout.
  for (const name of 'ABCD') db.insert(Wings, { society_id: home.id, name });
  const page = await phone({ primary_token: signIn(secretary) });
  for (const button of [/^Green Meadows/, 'Submit', 'Next', 'Next', 'Done']) await tap(page, button);
  const times: Record<string, number[]> = {};
  const pauses: number[] = [];
  for (const name of 'ABC') {
    let longest = 0;
    // Each step awaits the button that the next one taps, so their order can't be changed. Figures
    // are gathered by `what`: the two labels that are used twice per wing end with six figures,
    // the others with three.
    const measure = async (what: string, tapped: string, awaited: string) => {
      const { took, pause } = await tapUntil(page, tapped, awaited);
      (times[what] ??= []).push(took);
      // One figure per wing, the worst freeze over its eight steps, so the median further down is
      // taken of three.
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

/**
 * A list of 5,000 rows is flung for ten seconds at five screens a second, by the clock and not by the frame. A frame
 * has a gap when no row is at its top, middle or foot, or when the list ends before the place that it is moved to.
 */
async function longList() {
  const journey = await openJourney();
  const { home, token } = fill(journey, 1);
  const user = JSON.stringify({ name: home.name, type: 1 });
  const primary_token = journey.signIn(journey.db.get(People, 1));
  const page = await journey.phone({ primary_token, primary_user: '{}', token, user, roles: '[]', pwid: '0' });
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
    // The last element that really scrolls is taken, as earlier ones may belong to an outer
    // container or another screen.
    const list = [...document.querySelectorAll('*')].findLast(scrolls)!;
    const { top, height } = list.getBoundingClientRect();
    const hasRow = (share: number) => document.elementFromPoint(100, top + share * height)?.closest('[role=listitem]');
    const count = { gaps: 0, frames: 0 };
    for (const start = performance.now(); performance.now() - start < 10_000; count.frames++) {
      await new Promise(requestAnimationFrame);
      // At a height of 800 px, two seconds after the start the place is 8,000 px. A slow frame
      // therefore makes the next jump longer and does not slow the fling down.
      const place = ((performance.now() - start) / 1000) * 5 * height;
      list.scrollTop = place;
      // The browser limits `scrollTop` to the end of the content, so a list that is still too
      // short stays behind `place` and counts as a gap. One pixel is allowed for rounding.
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
  fill(journey, 5);
  const page = await journey.phone({ primary_token: journey.signIn(journey.db.get(People, 1)) });
  const timed = async (control: Locator, row: string) => {
    // Waiting for the control happens before the clock starts, so only what follows the click is
    // measured.
    await control.waitFor();
    return control.evaluate(async (element: HTMLElement, row) => {
      const start = performance.now();
      element.click();
      const isThere = () => [...document.querySelectorAll('[role=list]')].at(-1)?.textContent?.includes(row);
      do await new Promise(requestAnimationFrame);
      while (!isThere());
      // The row was found before its frame was painted; the next frame callback comes after that
      // paint.
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    }, row);
  };
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const [opened, switched, found]: number[][] = [[], [], []];
  await tap(page, /Green Meadows/);
  // The register opens on T0, so each turn switches to another wing; T1 comes twice to make five
  // turns.
  for (const wing of [1, 2, 3, 4, 1]) {
    opened.push(await timed(button('Members'), 'T0 101'));
    switched.push(await timed(page.getByRole('tab', { name: `T${wing}` }), `T${wing} 101`));
    await tap(page, 'Search');
    // The worst of searches: it finds everybody.
    await page.getByRole('textbox').fill('Resident');
    found.push(await timed(button('Search'), 'T0 101 Resident'));
    // Two steps back, out of the search and out of the register, to where the next turn finds
    // Members again.
    await tap(page, 'Back');
    await tap(page, 'Back');
  }
  report('The register of 5,000 members opens', median(opened), 200);
  report('Its wing is switched', median(switched), 200);
  report('A search shows 5,000 members', median(found), 200);
  await journey.close();
}

/**
 * The first figure is a ratio, so that it depends less on the machine: 650 ms against 500 ms for
 * the empty app gives 1.3, which is the limit itself.
 */
export async function benchApp() {
  report(
    'The first screen, compared with an empty app',
    (await firstScreen()) / (await firstScreen(buildEmptyApp())),
    1.3,
    'times',
  );
  await largeWing();
  await wingSetUp();
  await longList();
  await largeRegister();
}
