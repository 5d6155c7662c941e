import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { State } from '../app/common/navigation/routing.ts';
import { SOCIETY_MAKE_ACTIVE_URL } from '../protocol/account/memberships.ts';
import { browserToken } from '../protocol/push.ts';
import { People, type Membership } from '../server/core/society/records.ts';
import type { testServer } from '../server/testing.ts';
import { settle } from './browser.ts';

/** Leads a phone straight to a screen, past signing in and the taps. */

/** What the app has stored once this member has signed in and entered their society. */
export async function sessionOf(
  { db, signIn, request }: Pick<ReturnType<typeof testServer>, 'db' | 'signIn' | 'request'>,
  { id, person_id, role }: Membership,
) {
  const { password: _, ...person } = db.get(People, person_id!);
  const primary_token = signIn(person, browserToken + role);
  const entered = await request('user', SOCIETY_MAKE_ACTIVE_URL, { id }, { token: primary_token });
  const { token, ...member } = entered.data;
  const rights = { roles: entered.roles, pwid: String(entered.pwid) };
  return {
    primary_token,
    primary_user: JSON.stringify(person),
    token,
    id: String(id),
    user: JSON.stringify(member),
    ...rights,
  };
}

type Container = { resetRoot: (state: State) => void; getRootState: () => State | undefined };
type Fiber = { ref?: { current?: Partial<Container> }; child?: Fiber; sibling?: Fiber; stateNode: { current: Fiber } };

/** Runs in the page: finds the navigator in React's tree, gives it `state` if there is one, and returns the open routes. */
export function navigate(state?: State) {
  const find = (fiber?: Fiber): Container | undefined =>
    fiber &&
    (fiber.ref?.current?.resetRoot ? (fiber.ref.current as Container) : (find(fiber.child) ?? find(fiber.sibling)));
  const root = Object.entries(document.getElementById('root')!).find(([key]) => key.startsWith('__reactContainer'));
  const container = find((root?.[1] as Fiber | undefined)?.stateNode.current);
  if (state) container!.resetRoot(state);
  const path: string[] = [];
  for (let inner = container?.getRootState(); inner;) {
    const route = inner.routes[inner.index ?? inner.routes.length - 1];
    path.push(route.name);
    inner = route.state;
  }
  return path;
}

/** Waits until the app has drawn its first screen: on a busy machine some frames after the last response. */
export async function untilStarted(page: Page) {
  const deadline = Date.now() + 60_000;
  while (!(await page.evaluate(navigate, undefined)).length) {
    if (Date.now() > deadline) throw new Error('The app has not started.');
    await sleep(50);
  }
  await settle(page);
}
