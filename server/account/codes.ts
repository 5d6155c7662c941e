import type { Call } from '../core/answer.ts';
import { countAttempt, isOverLimit } from '../core/attempts.ts';
import { phone } from '../core/read.ts';
import type { Person } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { table, types } from '../core/schema.ts';
import { fingerprint, newCode } from '../core/secrets.ts';

/** One-time codes: each for one purpose, for ten minutes, five tries and one use. */
export const Codes = table('codes', { purpose: types.key, code: types.text, tries: types.integer, at: types.text });

export type PhoneNumber = Pick<Person, 'country_code_1' | 'contact'>;
/**
 * There are only a million codes, so a code is fingerprinted together with a `secret` of the phone that waits for it: who
 * reads the database can't try them out.
 */
export type Purpose = readonly [kind: 'login' | 'number', secret: string];

/** Sends a new code, which takes the place of the one before. Answers why it does not, if so. */
export function sendCode(call: Call, purpose: Purpose, { country_code_1, contact }: PhoneNumber): Refusal | undefined {
  const { db, now, send } = call;
  const to = `+${country_code_1}${contact}`;
  const sent = `${purpose[0]} code to ${to}`;
  if (isOverLimit(call, sent, 5, 60))
    return new Refusal('We have sent several codes to this number already. Please try again in an hour.');
  countAttempt(call, sent);
  const code = newCode();
  db.run`
    insert or replace into codes (purpose, code, at)
    values (${fingerprint(purpose.join())}, ${fingerprint(purpose.join() + code)}, ${now})`;
  const text = `${code} is your Orvella code. It is valid for ten minutes. Please tell it to nobody.`;
  send({ to, subject: 'Your Orvella code', text });
}

/** Whether a code that was sent can still be used. Those that are too old are thrown away. */
export function hasCode({ db, now }: Call, purpose: Purpose): boolean {
  db.run`delete from codes where at <= datetime(${now}, '-10 minutes')`;
  return Boolean(db.one`select 1 from codes where purpose = ${fingerprint(purpose.join())} and tries < 5`);
}

/** Uses up the code. Answers what is wrong with it, to be returned: thrown, the try would not count. */
export function checkCode(call: Call, purpose: Purpose, typed: unknown): Refusal | undefined {
  const code = phone(typed, 'OTP');
  if (!code) return new Refusal('Please enter the code that we have sent you.');
  if (!hasCode(call, purpose)) return new Refusal('This code is no longer valid. Please ask for a new one.');
  const key = fingerprint(purpose.join());
  const sent = call.db.value<string>`update codes set tries = tries + 1 where purpose = ${key} returning code`!;
  if (sent !== fingerprint(purpose.join() + code))
    return new Refusal('This code is wrong. Please check it and try again.');
  call.db.run`delete from codes where purpose = ${key}`;
}
