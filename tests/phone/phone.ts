import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, jest } from '@jest/globals';
import { cleanup, fireEvent, render, screen, userEvent } from '@testing-library/react-native/pure';
import { createElement } from 'react';
import { AppRegistry } from 'react-native';
import { screenInFront } from '../../app/common/navigation/navigation.tsx';
import { fetchData } from '../../app/common/requests/requests.ts';
import { storeAccount, storeMembership, tokenFor } from '../../app/common/requests/session.ts';
import { openStorage } from '../../app/platform/storage.ts';
import { LOGIN_URL, type SignedIn } from '../../protocol/account/login.ts';
import {
  roleIds,
  SOCIETY_LISTS_URL,
  SOCIETY_MAKE_ACTIVE_URL,
  type Membership,
} from '../../protocol/account/memberships.ts';
import type { Role } from '../../protocol/endpoint.ts';
import { demo, postWith, type Name } from '../trails.ts';
import { device, faults } from './native.ts';

const registered = jest.spyOn(AppRegistry, 'registerComponent');
// The app's code starts as it does for a push: without a screen until `openApp`.
jest.requireActual('../../app/index.ts');

export async function openApp() {
  const [[, root]] = registered.mock.calls;
  await render(createElement(root()));
  await settle();
}
export const closeApp = cleanup;
afterEach(closeApp);

/** Waits until the app has its responses and asks for no more. */
export async function settle() {
  for (let quiet = 0; quiet < 5; quiet = device.openRequests ? 0 : quiet + 1) await sleep(3);
}

/** Waits for `find` to return something. The library's own waiting is slow: it prints the whole app at every miss. */
export async function until<Found>(what: string, find: () => Found) {
  for (let waited = 0; waited < 10_000 && !faults.length;) {
    const start = Date.now();
    const found = find();
    if (found) return found;
    await sleep(10);
    // With an empty cache, compiling a role's app blocks everything for many seconds. That is no time of the app's.
    waited += Math.min(Date.now() - start, 500);
  }
  const labels = screen.isDetached
    ? []
    : screen.queryAllByLabelText(/./).map(({ props }) => props['aria-label'] ?? props.accessibilityLabel);
  throw new Error(`Waited in vain for ${what} on ${screenInFront()}, which has: ${labels.slice(0, 40).join(' | ')}`);
}

/** The last element that a person would read or hear under this name. */
export const see = (name: Name) =>
  until(String(name), () => screen.queryAllByLabelText(name).at(-1) ?? screen.queryAllByText(name).at(-1));

export async function tap(...names: Name[]) {
  for (const name of names) {
    await userEvent.press(await see(name));
    await settle();
  }
}

export async function fill(label: string, text: string) {
  await fireEvent.changeText(await see(label), text);
}

async function newSessions(role: Role) {
  const login = { email: demo[role], password: demo.password, otp_screen: false, otp_send: false };
  const account = (await fetchData(LOGIN_URL, login, { role: 'admin', token: null })).data as SignedIn;
  const asPerson = { role: 'user', token: account.token } as const;
  const facts = { device: 'android', brand: '', device_id: '', os_version: '', version: '4.7' } as const;
  const memberships = (await fetchData(SOCIETY_LISTS_URL, facts, asPerson)).data as Membership[];
  const membership = memberships.find(({ role_id }) => role_id === roleIds[role])!;
  return { account, entered: await fetchData(SOCIETY_MAKE_ACTIVE_URL, membership, asPerson) };
}
const sessions: { [Name in Role]?: ReturnType<typeof newSessions> } = {};

/** Stores the sessions of somebody who has signed in and entered a membership of this role. */
export async function enterAs(role: Role) {
  const { account, entered } = await (sessions[role] ??= newSessions(role));
  await openStorage();
  await Promise.all([storeAccount(account), storeMembership(entered)]);
}

postWith((role, endpoint, body) => fetchData(endpoint, body, { role, token: tokenFor(endpoint) }));
