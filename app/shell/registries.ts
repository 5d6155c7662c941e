import type { ComponentType } from 'react';
import type { Role } from '../../protocol/endpoint.ts';
import type { PersonScreen, Registry, ScreenName } from '../../protocol/routes.ts';
import type { Navigation, ScreenProps } from '../common/navigation/navigation.tsx';
import type { RoleLists } from '../common/navigation/route-params.ts';
import { roleOf, type prefixes } from '../common/navigation/routing.ts';

/** What a list in `roles/` exports: screens under the names that the route tree gives them, and a side bar. */
type RoleApp = { [Name in ScreenName]?: ComponentType<ScreenProps<never>> } & {
  SideBar?: ComponentType<{ navigation: Navigation }>;
};

/** Each role app is a bundle of its own, which a browser loads when the app is entered. */
const loaders = {
  person: () => import('./roles/person.ts'),
  admin: () => import('./roles/admin.ts'),
  user: () => import('./roles/user.ts'),
  visitor: () => import('./roles/visitor.ts'),
  worker: () => import('./roles/worker.ts'),
  vendor: () => import('./roles/vendor.ts'),
} satisfies Record<Registry, () => Promise<RoleApp>>;

const loaded: { [Name in Registry]?: RoleApp } = {};

export const load = async (name: Registry) => (loaded[name] ??= await loaders[name]());

/** A failure is not shown: the bundle is requested again when a screen needs it. */
export const preload = (name: Registry) => void load(name).catch(() => {});

export const sideBarOf = (name: Registry) => loaded[name]?.SideBar;

/** Looks in the person's bundle, then in that of the screen's role. Finds only what has been loaded. */
export const screenOf = (name: ScreenName) =>
  (loaded.person?.[name] ?? loaded[roleOf(name)]?.[name]) as ComponentType<ScreenProps> | undefined;

export async function loadScreen(name: ScreenName) {
  await load('person');
  if (!screenOf(name)) await load(roleOf(name));
  return screenOf(name);
}

type Prefix = keyof typeof prefixes;
type Prefixed<Begins extends Prefix> = Extract<ScreenName, `${Begins}${string}`>;
type ScreensOf<Name extends Role> =
  | { [Begins in Prefix]: (typeof prefixes)[Begins] extends Name ? Prefixed<Begins> : never }[Prefix]
  | (Name extends 'user' ? Exclude<ScreenName, Prefixed<Prefix>> : never);

/** The screens that no route opens: an older way of signing in and joining, and the expense register. */
type Unrouted =
  | `${'Admin' | 'User'}Expense${'s' | 'Manage' | 'View'}`
  | `User${'SplashScreen' | 'Get_Started' | 'AppCode' | 'RegisterWings' | 'RegisterUnit' | 'Contact'}`;

type Exported<Name extends Registry> = Exclude<keyof RoleLists[Name], 'SideBar' | Unrouted>;
type Allowed<Name extends Registry> = Name extends Role ? Exclude<ScreensOf<Name>, Exported<'person'>> : PersonScreen;

type None<Names extends never> = Names;
/** A type error here names an export that no route opens, or that belongs in another list. */
export type Misplaced = None<{ [Name in Registry]: Exclude<Exported<Name>, Allowed<Name>> }[Registry]>;
/** A type error here names a screen of the route tree that no list exports. */
export type Missing = None<Exclude<ScreenName, { [Name in Registry]: Exported<Name> }[Registry]>>;
