import { createNavigationContainerRef, NavigationRouteContext } from '@react-navigation/native';
import { use, useEffect, useEffectEvent, useMemo } from 'react';
import { exitApp, expectPresses } from '../platform/back-key';
import { pressed, pressesToExit, type Presses } from './back-key.ts';
import {
  backTo,
  exitTo,
  goBack,
  inFront,
  leadsToFront,
  navigate,
  push,
  replace,
  reset,
  roleOf,
  setDrawer,
  type State,
} from './routing.ts';
import type { RouteName } from '../../protocol/routes.ts';

/** What each screen is given. Whoever opened it may have left any parameter out. */
export type ScreenProps<Params extends object = Record<string, any>> = {
  navigation: Navigation;
  route: { key: string; name: RouteName; params: Partial<Params> };
};

export const container = createNavigationContainerRef();

/**
 * Gives React Navigation the next state. Routes keep their keys, so screens that stay open keep theirs. A request right
 * after this one finds the new state, and one from before the first screen waits for it.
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

const navigationOf = (key?: string) => ({
  navigate: (name: RouteName, params?: object) => act(state => navigate(state, name, params)),
  push: (name: RouteName, params?: object) => act(state => push(state, name, params)),
  replace: (name: RouteName, params?: object) => act(state => replace(state, key ?? inFront(state).key, name, params)),
  goBack: () => act(state => goBack(state, key ?? inFront(state).key)),
  exitTo: (name: RouteName, params?: object) => act(state => exitTo(state, key ?? inFront(state).key, name, params)),
  backTo: (name: RouteName) => act(state => backTo(state, key ?? inFront(state).key, name)),
  reset: (name: RouteName, params?: object) => act(state => reset(state, name, params)),
  toggleDrawer: () => act(state => setDrawer(state)),
  closeDrawer: () => act(state => setDrawer(state, false)),
});
export type Navigation = ReturnType<typeof navigationOf>;

/** For what stands above the screens or runs without one: it acts for the screen in front. */
export const navigation = navigationOf();

export const screenInFront = () => (container.isReady() ? inFront(container.getState() as State).screen : 'Spalsh');

/** Whether the screen with this key is in front. What has no key is drawn above the screens, and always is. */
export const isInFront = (key?: string) => !key || leadsToFront(container.getState() as State, key);

/** The role in whose look the screen in front is drawn. */
export const roleInFront = () => roleOf(screenInFront());

export function useNavigation() {
  const key = use(NavigationRouteContext)?.key;
  return useMemo(() => navigationOf(key), [key]);
}

/** What takes the presses of the back key, the newest last; without a `key` it lies above every screen. */
const takers: { key?: string; press: () => void }[] = [];

/** Gives the back key to a screen while it is in front, or to a dialog while it is open. Without `press` it does not. */
export function useBackKey(press?: () => void) {
  const key = use(NavigationRouteContext)?.key;
  const onPress = useEffectEvent(() => press?.());
  const takes = press !== undefined;
  useEffect(() => {
    if (!takes) return;
    const taker = { key, press: () => onPress() };
    takers.push(taker);
    return () => void takers.splice(takers.indexOf(taker), 1);
  }, [key, takes]);
}

let presses: Presses = { count: 0 };

/** One press of the phone's back key, or of the browser's back button. */
export function pressBackKey() {
  const state = container.getState() as State;
  const { key, screen } = inFront(state);
  const drawerIsOpen = setDrawer(state, false) !== state;
  const taker = takers.findLast(taker => !taker.key || (taker.key === key && !drawerIsOpen));
  if (taker) taker.press();
  else if (drawerIsOpen) navigation.closeDrawer();
  else {
    presses = pressed(presses, key, roleOf(screen));
    if (presses.exit) exitApp();
    else navigation.goBack();
  }
  keepPresses();
}

/** Tells the browser how many presses the app has a use for before one closes it. */
export function keepPresses() {
  const { screen, steps } = inFront(container.getState() as State);
  expectPresses(steps + pressesToExit[roleOf(screen)] - 1);
}
