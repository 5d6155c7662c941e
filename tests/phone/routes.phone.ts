import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, jest, test } from '@jest/globals';
import { container, navigation, screenInFront } from '../../app/common/navigation/navigation.tsx';
import { roles } from '../../protocol/endpoint.ts';
import { allRoutes, keyOf, routes, stateOf, type Route, type Trail } from '../trails.ts';
import { enterAs, fill, openApp, settle, tap } from './phone.ts';

const folder = join(__dirname, '../trails');
const trails = readdirSync(folder).flatMap(file => jest.requireActual<{ trails: Trail[] }>(join(folder, file)).trails);

async function open({ role, path }: Route, params?: Trail['params']) {
  await enterAs(role);
  await openApp();
  container.resetRoot(stateOf(path, await params?.()) as never);
  await settle();
}

// A warning of React, an error in a screen or a failing server fails each of these tests: see setup.ts.
const onTrails = new Set<string>();

test.each(trails)('$role follows trail $# from $from', async ({ role, from, params, becomes = from, steps = [] }) => {
  await open(routes.get(keyOf(role, from))!, params);
  expect(screenInFront()).toBe(becomes);
  onTrails.add(keyOf(role, from)).add(keyOf(role, becomes));
  // Also those that give way to another by themselves, as the checkout does.
  const stop = container.addListener('state', () => onTrails.add(keyOf(role, screenInFront())));
  try {
    for (const step of steps) await (Array.isArray(step) ? fill(...step) : tap(step));
  } finally {
    stop();
  }
});

// These rely on all trails having run, so filter by the trails' names only.
test.each([...routes.values()])('$role opens $screen, on a trail or else without parameters', async route => {
  if (!onTrails.has(keyOf(route.role, route.screen))) await open(route);
});

test.each([...roles])('%s opens the side bar', async role => {
  await open(allRoutes.find(route => route.role === role && route.path.includes('Dashboard'))!);
  navigation.toggleDrawer();
  await settle();
});
