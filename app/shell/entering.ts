import { useRef, useState } from 'react';
import { SOCIETY_MAKE_ACTIVE_URL } from '../../protocol/account/memberships.ts';
import { uncheckedRoute } from '../../protocol/routes.ts';
import { useNavigation } from '../common/navigation/navigation.tsx';
import { withdrawQuestions } from '../common/requests/alerts.ts';
import { recordChange } from '../common/requests/changes.ts';
import { newKey } from '../common/requests/keys.ts';
import { asFailure, showFailure, useMounted } from '../common/requests/loading.ts';
import { fetchData, Refused } from '../common/requests/requests.ts';
import { storeMembership, tokenFor } from '../common/requests/session.ts';
import { destinationsAfter, type Destination } from './arrival.ts';

/**
 * Enters the membership of a tapped card, notification or push message. `inside` is a screen to open within its role
 * app. Only the last tap counts, and none does once the calling screen has closed.
 */
export function useEntering(title: string) {
  const { navigate, navigateFromHere, closeDrawer } = useNavigation();
  const [entering, setEntering] = useState<object>();
  const newest = useRef<object>(undefined);
  const open = useMounted();

  const enter = async (tapped: object, body = tapped, inside?: Destination) => {
    const isCurrent = () => open.current && newest.current === tapped;
    newest.current = tapped;
    setEntering(tapped);
    try {
      const response = await activate(body);
      if (!isCurrent()) return;
      withdrawQuestions();
      if (response.data?.token) await storeMembership(response);
      // The server has marked the tapped notification as read.
      if (inside) void recordChange();
      const [[route, params], screen] = destinationsAfter(response, inside);
      closeDrawer();
      // Inside of the residents' app the guards' route opens their page about visitors.
      navigateFromHere(uncheckedRoute(route), params);
      if (screen) navigate(uncheckedRoute(screen[0]), screen[1]);
    } catch (thrown) {
      const failure = asFailure(thrown);
      if (isCurrent()) await showFailure(title, failure);
    } finally {
      if (newest.current === tapped) setEntering(undefined);
    }
  };
  return { enter, entering };
}

const activate = (body: object) =>
  acceptRedirect(
    fetchData(SOCIETY_MAKE_ACTIVE_URL, body, {
      role: 'user',
      token: tokenFor(SOCIETY_MAKE_ACTIVE_URL),
      key: newKey(),
    }),
  );

/** Treats a refusal that names a route as an ordinary response: it opens that route and may carry a session. */
export const acceptRedirect = <Result>(request: Promise<Result>): Promise<Result> =>
  request.catch(failure => {
    if (failure instanceof Refused && failure.response.route) return failure.response as Result;
    throw failure;
  });
