import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, jest, test } from '@jest/globals';
import { newKey } from '../../app/common/keys.ts';
import { container, navigation, screenInFront } from '../../app/common/navigation.tsx';
import type { State } from '../../app/common/routing.ts';
import { roles, type Role } from '../../protocol/endpoint.ts';
import { tree, type Navigator, type ScreenName } from '../../protocol/routes.ts';
import { enterAs, fill, openApp, settle, tap, type Trail } from './phone.ts';

/** A screen, the route names that lead to it from the root, and the role that opens it. */
type Route = { role: Role; path: string[]; screen: ScreenName };

function routesOf(navigator: Navigator, above: string[], outer: Role): Route[] {
  const role = roles.find(role => role === navigator.sideBar) ?? outer;
  return Object.entries(navigator.routes).flatMap(([name, target]) =>
    typeof target === 'string'
      ? { role, path: [...above, name], screen: target as ScreenName }
      : routesOf(target, [...above, name], role),
  );
}

function modulesIn<Module>(path: string) {
  const folder = join(__dirname, path);
  return readdirSync(folder).map(file => jest.requireActual<Module>(join(folder, file)));
}
const built = modulesIn<object>('../../app/shell/roles').flatMap(Object.keys);
const trails = modulesIn<{ trails: Trail[] }>('trails').flatMap(({ trails }) => trails);

const id = (role: Role, screen: ScreenName) => `${role} ${screen}`;
/** Each built screen once for each role that has it. A committee member opens those above the role apps. */
const routes = new Map(
  routesOf(tree, [], 'admin')
    .filter(({ screen }) => built.includes(screen))
    .map(route => [id(route.role, route.screen), route]),
);

const stateOf = ([name, ...inner]: string[], params?: object): State => ({
  routes: [{ key: newKey(), name, ...(inner.length ? { state: stateOf(inner, params) } : { params }) }],
});

async function open({ role, path }: Route, params?: Trail['params']) {
  await enterAs(role);
  await openApp();
  container.resetRoot(stateOf(path, await params?.()) as never);
  await settle();
}

// A warning of React, an error in a screen or a failing server fails each of these tests: see setup.ts.
const onTrails = new Set<string>();

test.each(trails)('$role follows trail $# from $from', async ({ role, from, params, steps = [] }) => {
  await open(routes.get(id(role, from))!, params);
  expect(screenInFront()).toBe(from);
  onTrails.add(id(role, from));
  for (const step of steps) {
    await (Array.isArray(step) ? fill(...step) : tap(step));
    onTrails.add(id(role, screenInFront()));
  }
});

test.each([...routes.values()])('$role opens $screen, on a trail or else without parameters', async route => {
  if (!onTrails.has(id(route.role, route.screen))) await open(route);
});

test.each([...roles])('%s opens the side bar', async role => {
  await open(routesOf(tree, [], 'admin').find(route => route.role === role && route.path.includes('Dashboard'))!);
  navigation.toggleDrawer();
  await settle();
});
