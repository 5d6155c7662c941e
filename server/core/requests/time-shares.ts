import { setTimeout } from 'node:timers/promises';
import { queues } from './turns.ts';

/** Whoever has used up the share waits so many times as long as each further request took, and at most half a minute. */
const [rest, longestWait] = [10, 30_000];
/** They take memory, with their files. */
const maxWaiting = 10;

/** It gets no response that the app can read. So the app asks again with the same key, as an earlier try may still wait. */
export class Unanswered extends Error {}

/** `forgivenAt` is when a person's requests count no more, on a clock that nobody sets. */
type Share = { forgivenAt: number; waiting: number };

/**
 * Requests run one after the other, so slow ones hold up everybody. One person may take `share` milliseconds at once, and
 * beyond them a tenth of the server's time.
 */
export function openTimeShares(share = 30_000) {
  const shares = new Map<number, Share>();
  const ofPerson = queues();
  const excess = ({ forgivenAt }: Share) => forgivenAt - performance.now() - share * rest;

  /** Notes for how many milliseconds all others had to wait for this person. */
  function count(person_id: number, took: number) {
    const now = performance.now();
    const used = shares.get(person_id) ?? { forgivenAt: 0, waiting: 0 };
    used.forgivenAt = Math.min(Math.max(used.forgivenAt, now) + took * rest, now + share * rest + longestWait);
    // The newest are last, so the first is the first to be forgotten.
    shares.delete(person_id);
    shares.set(person_id, used);
    const [[first, { forgivenAt }]] = shares;
    if (forgivenAt < now) shares.delete(first);
  }

  async function inTurn<Result>(person_id: number | undefined, work: () => Promise<Result>): Promise<Result> {
    const used = shares.get(person_id ?? 0);
    if (!used || excess(used) <= 0) return work();
    if (used.waiting === maxWaiting) throw new Unanswered();
    used.waiting++;
    return ofPerson(String(person_id), async () => {
      await setTimeout(Math.max(0, excess(used)));
      used.waiting--;
      return work();
    });
  }

  return { count, inTurn };
}
