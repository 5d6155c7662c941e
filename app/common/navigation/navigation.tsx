import { createNavigationContainerRef, NavigationRouteContext } from '@react-navigation/native';
import { use, useEffect, useEffectEvent, useMemo } from 'react';
import type { RouteName } from '../../../protocol/routes.ts';
import { exitApp, expectPresses } from '../../platform/back-key';
import { pressed, pressesToExit, type Presses } from './back-key.ts';
import type { OpenRoute } from './route-params.ts';
import * as routing from './routing.ts';
import { inFront, roleOf, setDrawer, type State } from './routing.ts';

/**
 * What each screen is given. `Params` declares the route parameters that it reads, and whoever opens it is checked
 * against them. The server can open it without them: the screen then fails inside its error boundary.
 */
export type ScreenProps<Params extends object = {}> = {
  navigation: Navigation;
  route: { key: string; name: RouteName; params: Params };
};

export type Navigation = {
  /** Opens the route, or returns to its nearest screen if it is open already. */
  navigate: OpenRoute;
  /** The same as seen from this screen, whatever has been opened above it. */
  navigateFromHere: OpenRoute;
  /** Opens a new screen even if the route is open already. */
  push: OpenRoute;
  /** Opens a route of the same stack in place of this screen. */
  replace: OpenRoute;
  /** Closes this screen, then navigates: for a form that has saved, or a page whose record was deleted. */
  exitTo: OpenRoute;
  /** Returns to an open screen, which keeps its parameters. If it is not open, this goes back one screen. */
  backTo: (name: RouteName) => void;
  goBack: () => void;
  /** Opens the route in place of everything in its stack. */
  reset: OpenRoute;
  toggleDrawer: () => void;
  closeDrawer: () => void;
};

export const container = createNavigationContainerRef();

/**
 * Gives React Navigation the next state. Routes keep their keys, so screens that stay open keep their state. The next
 * call sees the new state at once; a call before the navigator is ready waits for it.
 */
function act(change: (state: State) => State) {
  if (!container.isReady()) {
    const stop = container.addListener('ready', () => {
      stop();
      act(change);
    });
    return;
  }
  const state = container.getState() as State;
  const next = change(state);
  if (next !== state) container.resetRoot(next as Parameters<typeof container.resetRoot>[0]);
}

const opening = (open: (state: State, name: string, params?: object) => State) =>
  ((name: string, params?: object) => act(state => open(state, name, params))) as OpenRoute;

function navigationOf(key?: string): Navigation {
  const own = (state: State) => key ?? inFront(state).key;
  return {
    navigate: opening(routing.navigate),
    navigateFromHere: opening((state, name, params) => routing.navigateFrom(state, own(state), name, params)),
    push: opening(routing.push),
    replace: opening((state, name, params) => routing.replace(state, own(state), name, params)),
    exitTo: opening((state, name, params) => routing.exitTo(state, own(state), name, params)),
    backTo: name => act(state => routing.backTo(state, own(state), name)),
    goBack: () => act(state => routing.goBack(state, own(state))),
    reset: opening(routing.reset),
    toggleDrawer: () => act(state => setDrawer(state)),
    closeDrawer: () => act(state => setDrawer(state, false)),
  };
}

/** For code outside any screen. It acts on behalf of the screen in front. */
export const navigation = navigationOf();

export const screenInFront = () => (container.isReady() ? inFront(container.getState() as State).screen : 'Spalsh');

/** Whether the screen with this key is in front. What has no key is drawn above the screens, and always is. */
export const isInFront = (key?: string) => !key || routing.leadsToFront(container.getState() as State, key);

/** The role whose theme the screen in front has. */
export const roleInFront = () => roleOf(screenInFront());

export function useNavigation() {
  const key = use(NavigationRouteContext)?.key;
  return useMemo(() => navigationOf(key), [key]);
}

/** Handlers of the back key, the newest last. One without a screen's `key` applies whichever screen is in front. */
const handlers: { key?: string; press: () => void }[] = [];

/** Gives the back key to a screen while it is in front, or to a dialog while it is open. Without `press` it does nothing. */
export function useBackKey(press?: () => void) {
  const key = use(NavigationRouteContext)?.key;
  const onPress = useEffectEvent(() => press?.());
  const isActive = press !== undefined;
  useEffect(() => {
    if (!isActive) return;
    const handler = { key, press: () => onPress() };
    handlers.push(handler);
    return () => void handlers.splice(handlers.indexOf(handler), 1);
  }, [key, isActive]);
}

let presses: Presses = { count: 0 };

/** One press of the phone's back key, or of the browser's back button. */
export function pressBackKey() {
  const state = container.getState() as State;
  const { key, screen } = inFront(state);
  const drawerIsOpen = setDrawer(state, false) !== state;
  const handler = handlers.findLast(handler => !handler.key || (handler.key === key && !drawerIsOpen));
  if (handler) handler.press();
  else if (drawerIsOpen) navigation.closeDrawer();
  else {
    presses = pressed(presses, key, roleOf(screen));
    if (presses.exit) exitApp();
    else navigation.goBack();
  }
  syncBackPresses();
}

/** Tells the browser how many presses of its back button the app handles before one leaves it. */
export function syncBackPresses() {
  const { screen, steps } = inFront(container.getState() as State);
  expectPresses(steps + pressesToExit[roleOf(screen)] - 1);
}
