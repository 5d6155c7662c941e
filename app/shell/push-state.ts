import { pushTypes, type PushMessage } from '../../protocol/push.ts';
import { same } from '../../protocol/values.ts';

/** What the messages that arrive while the app is open have left to show. */
export type Pushes = {
  /** Visitors who wait for this person's decision, the first one first. */
  requests: PushMessage[];
  /** What else was told. */
  messages: PushMessage[];
  /** Which of the two lists is shown. */
  front?: 'requests' | 'messages';
};

export type Push =
  { event: 'arrived' | 'removed'; message: PushMessage } | { event: 'decided'; id: string } | { event: 'closed' };

export const noPushes: Pushes = { requests: [], messages: [] };

const { visitorRequest, visitorDecision } = pushTypes;

/**
 * The newest request or decision comes to the front. A further request waits behind the one that is being decided, so
 * that no tap ever meets another visitor than the one that was read; whatever is closed shows the requests again that
 * still wait.
 */
export function nextPushes(state: Pushes, push: Push): Pushes {
  const { requests, messages } = state;
  switch (push.event) {
    case 'arrived':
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

/** Ids belong to what a message tells of: a visitor and a notice may have the same one. */
const isSame = (one: PushMessage) => (other: PushMessage) => same(one.id, other.id) && same(one.type, other.type);
const joined = (list: PushMessage[], message: PushMessage) => (list.some(isSame(message)) ? list : [...list, message]);
const without = (list: PushMessage[], message: PushMessage) => list.filter(other => !isSame(message)(other));

const settled = (state: Pushes): Pushes =>
  state.front && !state[state.front].length
    ? { ...state, front: state.requests.length ? 'requests' : undefined }
    : state;
