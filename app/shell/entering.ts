import { useRef, useState } from 'react';
import { SOCIETY_MAKE_ACTIVE_URL } from '../../protocol/account/memberships.ts';
import { newKey } from '../common/keys.ts';
import { asFailure, startOver, tellFailure, useOpen } from '../common/loading.ts';
import { useNavigation } from '../common/navigation.tsx';
import { fetchData, Refused } from '../common/requests.ts';
import { keepMembership, tokenFor } from '../common/session.ts';
import { stopsAfter, type Stop } from './arrival.ts';

/**
 * Enters the membership that a tapped box, notification or push message stands for; the latter two name a screen
 * `inside` its role app as well. The last tap counts; once the screen has closed none does.
 */
export function useEntering(title: string) {
  const { navigate } = useNavigation();
  const [entering, setEntering] = useState<object>();
  const newest = useRef<object>(undefined);
  const open = useOpen();

  const enter = async (tapped: object, ask = tapped, inside?: Stop) => {
    const isWanted = () => open.current && newest.current === tapped;
    newest.current = tapped;
    setEntering(tapped);
    try {
      const told = await activate(ask);
      if (!isWanted()) return;
      if (told.data?.token) await keepMembership(told);
      for (const stop of stopsAfter(told, inside)) navigate(...stop);
    } catch (thrown) {
      const failure = asFailure(thrown);
      if (!isWanted()) return;
      if (failure instanceof Refused && failure.sessionEnded) await startOver();
      else await tellFailure(title, failure);
    } finally {
      if (newest.current === tapped) setEntering(undefined);
    }
  };
  return { enter, entering };
}

const activate = (ask: object) =>
  orScreen(
    fetchData(SOCIETY_MAKE_ACTIVE_URL, ask, {
      role: 'user',
      token: tokenFor(SOCIETY_MAKE_ACTIVE_URL),
      key: newKey(),
    }),
  );

/** A refusal that names a screen is an answer like any other: it opens that screen, and may bring a session. */
export const orScreen = <Told>(asking: Promise<Told>): Promise<Told> =>
  asking.catch(failure => {
    if (failure instanceof Refused && failure.answer.route) return failure.answer as Told;
    throw failure;
  });
