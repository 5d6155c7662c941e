import type { Work } from './answer.ts';
import { dailyJob } from './jobs.ts';
import { table, types } from './schema.ts';
import { decrypt, encrypt, fingerprint } from './secrets.ts';

/**
 * The response to each request that came with an idempotency key. A repeated request gets it again and changes nothing.
 * It may hold a token, so it is encrypted with the key, of which only the fingerprint is stored.
 */
const FirstResponses = table(
  'first_responses',
  { key: types.key, response: types.blob, at: types.text },
  { indexes: ['at'] },
);

export function firstResponse({ db }: Pick<Work, 'db'>, key: string): object | undefined {
  const known = db.find(FirstResponses, { key: fingerprint(key) });
  return known && JSON.parse(decrypt(known.response, key));
}

export function rememberResponse({ db, now }: Work, key: string, response: object) {
  db.insert(FirstResponses, { key: fingerprint(key), response: encrypt(JSON.stringify(response), key), at: now });
}

dailyJob('forget old responses', ({ transaction }) => {
  transaction(({ db, now }) => db.run`delete from first_responses where at < datetime(${now}, '-1 day')`);
});
