import { setImmediate } from 'node:timers/promises';

/** Returns a function that runs work of the same name in sequence. */
export function queues() {
  const last = new Map<string, Promise<unknown>>();
  return <Result>(name: string, work: () => Promise<Result>) => {
    const turn = (last.get(name) ?? Promise.resolve()).then(work, work);
    last.set(name, turn);
    return turn.finally(() => {
      if (last.get(name) === turn) last.delete(name);
    });
  };
}

/**
 * Returns a function that resolves when the turn of a client's address has come. Addresses take turns, so whoever asks for
 * much delays only themselves. After each turn the server sends what is ready and frees the memory of what is sent.
 */
export function openTurns() {
  const ofAddress = queues();
  const ofServer = queues();
  return (address: string) => ofAddress(address, () => ofServer('', () => setImmediate()));
}
