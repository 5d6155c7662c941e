import type { RouteName, TargetsOf, UncheckedRoute } from '../../../protocol/routes.ts';

/** What each list in `app/shell/roles/` exports. Only the types are imported, so the bundles stay apart. */
export type RoleLists = {
  person: typeof import('../../shell/roles/person.ts');
  admin: typeof import('../../shell/roles/admin.ts');
  user: typeof import('../../shell/roles/user.ts');
  visitor: typeof import('../../shell/roles/visitor.ts');
  worker: typeof import('../../shell/roles/worker.ts');
  vendor: typeof import('../../shell/roles/vendor.ts');
};

/** The component with this name. */
type Component<Name, List = RoleLists[keyof RoleLists]> = List extends unknown ? List[Name & keyof List] : never;

// Matching against `=> void` keeps the compiler from inferring return types, which would be circular: screens navigate
// to each other. For the same reason, write a screen as a function: one that a generic call returns
// (`const Screen = make(…)`) needs a type annotation.
type Declared<Screen> = Screen extends (props: infer Props) => void
  ? Props extends { route: { params: infer Params } }
    ? Params
    : {}
  : never;

type Passed<Params> = Params extends unknown
  ? [keyof Params] extends [never]
    ? undefined
    : Params | ({} extends Params ? undefined : never)
  : never;

type OrAnything<Params> = [Params] extends [never] ? object | undefined : Params;

/**
 * What a route takes, with `undefined` where it opens without parameters. Where role apps give one route name to
 * different screens, the parameters of any one of them will do. A route that opens a navigator takes anything.
 */
export type ParamsOf<Name> = Name extends RouteName
  ? OrAnything<Passed<Declared<Component<TargetsOf<Name>>>>>
  : object | undefined;

type NeedsParams<Name> = Name extends unknown ? (undefined extends ParamsOf<Name> ? never : Name) : never;

/** A name that is chosen at run time needs parameters that suit each of its routes. */
type ParamsOfEach<Name> = (Name extends unknown ? (params: ParamsOf<Name>) => void : never) extends (
  params: infer Params,
) => void
  ? Params
  : never;

/** Opens a route. Its parameters are checked against those that its screen declares in `ScreenProps`. */
export type OpenRoute = <Name extends RouteName | UncheckedRoute>(
  name: Name,
  ...params: [NeedsParams<Name>] extends [never] ? [params?: ParamsOf<Name>] : [params: ParamsOfEach<NeedsParams<Name>>]
) => void;

/** The routes that open without parameters, as a menu's entries do. */
export type MenuRoute = Exclude<RouteName, NeedsParams<RouteName>>;
