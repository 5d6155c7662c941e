import { useEffect, useEffectEvent } from 'react';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';
import { onMessage, onReturn } from '../platform/push';

/** Calls `listener` with each decision that is pushed while the screen is open. */
export function useDecisions(listener: (decision: PushMessage) => void) {
  const arrived = useEffectEvent(listener);
  useEffect(() => onMessage(message => same(message.type, pushTypes.visitorDecision) && arrived(message)), []);
}

/** Calls `listener` when decisions may have been missed, as during a call to the host. */
export function useOnReturn(listener: () => void) {
  const returned = useEffectEvent(listener);
  useEffect(() => onReturn(() => returned()), []);
}
