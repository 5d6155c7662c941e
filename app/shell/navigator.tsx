/*
 * Turns the route tree into nested stack and drawer navigators and shows the screen at each leaf.
 * Branch calls itself for every nested tree, and a leaf goes through ScreenScope to RouteScreen,
 * which finds the screen's component or loads its bundle first. The side bar of a drawer is loaded
 * in the same lazy way. Screens and side bars each get a role theme and an error boundary, so an
 * error in one does not take down the whole tree.
 */
import { NavigationContainer, useIsFocused, useRoute, type InitialState, type Route } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { useEffect, useMemo, useState, type ComponentType, type ReactNode } from 'react';
import { tree, type Registry, type RouteName, type ScreenName, type Navigator as Tree } from '../../protocol/routes.ts';
import { ErrorBoundary, PanelBoundary } from '../common/blocks/error-boundary.tsx';
import { Loading } from '../common/blocks/press.tsx';
import {
  container,
  pressBackKey,
  syncBackPresses,
  useNavigation,
  type ScreenProps,
} from '../common/navigation/navigation.tsx';
import { reset, roleOf, start } from '../common/navigation/routing.ts';
import { useReducedMotion } from '../common/theme/motion.ts';
import { RoleProvider } from '../common/theme/role.tsx';
import { s } from '../common/theme/theme.ts';
import { onBackKey } from '../platform/back-key';
import { FocusScope } from '../platform/focus-scope';
import { read, write } from '../platform/storage.ts';
import { createDrawerNavigator } from './drawer.tsx';
import { Failed, NotLoaded } from './notices.tsx';
import { load, loadScreen, screenOf, sideBarOf } from './registries.ts';
import { begin } from './start.ts';

const Stack = createStackNavigator();
const Drawer = createDrawerNavigator();

/** Renders the route tree: all screens of the app. */
export function Navigator() {
  // The initialiser runs once, so storage is consulted at the first render only. The container
  // reads its initial state just once as well, and later moves go through navigation.
  const [initialState] = useState(() => reset(start(), begin({ read, write })) as InitialState);
  // The result of onBackKey goes back to React as the effect's cleanup, and the empty list
  // registers the handler once per mount.
  useEffect(() => onBackKey(pressBackKey), []);
  return (
    <NavigationContainer
      ref={container}
      initialState={initialState}
      documentTitle={{ enabled: false }}
      onReady={syncBackPresses}
      onStateChange={syncBackPresses}
    >
      <Branch of={tree} />
    </NavigationContainer>
  );
}

/** One navigator of the tree. */
function Branch({ of: { kind, routes, sideBar } }: { of: Tree }) {
  // A string target is a leaf, and anything else is a subtree that gets its own Branch. The
  // elements are rebuilt only when the routes change, not when the motion setting does.
  const screens = useMemo(
    () =>
      Object.entries(routes).map(([name, target]) => (
        <Stack.Screen key={name} name={name}>
          {() =>
            typeof target === 'string' ? (
              <ScreenScope>
                <RouteScreen name={target as ScreenName} />
              </ScreenScope>
            ) : (
              <Branch of={target} />
            )
          }
        </Stack.Screen>
      )),
    [routes],
  );
  // Only the stack uses this, but the hook has to run before the return below so that the order of
  // hooks is the same for both kinds.
  const animation = useReducedMotion() ? 'none' : 'slide_from_right';
  if (kind === 'stack')
    return <Stack.Navigator screenOptions={{ ...stackOptions, animation }}>{screens}</Stack.Navigator>;
  // The type lets a tree lack a side bar, so the assertion relies on every node that is not a
  // stack having one.
  return <Drawer.Navigator sideBar={() => <RoleSideBar of={sideBar!} />}>{screens}</Drawer.Navigator>;
}

/** Only the screen in front takes the keyboard. */
const ScreenScope = ({ children }: { children: ReactNode }) => (
  <FocusScope style={s.fill} covered={!useIsFocused()}>
    {children}
  </FocusScope>
);

/**
 * The fixed part of the options; Branch adds the animation, which depends on the person's motion
 * setting.
 */
const stackOptions = {
  headerShown: false,
  cardOverlayEnabled: true,
  gestureEnabled: false,
  // Without it a browser makes the card as tall as a long page, and the page's foot leaves the window.
  cardStyle: { flex: 1 },
} as const;

/** One screen, in its role's theme and its own error boundary. Loads the role app's bundle first if needed. */
function RouteScreen({ name }: { name: ScreenName }) {
  const { key, name: routeName, params } = useRoute() as Route<RouteName>;
  const navigation = useNavigation();
  // A component is itself a function, and React would call a function given as state. The wrapper
  // makes React store the component that screenOf returns; a bundle already loaded shows its
  // screen at the first render, without the loading sign.
  const [Screen, setScreen] = useState<ComponentType<ScreenProps> | undefined>(() => screenOf(name));
  useEffect(() => {
    if (Screen) return;
    // Both outcomes are wrapped for the same reason. A failure stores NotLoaded as the screen,
    // which ends the effect's work: nothing is requested again until a new mount.
    loadScreen(name).then(
      found => setScreen(() => found),
      () => setScreen(() => NotLoaded),
    );
  }, [name, Screen]);
  // The screen gets an equal route object across renders until the key, name or params change.
  // Missing params become an empty object, so a screen can read a field without checking first.
  const route = useMemo(() => ({ key, name: routeName, params: params ?? {} }), [key, routeName, params]);
  return (
    <RoleProvider role={roleOf(name)}>
      <ErrorBoundary resetKey={params} fallback={(message, retry) => <Failed message={message} onRetry={retry} />}>
        {Screen ? <Screen navigation={navigation} route={route} /> : <Loading />}
      </ErrorBoundary>
    </RoleProvider>
  );
}

/** The side bar of a role app. If its bundle failed to load, it is requested again when the drawer next opens. */
function RoleSideBar({ of: name }: { of: Registry }) {
  const navigation = useNavigation();
  // Undefined until the registry is loaded, and the panel then stays empty.
  const [Content, setContent] = useState(() => sideBarOf(name));
  useEffect(() => {
    if (Content) return;
    // A failure is swallowed and leaves the state as it was, so the effect does not run again in
    // this mount.
    load(name).then(
      () => setContent(() => sideBarOf(name)),
      () => {},
    );
  }, [name, Content]);
  // "person" names a registry but not a role, so its side bar takes the user theme.
  return (
    <RoleProvider role={name === 'person' ? 'user' : name}>
      <PanelBoundary onClose={navigation.closeDrawer}>{Content && <Content navigation={navigation} />}</PanelBoundary>
    </RoleProvider>
  );
}
