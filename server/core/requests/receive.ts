import { kB, MB } from '../documents/files.ts';
import { Refusal } from '../refusal.ts';
import { openTurns } from './turns.ts';

/** What the bodies that are still arriving may take together. */
const maxBuffered = 64 * MB;
/** Senders who hold less than this count as equal, so that among them age decides. */
const modestShare = 512 * kB;
/** What an open request and each chunk of it cost besides their bytes. */
const requestCost = 32 * kB;
const chunkCost = 256;
const maxSilence = 20_000;
/** A sender that is cut off never sees the response, so a body that is too large is read and dropped up to here. */
const maxDropped = 200 * MB;

type Arriving = { sender: string; chunks: Uint8Array[]; cost: number; refuse: (message: string) => void };

/**
 * Returns the function that collects request bodies in bounded memory. A session is only known once its body is
 * complete, so nobody is turned away when memory is short: the oldest body of the sender who holds the most has to go.
 */
export function openReceiver() {
  const takeTurn = openTurns();
  const arriving = new Set<Arriving>();
  const heldBy = new Map<string, number>();
  let buffered = 0;

  function setCost(body: Arriving, cost: number) {
    const held = (heldBy.get(body.sender) ?? 0) + cost - body.cost;
    if (held) heldBy.set(body.sender, held);
    else heldBy.delete(body.sender);
    buffered += cost - body.cost;
    body.cost = cost;
  }

  function release(body: Arriving) {
    arriving.delete(body);
    body.chunks = [];
    setCost(body, 0);
  }

  function makeRoom() {
    const shareOf = ({ sender }: Arriving) => Math.max(heldBy.get(sender) ?? 0, modestShare);
    while (buffered > maxBuffered)
      [...arriving]
        .reduce((worst, body) => (shareOf(body) > shareOf(worst) ? body : worst))
        .refuse('The server is busy. Please try again in a moment.');
  }

  /** Resolves to undefined for a body of more than `maxBytes`. */
  return function receive(request: Request, sender: string, maxBytes: number): Promise<Buffer | undefined> {
    const { promise, resolve, reject } = Promise.withResolvers<Buffer | undefined>();
    const refuse = (message: string) => {
      release(body);
      reject(new Refusal(message));
    };
    const body: Arriving = { sender, chunks: [], cost: 0, refuse };
    const startTimer = () => setTimeout(refuse, maxSilence, 'The request did not arrive completely. Please try again.');
    let silence = startTimer();

    async function collect() {
      let size = 0;
      let count = 0;
      // Cancelling the stream would close the connection before the response is sent.
      for await (const chunk of request.body?.values({ preventCancel: true }) ?? []) {
        if (!arriving.has(body)) return;
        clearTimeout(silence);
        silence = startTimer();
        size += chunk.length;
        count++;
        const cost = size + count * chunkCost;
        if (cost > maxDropped) return resolve(undefined);
        if (size > maxBytes) body.chunks = [];
        else body.chunks.push(chunk);
        setCost(body, requestCost + (size > maxBytes ? 0 : cost));
        makeRoom();
      }
      clearTimeout(silence);
      // Until its turn a whole body still counts, and can be refused.
      await takeTurn(sender);
      resolve(size > maxBytes ? undefined : Buffer.concat(body.chunks));
    }

    arriving.add(body);
    setCost(body, requestCost);
    makeRoom();
    collect().catch(() => refuse('The connection was lost.'));
    return promise.finally(() => {
      clearTimeout(silence);
      release(body);
    });
  };
}
