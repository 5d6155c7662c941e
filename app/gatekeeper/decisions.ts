import { useEffect, useEffectEvent } from 'react';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';
import { onMessage } from '../platform/push';

/** Calls `listener` with each decision that is pushed while the screen is open. */
export function useDecisions(listener: (decision: PushMessage) => void) {
  const arrived = useEffectEvent(listener);
  useEffect(() => onMessage(message => same(message.type, pushTypes.visitorDecision) && arrived(message)), []);
}
