import { pathFor, type Endpoint } from '../../protocol/endpoint.ts';
import { browserToken, pushTypes, type PushMessage } from '../../protocol/push.ts';
import { api_base_url } from '../../protocol/settings.ts';
import { same } from '../../protocol/values.ts';
import type { Database } from './database.ts';
import { text, integer } from './read.ts';
import { People } from './records.ts';
import { Refusal } from './refusal.ts';
import { table, types } from './schema.ts';

export type { PushMessage };

/**
 * What browsers may not have heard yet. An id is the time in microseconds: a browser goes on after the last one that it
 * knows, also when the server has lost its database in between.
 */
export const StoredPushes = table(
  'pushes',
  { id: types.id, app_token: types.text, person_id: types.of(People, 'cascade'), message: types.json },
  { indexes: ['app_token', 'person_id'] },
);
const max = 50;
const threeDays = 3 * 24 * 3600;

/**
 * For how many seconds a message waits for a device that is away. "At the gate" and "let them in" are true only for a
 * short while: later they stand in the notifications, with their date.
 */
export const timeToLive = ({ type }: PushMessage) =>
  Object.values(pushTypes).some(atGate => same(type, atGate)) ? 15 * 60 : threeDays;

type Listener = (message: PushMessage) => void;

/** Hands a message to the push service of phones. Answers false when the service does not know the phone any more. */
export type PushSender = (app_token: string, message: PushMessage) => Promise<boolean>;

/** Carries push messages to the devices on which a person is logged in. A device is known by its `app_token`. */
export function openPushes(db: Database, sendPush?: PushSender) {
  const listening = new Map<string, Set<Listener>>();
  let last = 0;

  /** Stores a message with the changes that it tells of. Once these are certain, the returned function sends it. */
  function add(person_id: number, message: PushMessage) {
    const devices = db.all<{ app_token: string }>`
      select distinct app_token from sessions where person_id = ${person_id} and app_token <> ''`;
    const sending = devices.map(({ app_token }) =>
      app_token.startsWith(browserToken)
        ? keep(app_token, person_id, message)
        : () => void sendPush?.(app_token, message).then(isKnown => isKnown || forget(app_token)),
    );
    return () => sending.forEach(send => send());
  }

  function keep(app_token: string, person_id: number, message: PushMessage) {
    const id = (last = Math.max(last + 1, Date.now() * 1000));
    db.run`
      delete from pushes where id < ${id - threeDays * 1e6} or id in (
        select id from pushes where app_token = ${app_token} order by id desc limit -1 offset ${max - 1})`;
    db.insert(StoredPushes, { id, app_token, person_id, message: JSON.stringify(message) });
    return () => listening.get(app_token)?.forEach(tell => tell({ ...message, message_id: String(id) }));
  }

  const forget = (app_token: string) => db.run`update sessions set app_token = '' where app_token = ${app_token}`;

  /** Tells a browser what it missed since the message `after`, and then whatever comes, until it is stopped. */
  function listen(app_token: string, tell: Listener, after = 0) {
    db.run`delete from pushes where app_token = ${app_token} and id <= ${after}`;
    const missed = db.all<{ id: number; message: string }>`
      select id, message from pushes
      where app_token = ${app_token} and exists (
        select 1 from sessions where sessions.person_id = pushes.person_id and sessions.app_token = pushes.app_token)
      order by id`;
    for (const { id, message: stored } of missed) {
      const message = JSON.parse(stored);
      if (id / 1e6 + timeToLive(message) > Date.now() / 1e3) tell({ ...message, message_id: String(id) });
    }
    const known = listening.get(app_token) ?? new Set();
    listening.set(app_token, known.add(tell));
    return () => {
      known.delete(tell);
      if (!known.size) listening.delete(app_token);
    };
  }

  /** The answer to a browser that listens: it ends when the browser goes away. */
  function stream(body: Record<string, unknown>) {
    const app_token = text(body.app_token);
    const after = integer(body.after);
    if (!app_token.startsWith(browserToken)) throw new Refusal('Only browsers can listen here.');
    let stop = () => {};
    const lines = new ReadableStream({
      start(controller) {
        const write = (line: string) => controller.enqueue(new TextEncoder().encode(`${line}\n`));
        const quiet = listen(app_token, message => write(JSON.stringify(message)), after);
        // Keeps the connection open on its way, and shows the browser that it still is.
        const beat = setInterval(write, 25_000, '').unref();
        write('');
        stop = () => {
          clearInterval(beat);
          quiet();
        };
      },
      cancel: () => stop(),
    });
    const headers = { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store', 'x-accel-buffering': 'no' };
    return new Response(lines, { headers });
  }

  return { add, listen, stream };
}
export type Pushes = ReturnType<typeof openPushes>;

/** Where a phone fetches the item that a message names, or sends its answer. */
export const alertAddress = (endpoint: Endpoint) => api_base_url + pathFor(endpoint, 'user');

/** Takes back what has lost its sense before a browser heard it. */
export const recall = (db: Database, person_id: number, { type, id }: PushMessage) => db.run`
  delete from pushes where person_id = ${person_id} and message ->> 'type' = ${type} and message ->> 'id' = ${id}`;
