import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';

/** The messages that arrived while the app was open and are still to be shown. */
export type Pushes = {
  /** Visitors who wait for this person's decision, oldest first. */
  requests: PushMessage[];
  /** All other messages. */
  messages: PushMessage[];
  /** Which of the two lists is shown. */
  front?: 'requests' | 'messages';
};

export type Push =
  { event: 'arrived' | 'removed'; message: PushMessage } | { event: 'decided'; id: string } | { event: 'closed' };

export const noPushes: Pushes = { requests: [], messages: [] };

const { visitorRequest, visitorDecision, visitorSettled } = pushTypes;

/**
 * A new request or decision brings its list to the front. A second request queues behind the one that is shown, so that
 * a tap never decides on the wrong visitor. Closing a list shows the requests that are still waiting.
 */
export function nextPushes(state: Pushes, push: Push): Pushes {
  const { requests, messages } = state;
  switch (push.event) {
    case 'arrived':
      if (same(push.message.type, visitorSettled)) return nextPushes(state, { event: 'decided', id: push.message.id });
      if (same(push.message.type, visitorRequest))
        return { ...state, requests: joined(requests, push.message), front: 'requests' };
      return {
        ...state,
        messages: joined(messages, push.message),
        front: same(push.message.type, visitorDecision) ? 'messages' : state.front,
      };
    case 'decided':
      return settled({ ...state, requests: requests.filter(({ id }) => !same(id, push.id)) });
    case 'removed':
      return settled({ ...state, messages: without(messages, push.message) });
    case 'closed':
      return settled({ ...state, messages: [], requests: state.front === 'requests' ? requests.slice(1) : requests });
  }
}

/** The id is that of the message's subject, so a visitor and a notice may have the same one. */
const isSame = (one: PushMessage) => (other: PushMessage) => same(one.id, other.id) && same(one.type, other.type);
const joined = (list: PushMessage[], message: PushMessage) => (list.some(isSame(message)) ? list : [...list, message]);
const without = (list: PushMessage[], message: PushMessage) => list.filter(other => !isSame(message)(other));

const settled = (state: Pushes): Pushes =>
  state.front && !state[state.front].length
    ? { ...state, front: state.requests.length ? 'requests' : undefined }
    : state;
