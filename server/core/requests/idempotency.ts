import { table, types } from '../database/schema.ts';
import { UploadedFile } from '../documents/files.ts';
import { Refusal } from '../refusal.ts';
import { decrypt, encrypt, fingerprint, newToken } from '../secrets.ts';
import type { Handler, Work } from './answer.ts';
import type { Body } from './body.ts';
import { dailyJob } from './jobs.ts';

/**
 * The response to each request that came with an idempotency key. A repeated request gets it again and changes nothing.
 * The response may hold a token and the request's digest would let a password be guessed, so both are encrypted with the
 * key, of which only the fingerprint is stored.
 */
const FirstResponses = table(
  'first_responses',
  { key: types.key, response: types.blob, mismatches: types.integer, at: types.text },
  { indexes: ['at'] },
);

/** Without this limit, a known key would let passwords be tried past the limits of the login. */
const maxMismatches = 5;

/** `key` is unique to the endpoint and the session, `digest` to the request's fields. */
export type Idempotency = { key: string; digest: () => string };

/** Takes the token's place in keys without a session. It is never stored, so such a key is forgotten by a restart. */
const processSecret = newToken();

/** The client's key may be easy to guess, so a secret that the database does not hold is added to it. */
export function idempotencyOf(sentKey: string, { path, session }: Handler, body: Body): Idempotency {
  const secret = session === 'anyone' ? processSecret : String(body.token);
  // Computed on demand, so that a large body without a session does not cost it.
  let digest: string | undefined;
  return {
    key: `${sentKey} ${path} ${secret}`,
    digest: () => (digest ??= fingerprint(JSON.stringify(body, canonical))),
  };
}

/** A file counts by its content, and the order of fields does not count. */
function canonical(_name: string, value: unknown) {
  if (value instanceof UploadedFile) return { file: fingerprint(value.bytes) };
  if (!value || typeof value !== 'object' || Array.isArray(value)) return value;
  return Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)));
}

/** The response to send for a key that was used before: the first one, or a refusal if the fields differ. */
export function firstResponse({ db }: Pick<Work, 'db'>, { key, digest }: Idempotency): object | undefined {
  const known = db.find(FirstResponses, { key: fingerprint(key) });
  if (!known) return;
  const first: { digest: string; response: object } = JSON.parse(decrypt(known.response, key));
  if (known.mismatches < maxMismatches) {
    if (first.digest === digest()) return first.response;
    db.run`update first_responses set mismatches = mismatches + 1 where key = ${known.key}`;
  }
  const message = 'What you sent before has arrived after all. Please look at it before you save this too.';
  return new Refusal(message, { is_outdated: 1 }).response;
}

export function rememberResponse({ db, now }: Work, { key, digest }: Idempotency, response: object) {
  const encrypted = encrypt(JSON.stringify({ digest: digest(), response }), key);
  db.insert(FirstResponses, { key: fingerprint(key), response: encrypted, at: now });
}

dailyJob('forget old responses', ({ transaction }) => {
  transaction(({ db, now }) => db.run`delete from first_responses where at < datetime(${now}, '-1 day')`);
});
