import { pathFor, type Endpoint } from '../../../protocol/endpoint.ts';
import { browserToken, pushTypes, type PushMessage } from '../../../protocol/push.ts';
import { api_base_url } from '../../../protocol/settings.ts';
import { same } from '../../../protocol/values.ts';
import type { Database } from '../database/database.ts';
import { table, types } from '../database/schema.ts';
import { sql } from '../database/sql.ts';
import { People } from '../society/records.ts';

export type { PushMessage };

/**
 * Messages that browsers may not have received yet. An id is the time in microseconds, so a browser can go on after the
 * last one that it knows even when the database was replaced in between.
 */
const StoredPushes = table(
  'pushes',
  { id: types.id, app_token: types.text, person_id: types.of(People, 'cascade'), message: types.json },
  { indexes: ['app_token', 'person_id'] },
);
const maxPerDevice = 50;
const threeDays = 3 * 24 * 3600;

/**
 * For how many seconds a message waits for a device that is away. "At the gate" and "let them in" are true only for a
 * short while: later they are found in the notifications, with their date.
 */
export const timeToLive = (message: PushMessage) => (isAboutGate(message) ? 15 * 60 : threeDays);

const isAboutGate = ({ type }: PushMessage) => Object.values(pushTypes).some(atGate => same(type, atGate));

const maxAtOnce = 50;

type Listener = (message: PushMessage, person_id: number) => void;

/**
 * Hands a message to the push service of phones. Resolves to true when it was taken, and to false when the service does
 * not know the phone any more.
 */
export type PushSender = (app_token: string, message: PushMessage) => Promise<boolean | undefined>;

/** Carries push messages to the devices on which a person is logged in. A device is identified by its `app_token`. */
export function openPushes(db: Database, now: () => string, sendPush?: PushSender) {
  const listening = new Map<string, Set<Listener>>();
  let last = 0;

  /**
   * Stores a message in the current transaction. Call the returned function after the commit to send it. Whoever sits on the
   * committee and lives there is told as a resident of what they have just done, so the device that `asks` is left out. But
   * a guard may live there, too.
   */
  function add(person_id: number, message: PushMessage, asks = '') {
    const except = isAboutGate(message) ? '' : asks;
    const devices = db.all<{ app_token: string }>`
      select distinct app_token from sessions where person_id = ${person_id} and app_token not in ('', ${except})`;
    const sending = devices.map(({ app_token }) =>
      app_token.startsWith(browserToken) ? store(app_token, person_id, message) : () => sendToPhone(app_token, message),
    );
    return () => sending.forEach(send => send());
  }

  const queue: (() => Promise<void>)[] = [];
  let senders = 0;

  /** Thousands of connections at once would stall the server, so messages queue. A visitor at the gate can't wait. */
  function sendToPhone(app_token: string, message: PushMessage) {
    async function send() {
      try {
        const isTaken = await sendPush?.(app_token, message);
        if (isTaken) keepSignedIn(app_token);
        if (isTaken === false) forget(app_token);
      } catch (error) {
        // The database may be busy or full. The next message finds out again whether the phone is there.
        const reason = (error as Error).message;
        console.error(`The session on a phone of membership ${message.user_id} is as it was: ${reason}`);
      }
    }
    if (isAboutGate(message)) return void send();
    queue.push(send);
    if (senders < maxAtOnce) void workOffQueue();
  }

  async function workOffQueue() {
    senders++;
    while (queue.length) await queue.shift()!();
    senders--;
  }

  function store(app_token: string, person_id: number, message: PushMessage) {
    const id = Math.max(last + 1, Date.now() * 1000);
    last = id;
    db.run`
      delete from pushes where id < ${id - threeDays * 1e6} or id in (
        select id from pushes where app_token = ${app_token} order by id desc limit -1 offset ${maxPerDevice - 1})`;
    db.insert(StoredPushes, { id, app_token, person_id, message: JSON.stringify(message) });
    return () =>
      listening.get(app_token)?.forEach(listener => listener({ ...message, message_id: String(id) }, person_id));
  }

  /** Who only reads what the phone shows uses the app too. Once a month is enough, and spares most pushes a write. */
  const keepSignedIn = (app_token: string) => db.run`
    update sessions set used_at = ${now()}
    where app_token = ${app_token} and membership_id is null and used_at < datetime(${now()}, '-30 days')`;

  const forget = (app_token: string) => db.run`update sessions set app_token = '' where app_token = ${app_token}`;

  /** Drops a browser's stored messages up to the last one that it has heard. */
  const dropHeard = (app_token: string, last_heard: number) =>
    db.run`delete from pushes where app_token = ${app_token} and id <= ${last_heard}`;

  /** Passes on a browser's stored messages, then each new one, until the returned function is called. */
  function listen(app_token: string, listener: Listener) {
    const missed = db.all<{ id: number; person_id: number; message: string }>`
      select id, person_id, message from pushes
      where app_token = ${app_token} and exists (
        select 1 from sessions where sessions.person_id = pushes.person_id and sessions.app_token = pushes.app_token)
      order by id`;
    for (const { id, person_id, message: stored } of missed) {
      const message = JSON.parse(stored);
      if (id / 1e6 + timeToLive(message) > Date.now() / 1e3)
        listener({ ...message, message_id: String(id) }, person_id);
    }
    const listeners = listening.get(app_token) ?? new Set();
    listening.set(app_token, listeners.add(listener));
    return () => {
      if (listeners.delete(listener) && !listeners.size) listening.delete(app_token);
    };
  }

  return { add, dropHeard, listen };
}
export type Pushes = ReturnType<typeof openPushes>;

/** The condition on `memberships` for those whose phone or browser gets pushes: signing out ends that. */
export const hearsPushes = sql`exists (
  select 1 from sessions where sessions.person_id = memberships.person_id and app_token <> '')`;

/** Where a phone fetches the item that a message names, or sends its answer. */
export const alertAddress = (endpoint: Endpoint) => api_base_url + pathFor(endpoint, 'user');

/** Removes an obsolete message that browsers have not received yet. */
export const recall = (db: Database, person_id: number, { type, id }: PushMessage) => db.run`
  delete from pushes where person_id = ${person_id} and message ->> 'type' = ${type} and message ->> 'id' = ${id}`;
