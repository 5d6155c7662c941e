import type { Role } from '../../../protocol/endpoint.ts';
import { tree, type Navigator, type ScreenName } from '../../../protocol/routes.ts';

export type Params = object;
/** An open screen, or an open navigator with what is open inside it. */
export type Open = { key?: string; name: string; params?: Params; state?: State };
/** The part of React Navigation's state that the app decides on. An open drawer has an entry in `history`. */
export type State = { routes: Open[]; index?: number; history?: { type: string }[] };

/** A navigator with its open routes, the lowest first. The one at index `at` leads to the screen in question. */
type Level = { navigator: Navigator; open: Open[]; at: number; history?: State['history'] };
type Request = { name: string; params?: Params; push?: boolean };

export const start = (): State => opened(tree);

/** Opens a route by its name. The innermost navigator that has it, or has a navigator with it, shows it. */
export const navigate = (state: State, name: string, params?: Params) =>
  resolve(tree, state, { name, params }) ?? state;

/** The same from the asking screen's own stack: a role app that is open above it may have a screen of that name. */
export const navigateFrom = (state: State, key: string, name: string, params?: Params) =>
  resolve(tree, state, { name, params }, key) ?? state;

/** Opens a new screen also where the route is open already. */
export const push = (state: State, name: string, params?: Params) =>
  resolve(tree, state, { name, params, push: true }) ?? state;

/** Opens a route of the asking screen's own stack in its place. Once that screen has closed, nothing happens. */
export function replace(state: State, key: string, name: string, params?: Params) {
  const levels = levelsTo(state, key);
  const level = levels.at(-1);
  if (!level || !has(level.navigator, name)) return state;
  return showing(
    levels,
    add(level.navigator, level.open.slice(0, level.at), open(level.navigator, name, params), true),
  );
}

/** Closes the asking screen; the first screen of a role app closes the role app. */
export function goBack(state: State, key: string) {
  const levels = upTo(levelsTo(state, key), ({ at }) => at > 0);
  const level = levels.at(-1);
  return level ? showing(levels, level.open.slice(0, level.at)) : state;
}

/** Closes the asking screen and navigates from the one below it, so going back never returns to a finished screen. */
export const exitTo = (state: State, key: string, name: string, params?: Params) =>
  navigate(goBack(state, key), name, params);

/** Returns to a route that is open below the asking screen in its stack. If it is not, goes back one screen. */
export function backTo(state: State, key: string, name: string) {
  const level = levelsTo(state, key).at(-1);
  const isOpen = level?.open.slice(0, level.at).some(route => route.name === name);
  return isOpen ? exitTo(state, key, name) : goBack(state, key);
}

/** Opens a route in place of all that is open in the nearest stack that has it. A screen already in front stays. */
export function reset(state: State, name: string, params?: Params): State {
  const levels = upTo(levelsTo(state), ({ navigator }) => navigator.kind === 'stack' && has(navigator, name));
  const level = levels.at(-1);
  if (!level) {
    // The route lies in a stack that is not open. That stack's first screen must not open beneath it: the start-up
    // screen would redirect at once.
    const next = navigate(state, name, params);
    const isOpen = levelsTo(next).some(({ navigator }) => navigator.kind === 'stack' && has(navigator, name));
    return isOpen ? reset(next, name, params) : next;
  }
  const front = level.open[level.at];
  const isThere = front.name === name && !front.state && !params;
  return showing(levels, [isThere ? front : open(level.navigator, name, params)]);
}

/** Shows or hides the side bar of the role app in front. Without `visible` it toggles. */
export function setDrawer(state: State, visible?: boolean) {
  const levels = upTo(levelsTo(state), ({ navigator }) => navigator.kind === 'drawer');
  const drawer = levels.at(-1);
  const isVisible = drawer?.history?.some(({ type }) => type === 'drawer') ?? false;
  if (!drawer || isVisible === visible) return state;
  const history = isVisible ? [] : [{ type: 'drawer', status: 'open' }];
  return showing([...levels.slice(0, -1), { ...drawer, history }], drawer.open);
}

/** The screen in front, and how many steps back there are from it. */
export function inFront(state: State) {
  const levels = levelsTo(state);
  const { navigator, open, at } = levels.at(-1)!;
  const { key, name } = open[at];
  return {
    key: key!,
    screen: navigator.routes[name] as ScreenName,
    steps: levels.reduce((sum, level) => sum + level.at, 0),
  };
}

/** Whether the key is that of the screen in front, or of a navigator that holds it. */
export const leadsToFront = (state: State, key: string) => levelsTo(state).some(({ open, at }) => open[at].key === key);

