import { setTimeout } from 'node:timers/promises';
import { queues } from './turns.ts';

/** Whoever has used up the share waits so many times as long as each further request took. */
const rest = 10;
const longestWait = 30_000;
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
  const shares = new Map<number | undefined, Share>();
  const ofPerson = queues();
  const excess = ({ forgivenAt }: Share) => forgivenAt - performance.now() - share * rest;

  /** Does work for which all others have to wait, and counts how long it took. */
  function measured<Result>(person_id: number | undefined, work: () => Result): Result {
    const began = performance.now();
    try {
      return work();
    } finally {
      const now = performance.now();
      const used = shares.get(person_id) ?? { forgivenAt: 0, waiting: 0 };
      const forgivenAt = Math.max(used.forgivenAt, now) + (now - began) * rest;
      used.forgivenAt = Math.min(forgivenAt, now + share * rest + longestWait);
      if (person_id) shares.set(person_id, used);
    }
  }

  async function inTurn<Result>(person_id: number | undefined, work: () => Promise<Result>): Promise<Result> {
    const used = shares.get(person_id);
    if (!used || excess(used) <= 0) return work();
    if (used.waiting === maxWaiting) throw new Unanswered();
    used.waiting++;
    return ofPerson(String(person_id), async () => {
      await setTimeout(Math.max(0, excess(used)));
      used.waiting--;
      return work();
    });
  }

  return { measured, inTurn };
}
