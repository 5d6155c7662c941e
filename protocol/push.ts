/**
 * The data of a push message: texts only, as the push services carry them. `id` is its subject (a visitor, an
 * entry of the notifications), `message_id` the message itself.
 */
export type PushMessage = Record<string, string>;

/**
 * The `type` of the messages about a visitor. The request goes to the host, and the decision to the guard who entered the
 * visitor. `visitorSettled` rings nowhere: it takes the question off the host's phones, and the lists of all guards
 * follow.
 */
export const pushTypes = { visitorRequest: 20, visitorDecision: 21, visitorSettled: 26 } as const;

/**
 * A browser has no push service. It posts the `token` of the person's session here, and the response stays open while
 * that session lasts: one message a line, and an empty line now and then. The messages that it has missed (`after`: the
 * last `message_id` that it knows) come first.
 */
export const PUSH_STREAM = '/api/push/stream';

/**
 * A message with a `request_type` rings also while the app is closed: it names an item, which the app fetches from
 * `url`. The item says where the answer of the alert goes (`action_url`).
 */
export type AlertItem = { id: number | string; apartment_id: number | string };
export type AlertAnswer = AlertItem & { event: string };

/** Begins the tokens that browsers make for themselves. Firebase makes those of phones. */
export const browserToken = 'web-';
