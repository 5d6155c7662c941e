import { browserToken } from '../../../protocol/push.ts';
import type { Database } from '../database/database.ts';
import type { Pushes } from '../messages/push.ts';
import { Refusal } from '../refusal.ts';
import { fingerprint } from '../secrets.ts';
import type { Body } from './body.ts';
import type { Transact } from './jobs.ts';
import { integer } from './read.ts';
import { findPerson, noSession, Sessions } from './sessions.ts';

/** A browser has one stream, but the server may not have noticed yet that its earlier ones are dead. */
const maxPerSession = 3;
/** A family shares one login. */
const maxPerPerson = 30;
/** More than are stored for a device. A browser that falls further behind is disconnected. */
const maxUnreadLines = 100;

const headers = { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store', 'x-accel-buffering': 'no' };

/** Streams push messages to signed-in browsers, see `PUSH_STREAM`. */
export function openPushStreams(db: Database, transaction: Transact, pushes: Pushes) {
  /** By person, oldest first: the functions that end their streams, each with its session. */
  const streams = new Map<number, Map<() => void, string>>();

  function open(body: Body): Response {
    const after = integer(body.after, 'The last message');
    if (!transaction(work => findPerson(work, body.token))) noSession();
    const { token, person_id, app_token } = db.find(Sessions, { token: fingerprint(String(body.token)) })!;
    if (!app_token.startsWith(browserToken)) throw new Refusal('Only browsers can listen here.');
    // Before the stream is there: on a full disk this fails, and would leave the stream behind.
    pushes.dropHeard(app_token, after);

    let controller!: ReadableStreamDefaultController;
    // A query may fail before it listens. Then the heartbeat ends the stream, which must not end the server.
    let stopListening = () => {};
    const lines = new ReadableStream({ start: given => void (controller = given), cancel: () => void release() });
    const ofPerson = streams.get(person_id) ?? new Map<() => void, string>();
    streams.set(person_id, ofPerson.set(end, token));

    function isSignedIn() {
      try {
        return !!db.find(Sessions, { token, app_token });
      } catch (error) {
        // Thrown by the heartbeat, it would end the server. The browser opens another stream.
        console.error('A session could not be checked.', error);
        return false;
      }
    }

    function write(line: string) {
      if (!isSignedIn() || controller.desiredSize! < -maxUnreadLines) end();
      if (ofPerson.has(end)) controller.enqueue(Buffer.from(`${line}\n`));
    }

    function release() {
      clearInterval(heartbeat);
      stopListening();
      const wasOpen = ofPerson.delete(end);
      if (wasOpen && !ofPerson.size) streams.delete(person_id);
      return wasOpen;
    }

    function end() {
      if (release()) controller.close();
    }

    // Keeps proxies from closing the connection, and shows the browser that it is alive.
    const heartbeat = setInterval(write, 25_000, '').unref();
    stopListening = pushes.listen(app_token, (message, to) => write(to === person_id ? JSON.stringify(message) : ''));
    write('');
    const ofSession = [...ofPerson.keys()].filter(one => ofPerson.get(one) === token);
    if (ofSession.length > maxPerSession) ofSession[0]();
    if (ofPerson.size > maxPerPerson) [...ofPerson.keys()][0]();
    return new Response(lines, { headers });
  }

  return { open, endAll: () => streams.forEach(ofPerson => ofPerson.forEach((_, end) => end())) };
}
