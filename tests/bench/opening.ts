import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { People } from '../../server/core/society/records.ts';
import { seedDemo } from '../../server/scenarios/demo.ts';
import { openJourney } from '../browser.ts';
import { paintedAt } from './painted.ts';
import { folder, median, report } from './shared.ts';

/** The same libraries with nothing to do: what the first screen is compared with. It is built anew when they change. */
function buildEmptyApp() {
  const web = join(import.meta.dirname, '../../dist/empty');
  const built = statSync(join(web, 'index.html'), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (built > statSync('package-lock.json').mtimeMs) return web;

  const app = join(folder, 'empty');
  mkdirSync(app);
  symlinkSync(join(import.meta.dirname, '../../node_modules'), join(app, 'node_modules'));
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
  execFileSync('expo', ['export', '--platform', 'web', '--output-dir', 'web'], { cwd: app, stdio: 'ignore' });
  cpSync(join(app, 'web'), web, { recursive: true });
  return web;
}

/** The two apps take turns, so that whatever else the machine does slows both. */
export async function benchFirstScreen() {
  const apps = [await openJourney(), await openJourney(buildEmptyApp())];
  const times: number[][] = [[], []];
  for (let turn = 0; turn < 10; turn++)
    for (const [at, { phone }] of apps.entries()) {
      const start = performance.now();
      const page = await phone();
      await paintedAt(page, 'Login');
      times[at].push(performance.now() - start);
      await page.context().close();
    }
  const [ours, empty] = times.map(took => median(took.slice(1)));
  report(`The first screen, compared with an empty app's ${Math.round(empty)} ms`, ours / empty, 1.3, 'times');
  for (const { close } of apps) await close();
}

/** Who enters in the demo, by which card, and a tile of their dashboard. */
const entrances = {
  "The committee's": ['9000000002', /^Green Meadows/, 'Accounting'],
  "A resident's": ['9000000003', /^Green Meadows/, 'My Bills'],
  "A gatekeeper's": ['9000000004', /^Green Meadows/, 'Visitor Entry'],
} as const;

/** Every turn is a new phone, which has nothing of the role app yet. Its owner takes half a second to find the card. */
export async function benchEntering() {
  const journey = await openJourney();
  seedDemo(journey);
  // A sponsor's page stays for two seconds on purpose.
  journey.db.run`update societies set is_sponser = 0`;
  for (const [whose, [contact, name, tile]] of Object.entries(entrances)) {
    const times: number[] = [];
    for (let turn = 0; turn < 5; turn++) {
      const page = await journey.phone({ primary_token: journey.signIn(journey.db.find(People, { contact })!) });
      const card = page.getByRole('button', { name });
      await card.waitFor();
      await page.waitForTimeout(500);
      const [painted, tapped] = await Promise.all([
        paintedAt(page, tile),
        card.evaluate((element: HTMLElement) => {
          const now = Date.now();
          element.click();
          return now;
        }),
      ]);
      times.push(painted - tapped);
      await page.context().close();
    }
    report(`${whose} dashboard is there after the tap on the card`, median(times), 300);
  }
  await journey.close();
}
