import type { ServerResponse } from 'node:http';
import type { Context } from 'hono';
import { kB, MB, type Content } from '../documents/files.ts';
import { addressOf, type Connection } from './address.ts';
import { openTurns } from './turns.ts';

/** What clients have asked for but not read yet may take this much memory together. */
const maxUnread = 256 * MB;
/** As much of a file waits for each client that reads it slowly. Smaller pieces take SQLite longer to find. */
const pieceSize = 256 * kB;

type Unread = { sender: string; bytes: number; outgoing: ServerResponse };
type Headers = Record<string, string>;

/**
 * Returns the functions that send responses in bounded memory. Whoever reads slowly is served while there is room; then
 * the largest response goes, of the sender who holds the most.
 */
export function openSender() {
  const takeTurn = openTurns();
  const unread = new Set<Unread>();
  const bytesOf = (responses: Iterable<Unread>) => [...responses].reduce((sum, { bytes }) => sum + bytes, 0);

  function cutOffWorst() {
    const bySender = [...Map.groupBy(unread, ({ sender }) => sender).values()];
    const held = bySender.reduce((most, other) => (bytesOf(other) > bytesOf(most) ? other : most));
    const worst = held.reduce((largest, other) => (other.bytes > largest.bytes ? other : largest));
    unread.delete(worst);
    worst.outgoing.destroy();
  }

  function count(connection: Connection = {}, bytes: number) {
    const { incoming, outgoing } = connection;
    // A test may have no connection, and a client may have gone.
    if (!incoming || !outgoing || outgoing.destroyed) return;
    const response = { sender: addressOf(connection), bytes, outgoing: outgoing as ServerResponse };
    unread.add(response);
    outgoing.once('close', () => unread.delete(response));
    while (bytesOf(unread) > maxUnread) cutOffWorst();
  }

  function whole(context: Context, bytes: Uint8Array, headers: Headers) {
    count(context.env, bytes.length);
    return context.body(bytes as Uint8Array<ArrayBuffer>, 200, headers);
  }

  /** For a file, which is fetched piece by piece as fast as the client reads it. */
  function inPieces(context: Context, content: Content, headers: Headers) {
    const { length } = content;
    let at = 0;
    async function pull(controller: ReadableStreamDefaultController<Uint8Array>) {
      await takeTurn(addressOf(context.env));
      const from = at;
      at = Math.min(from + pieceSize, length);
      controller.enqueue(content.subarray(from, at));
      if (at === length) controller.close();
    }
    // What is in memory already is shared by all who read it.
    if (!(content instanceof Uint8Array)) count(context.env, Math.min(length, pieceSize));
    const body = new ReadableStream({ pull }, { highWaterMark: 0 });
    return context.body(body, 200, { ...headers, 'content-length': String(length) });
  }

  return { whole, inPieces };
}
