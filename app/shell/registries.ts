import type { ComponentType } from 'react';
import type { Role } from '../../protocol/endpoint.ts';
import type { Navigation, ScreenProps } from '../common/navigation.tsx';
import { roleOf, type prefixes } from '../common/routing.ts';
import type { Registry, ScreenName } from '../../protocol/routes.ts';
import type { Unbuilt } from './unbuilt.ts';

type RoleApp = {
  screens: { [Name in ScreenName]?: ComponentType<ScreenProps<any>> };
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

export const sideBarOf = (name: Registry) => loaded[name]?.SideBar;

/** A screen comes with what stands above the role apps, else with its own role app. */
export const screenOf = (name: ScreenName) => loaded.person?.screens[name] ?? loaded[roleOf(name)]?.screens[name];

export async function loadScreen(name: ScreenName) {
  await load('person');
  if (!screenOf(name)) await load(roleOf(name));
  return screenOf(name);
}

type Prefix = keyof typeof prefixes;
type Prefixed<Begins extends Prefix> = Extract<ScreenName, `${Begins}${string}`>;
type ScreensIn<Name extends Role> =
  | { [Begins in Prefix]: (typeof prefixes)[Begins] extends Name ? Prefixed<Begins> : never }[Prefix]
  | (Name extends 'user' ? Exclude<ScreenName, Prefixed<Prefix>> : never);

type Built<Name extends Registry> = Name extends Registry
  ? keyof Awaited<ReturnType<(typeof loaders)[Name]>>['screens']
  : never;
type BuiltIn<Name extends Role> = Extract<ScreensIn<Name>, Built<Name | 'person'>>;
type BuiltScreen = { [Name in Role]: BuiltIn<Name> }[Role];

type None<Names extends never> = Names;
/** A type error here names the screens that are in no registry, or that are built and still called unbuilt. */
export type Complete = [None<Exclude<ScreenName, BuiltScreen | Unbuilt>>, None<Extract<Unbuilt, BuiltScreen>>];