/** The role of a screen by the start of its name. All other screens have the residents' role. */
export const prefixes = {
  Admin: 'admin',
  StaffUser: 'admin',
  GateKeeper: 'admin',
  Gatekeeper: 'visitor',
  Worker: 'worker',
  Vendor: 'vendor',
  DownloadNewVersion: 'admin',
} as const;

/** The role whose theme and addresses a screen uses, whichever navigator it is in. */
export const roleOf = (screen: ScreenName): Role =>
  Object.entries(prefixes).find(([prefix]) => screen.startsWith(prefix))?.[1] ?? 'user';

const has = (navigator: Navigator, name: string) => Object.hasOwn(navigator.routes, name);
const isScreen = (target: string | Navigator): target is string => typeof target === 'string';

/** A navigator opens at its first route, and so on down to a screen, which gets the parameters. */
const opened = (navigator: Navigator, params?: Params): State => ({
  index: 0,
  routes: [open(navigator, navigator.first, params)],
});

function open(navigator: Navigator, name: string, params?: Params): Open {
  const key = `${name}-${Math.random().toString(36).slice(2)}`;
  const target = navigator.routes[name];
  return isScreen(target) ? { key, name, params } : { key, name, state: opened(target, params) };
}

/** React Navigation lists all routes of a drawer. Only the first and the current one count as open. */
function openRoutes(navigator: Navigator, { routes, index = routes.length - 1 }: State) {
  if (navigator.kind === 'stack') return routes.slice(0, index + 1);
  return index === 0 ? [routes[0]] : [routes[0], routes[index]];
}

/** The navigators from the outermost inward to the screen with the key, or to the one in front. None if it is closed. */
function levelsTo(state: State, key?: string, navigator: Navigator = tree): Level[] {
  const open = openRoutes(navigator, state);
  for (let at = open.length - 1; at >= 0; at--) {
    const level = { navigator, open, at, history: state.history };
    const target = navigator.routes[open[at].name];
    if (key ? open[at].key === key : isScreen(target)) return [level];
    const inner = isScreen(target) ? [] : levelsTo(open[at].state ?? opened(target), key, target);
    if (inner.length) return [level, ...inner];
  }
  return [];
}

const upTo = (levels: Level[], fits: (level: Level) => boolean) => levels.slice(0, levels.findLastIndex(fits) + 1);

/** The whole state, with the open routes of the innermost of these navigators replaced. */
function showing([{ open, at, history }, ...inner]: Level[], routes: Open[]): State {
  const now = inner.length
    ? open.map((route, i) => (i === at ? { ...route, state: showing(inner, routes) } : route))
    : routes;
  return { routes: now, index: now.length - 1, history };
}

/** Tries the open navigators from the innermost outward, or from that of the screen with the key. */
function resolve(navigator: Navigator, state: State, request: Request, key?: string): State | undefined {
  for (let levels = levelsTo(state, key, navigator); levels.length; levels = levels.slice(0, -1)) {
    const routes = routesAfter(levels.at(-1)!, request);
    if (routes) return showing(levels, routes);
  }
}

/** A navigator's open routes once it or a nested navigator shows the route; nothing if neither has it. */
function routesAfter({ navigator, open: before }: Level, request: Request): Open[] | undefined {
  const { name, params, push } = request;
  if (has(navigator, name)) return add(navigator, before, open(navigator, name, params), push);
  for (const [host, target] of Object.entries(navigator.routes)) {
    if (isScreen(target)) continue;
    // A drawer's stack stays open behind any other screen that the drawer shows.
    const behind = navigator.kind === 'drawer' ? before.find(route => route.name === host) : undefined;
    const state = resolve(target, behind?.state ?? opened(target), request);
    if (state) return behind ? [{ ...behind, state }] : add(navigator, before, { ...open(navigator, host), state });
  }
}

/** These come before a role app, and use its membership's session: a sponsor's picture, and the set-up of new wings. */
const beforeApp = ['SponserAds', 'IntroWings', 'Wings'];

function add(navigator: Navigator, before: Open[], next: Open, push = false): Open[] {
  const holdsApp = ({ name }: Open) => !isScreen(navigator.routes[name]);
  if (holdsApp(next)) {
    // Only one membership's session is stored: its role app takes the place of what was open for another.
    const at = before.findIndex(route => holdsApp(route) || beforeApp.includes(route.name));
    return [...(at < 0 ? before : before.slice(0, at)), next];
  }
  const at = push ? -1 : before.findLastIndex(({ name }) => name === next.name);
  if (at < 0) return [...before, next];
  const there = before[at];
  const again = next.params ? { ...there, params: { ...there.params, ...next.params } } : there;
  return [...before.slice(0, at), again];
}
