import type { State } from '../app/common/navigation/routing.ts';
import { GENERATED_BILLS_LIST_URL } from '../protocol/billing/generated-bills.ts';
import { roles, type ApiResponse, type Endpoint, type Role } from '../protocol/endpoint.ts';
import { tree, type Navigator, type ScreenName } from '../protocol/routes.ts';

/** What the phone run and the browser's share to open every screen with the demo's records. */

export type Name = string | RegExp;

/** A name to tap, or a field's label and what to type into it. */
export type Step = Name | [label: string, text: string];

/**
 * Leads to screens that need parameters, so that they get real ones. Each file in trails/ exports the `trails` of a
 * feature. A trail must not change the demo's records: the other trails rely on them.
 * A form at its end is also saved, so it should lead to the same record each time.
 */
export type Trail = {
  role: Role;
  from: ScreenName;
  /** For a screen that only the server opens. */
  params?: () => object | Promise<object>;
  /** For a screen that gives way to another at once. */
  becomes?: ScreenName;
  steps?: Step[];
};

/** People of the demo, each with a membership of that role in Green Meadows. */
export const demo = {
  password: 'welcome',
  admin: '9000000001',
  user: '9000000003',
  visitor: '9000000004',
  worker: '9000000005',
  vendor: '9000000006',
};

type Post = <Body, Result extends ApiResponse>(
  role: Role,
  endpoint: Endpoint<Body, Result>,
  body: Body,
) => Promise<Result>;
let post: Post;
export const postWith = (given: Post) => void (post = given);

/** Posts a request as the demo's person of this role, past the screens. */
export const request: Post = (role, endpoint, body) => post(role, endpoint, body);

/** The demo's oldest bill: everybody has it, and most have paid. */
export const oldestBill = async () => (await request('admin', GENERATED_BILLS_LIST_URL, {})).data.at(-1)!;

/** A screen, the route names that lead to it from the root, and the role that opens it. */
export type Route = { role: Role; path: string[]; screen: ScreenName };

function routesOf(navigator: Navigator, above: string[], outer: Role): Route[] {
  const role = roles.find(role => role === navigator.sideBar) ?? outer;
  return Object.entries(navigator.routes).flatMap(([name, target]) =>
    typeof target === 'string'
      ? { role, path: [...above, name], screen: target as ScreenName }
      : routesOf(target, [...above, name], role),
  );
}

/** A committee member opens those above the role apps. */
export const allRoutes = routesOf(tree, [], 'admin');

export const keyOf = (role: Role, screen: string) => `${role} ${screen}`;

/** Each screen once for each role that has it. */
export const routes = new Map(allRoutes.map(route => [keyOf(route.role, route.screen), route]));

let keys = 0;

/** The navigator's state in which this path is all that is open. */
export const stateOf = ([name, ...inner]: string[], params?: object): State => ({
  routes: [{ key: `opened-${keys++}`, name, ...(inner.length ? { state: stateOf(inner, params) } : { params }) }],
});
