import { useEffect, useEffectEvent } from 'react';
import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { VISITOR_DETAILS_URL } from '../../protocol/security/visitors.ts';
import { same } from '../../protocol/values.ts';
import { recordNews } from '../common/requests/changes.ts';
import { asFailure } from '../common/requests/loading.ts';
import { fetchData } from '../common/requests/requests.ts';
import { tokenFor } from '../common/requests/session.ts';
import { onMessage, onReturn } from '../platform/push';

/** Calls `listener` with each decision that is pushed while the screen is open. */
export function useDecisions(listener: (decision: PushMessage) => void) {
  const arrived = useEffectEvent(listener);
  useEffect(() => onMessage(message => same(message.type, pushTypes.visitorDecision) && arrived(message)), []);
}

/** A decision that is pushed stands in a window until the guard closes it, so it counts as read. */
export function useSeenDecisions() {
  useDecisions(({ id }) => {
    const token = tokenFor(VISITOR_DETAILS_URL);
    const details = fetchData(VISITOR_DETAILS_URL, { id: Number(id) }, { role: 'visitor', token });
    void details.then(recordNews, asFailure);
  });
}

/** Calls `listener` when decisions may have been missed, as during a call to the host. */
export function useOnReturn(listener: () => void) {
  const returned = useEffectEvent(listener);
  useEffect(() => onReturn(() => returned()), []);
}
