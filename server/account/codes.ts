import type { PhoneNumber } from '../../protocol/account/login.ts';
import { table, types } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import type { Call } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { phone } from '../core/requests/read.ts';
import { fingerprint, newCode } from '../core/secrets.ts';

/** One-time codes: each for one purpose, for ten minutes, five tries and one use. */
const Codes = table('codes', { purpose: types.key, code: types.text, tries: types.integer, at: types.text });

const validMinutes = 10;

const sentCodes: Limit = { name: 'sent codes', minutes: 60, perAccountAndAddress: 5, perAccount: 30, perAddress: 600 };
/** By the day: a code alone opens an account, and so many guesses every hour would find one within a few years. */
const wrongCodes: Limit = {
  name: 'wrong codes',
  minutes: 24 * 60,
  perAccountAndAddress: 10,
  perAccount: 50,
  perAddress: 100,
};

/** What a code is for, and the number that it goes to. */
export type Purpose = {
  kind: 'login' | 'number' | 'reset';
  number: PhoneNumber;
  /**
   * Part of the code's fingerprint, and not in the database. There are only a million codes,
   * so without it whoever reads the database could try them all.
   */
  secret: string;
};

/** The text says what its code does, so that nobody is talked into passing on a reset's code as a harmless one. */
const uses = { login: 'log in', number: 'link this number to an account', reset: 'reset your password' };

export const dialled = ({ country_code_1, contact }: PhoneNumber) => `+${country_code_1}${contact}`;
/** Each kind has its own counts, so that strangers who register a number don't block its owner's logins. */
const accountOf = ({ kind, number }: Purpose) => `${kind} ${dialled(number)}`;
const fingerprintOf = (purpose: Purpose, code = '') => fingerprint(`${accountOf(purpose)} ${purpose.secret} ${code}`);

/**
 * Sends a new code, which replaces the one before. Returns a Refusal if too many were sent. With
 * `to` null all happens but the sending, so that nobody can tell a number without an account.
 */
export function sendCode(call: Call, purpose: Purpose, to: PhoneNumber | null = purpose.number): Refusal | undefined {
  if (isOverLimit(call, sentCodes, accountOf(purpose)))
    return new Refusal('We have sent several codes already. Please try again in an hour.');
  countAttempt(call, sentCodes, accountOf(purpose));
  const code = newCode();
  call.db.run`
    insert or replace into codes (purpose, code, at)
    values (${fingerprintOf(purpose)}, ${fingerprintOf(purpose, code)}, ${call.now})`;
  const text = `${code} is your Orvella code to ${uses[purpose.kind]}. It is valid for ten minutes. Please tell it to nobody.`;
  if (to) call.send({ to: dialled(to), subject: 'Your Orvella code', text, validMinutes });
}

/** The code that was sent for a purpose, as long as it can be used. */
export function openCode({ db, now }: Call, purpose: Purpose) {
  db.run`delete from codes where at <= datetime(${now}, ${`-${validMinutes} minutes`}) or tries >= 5`;
  return db.find(Codes, { purpose: fingerprintOf(purpose) });
}

/**
 * Uses up the code, unless it is to be kept for a further step, or returns what is wrong with it. Return that Refusal:
 * thrown, the try would not count.
 */
export function checkCode(call: Call, purpose: Purpose, typed: unknown, { keep = false } = {}): Refusal | undefined {
  const code = phone(typed, 'OTP');
  if (!code) return new Refusal('Please enter the code that we have sent you.');
  const sent = openCode(call, purpose);
  if (!sent) return new Refusal('This code is no longer valid. Please ask for a new one.');
  if (isOverLimit(call, wrongCodes, accountOf(purpose)))
    return new Refusal('There were too many wrong codes. Please try again tomorrow.');
  if (sent.code !== fingerprintOf(purpose, code)) {
    call.db.run`update codes set tries = tries + 1 where purpose = ${sent.purpose}`;
    countAttempt(call, wrongCodes, accountOf(purpose));
    return new Refusal('This code is wrong. Please check it and try again.');
  }
  if (!keep) call.db.run`delete from codes where purpose = ${sent.purpose}`;
}
