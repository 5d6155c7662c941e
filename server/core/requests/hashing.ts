import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { queues } from './turns.ts';

/** A password as it is stored: "salt.hash". Without a salt it gets a new one. */
export type Hash = (password: string, salt?: string) => string;

const cost = { N: 2 ** 14, r: 8, p: 1 };
const newSalt = () => randomBytes(16).toString('base64url');
const stored = (salt: string, hash: Buffer) => `${salt}.${hash.toString('base64url')}`;

/** Blocks the server, so it is for demo and test data only. A handler uses the `hash` of its call. */
export const hashSync: Hash = (password, salt = newSalt()) =>
  stored(salt, scryptSync(password, Buffer.from(salt, 'base64url'), 32, cost));

const hashAsync = (password: string, salt: string) =>
  new Promise<string>((resolve, reject) =>
    scrypt(password, Buffer.from(salt, 'base64url'), 32, cost, (failure, hash) =>
      failure ? reject(failure) : resolve(stored(salt, hash)),
    ),
  );

/** Takes as long without a stored hash, so that the timing does not reveal who has an account. */
export function isPassword(hash: Hash, typed: unknown, storedHash = '') {
  const found = hash(typeof typed === 'string' ? typed : '', storedHash.split('.')[0]);
  return found.length === storedHash.length && timingSafeEqual(Buffer.from(found), Buffer.from(storedHash));
}

/**
 * Hashing is slow on purpose and must not block other requests. So a transaction that needs a hash is rolled back, the
 * hash is computed on another thread, and the transaction runs again. Hashes are computed one at a time and addresses
 * take turns: a flood of logins delays only its sender, and each login sees the attempts that were counted before it.
 */
export function openHashing() {
  const ofAddress = queues();
  const ofServer = queues();

  return async function withHashes<Result>(address: string, transaction: (hash: Hash) => Result): Promise<Result> {
    const made = new Map<string, string>();
    let ownSalt: string | undefined;
    const hash: Hash = (password, salt = (ownSalt ??= newSalt())) => {
      const key = `${salt}.${password}`;
      if (!made.has(key)) throw new HashNeeded(async () => made.set(key, await hashAsync(password, salt)));
      return made.get(key)!;
    };
    const attempt = (): Result | HashNeeded => {
      try {
        return transaction(hash);
      } catch (thrown) {
        if (thrown instanceof HashNeeded) return thrown;
        throw thrown;
      }
    };

    const first = attempt();
    if (!(first instanceof HashNeeded)) return first;
    return ofAddress(address, async () => {
      let result = attempt();
      while (result instanceof HashNeeded) {
        await ofServer('', result.make);
        result = attempt();
      }
      return result;
    });
  };
}

class HashNeeded {
  readonly make: () => Promise<unknown>;
  constructor(make: () => Promise<unknown>) {
    this.make = make;
  }
}
