import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';

/** A password as it is stored: "salt.hash". Without a salt it gets a new one. */
export type Hash = (password: string, salt?: string) => string;

const cost = { N: 2 ** 14, r: 8, p: 1 };
const newSalt = () => randomBytes(16).toString('base64url');
const stored = (salt: string, hash: Buffer) => `${salt}.${hash.toString('base64url')}`;

/** Holds everything else up, so it is for scenarios only. A handler has the `hash` of its call. */
export const hashSync: Hash = (password, salt = newSalt()) =>
  stored(salt, scryptSync(password, Buffer.from(salt, 'base64url'), 32, cost));

const hashAsync = (password: string, salt: string) =>
  new Promise<string>((resolve, reject) =>
    scrypt(password, Buffer.from(salt, 'base64url'), 32, cost, (failure, hash) =>
      failure ? reject(failure) : resolve(stored(salt, hash)),
    ),
  );

/** Takes as long where nothing is stored, so that the time does not tell who has an account. */
export function isPassword(hash: Hash, typed: unknown, kept = '') {
  const found = hash(typeof typed === 'string' ? typed : '', kept.split('.')[0]);
  return found.length === kept.length && timingSafeEqual(Buffer.from(found), Buffer.from(kept));
}

/**
 * A hash is slow on purpose, and nobody else's request shall wait for it. So a transaction that needs one is broken off,
 * the hash is made on another thread, and the transaction runs anew. Hashes are made one at a time, and addresses take
 * turns: a flood of logins holds up its sender alone, and each of them meets the limits that those before it used up.
 */
export function openHashing() {
  const ofAddress = queues();
  const ofServer = queues();

  return async function withHashes<Result>(address: string, transaction: (hash: Hash) => Result): Promise<Result> {
    const made = new Map<string, string>();
    let ownSalt: string | undefined;
    const hash: Hash = (password, salt = (ownSalt ??= newSalt())) => {
      const key = `${salt}.${password}`;
      if (!made.has(key)) throw new Unhashed(async () => made.set(key, await hashAsync(password, salt)));
      return made.get(key)!;
    };
    const attempt = (): Result | Unhashed => {
      try {
        return transaction(hash);
      } catch (thrown) {
        if (thrown instanceof Unhashed) return thrown;
        throw thrown;
      }
    };

    const first = attempt();
    if (!(first instanceof Unhashed)) return first;
    return ofAddress(address, async () => {
      for (let result = attempt(); ; result = attempt()) {
        if (!(result instanceof Unhashed)) return result;
        await ofServer('', result.make);
      }
    });
  };
}

class Unhashed {
  readonly make: () => Promise<unknown>;
  constructor(make: () => Promise<unknown>) {
    this.make = make;
  }
}

/** Work of the same name is done one after the other. */
function queues() {
  const last = new Map<string, Promise<unknown>>();
  return <Result>(name: string, work: () => Promise<Result>) => {
    const turn = (last.get(name) ?? Promise.resolve()).then(work, work);
    last.set(name, turn);
    return turn.finally(() => last.get(name) === turn && last.delete(name));
  };
}
