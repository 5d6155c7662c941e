import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';
import { onMessage } from '../platform/push';

/** Calls `listener` with each decision that is pushed while the screen is open. */
export function useDecisions(listener: (decision: PushMessage) => void) {
  const arrived = useEffectEvent(listener);
  useEffect(() => onMessage(message => same(message.type, pushTypes.visitorDecision) && arrived(message)), []);
}

/** Calls `listener` when the app is in front again, as after a call to the host. A phone passes on no pushes meanwhile. */
export function useOnReturn(listener: () => void) {
  const returned = useEffectEvent(listener);
  useEffect(() => {
    const changes = AppState.addEventListener('change', state => state === 'active' && returned());
    return () => changes.remove();
  }, []);
}
