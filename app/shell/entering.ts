import { useRef, useState } from 'react';
import { SOCIETY_MAKE_ACTIVE_URL } from '../../protocol/account/memberships.ts';
import { newKey } from '../common/keys.ts';
import { asFailure, showFailure, useMounted } from '../common/loading.ts';
import { useNavigation } from '../common/navigation.tsx';
import { fetchData, Refused } from '../common/requests.ts';
import { storeMembership, tokenFor } from '../common/session.ts';
import { destinationsAfter, type Destination } from './arrival.ts';

/**
 * Enters the membership that a tapped box, notification or push message stands for; the latter two name a screen
 * `inside` its role app as well. The last tap counts; once the screen has closed none does.
 */
export function useEntering(title: string) {
  const { navigate } = useNavigation();
  const [entering, setEntering] = useState<object>();
  const newest = useRef<object>(undefined);
  const open = useMounted();

  const enter = async (tapped: object, body = tapped, inside?: Destination) => {
    const isWanted = () => open.current && newest.current === tapped;
    newest.current = tapped;
    setEntering(tapped);
    try {
      const response = await activate(body);
      if (!isWanted()) return;
      if (response.data?.token) await storeMembership(response);
      for (const stop of destinationsAfter(response, inside)) navigate(...stop);
    } catch (thrown) {
      const failure = asFailure(thrown);
      if (isWanted()) await showFailure(title, failure);
    } finally {
      if (newest.current === tapped) setEntering(undefined);
    }
  };
  return { enter, entering };
}

const activate = (body: object) =>
  orScreen(
    fetchData(SOCIETY_MAKE_ACTIVE_URL, body, {
      role: 'user',
      token: tokenFor(SOCIETY_MAKE_ACTIVE_URL),
      key: newKey(),
    }),
  );

/** A refusal that names a screen is an answer like any other: it opens that screen, and may bring a session. */
export const orScreen = <Result>(asking: Promise<Result>): Promise<Result> =>
  asking.catch(failure => {
    if (failure instanceof Refused && failure.response.route) return failure.response as Result;
    throw failure;
  });
