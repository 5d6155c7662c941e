import { Refusal } from '../refusal.ts';
import type { Person } from '../society/records.ts';
import type { Call, PersonCall } from './answer.ts';
import { countAttempt, isOverLimit, type Limit } from './attempts.ts';
import { isPassword } from './hashing.ts';

export const wrongLogins: Limit = {
  name: 'wrong logins',
  minutes: 15,
  perAccountAndAddress: 10,
  perAccount: 100,
  perAddress: 300,
};
/** Counted apart from logins, so that nobody without a session can use these up. */
const wrongConfirmations: Limit = { ...wrongLogins, name: 'wrong confirmations', perAccount: 10 };

/** Somebody whose password may be meant. A name that nobody has is treated alike, so that it can't be told apart. */
type Candidate = { id: number | string; password?: string };

/** Returns the candidate whose password the request holds. It counts as a wrong try for each that it doesn't fit. */
export function passwordOwner<One extends Candidate>(
  call: Call<{ password?: string }>,
  candidates: One[],
  limit = wrongLogins,
): One | undefined {
  const open = candidates.filter(({ id }) => !isOverLimit(call, limit, id));
  const tooMany = 'There were too many wrong tries. Please wait 15 minutes and try again.';
  if (!open.length) throw new Refusal(tooMany);
  const owner = open.find(({ password }) => isPassword(call.hash, call.body.password, password));
  const missed = owner ? open.slice(0, open.indexOf(owner)) : open;
  countAttempt(call, limit, ...missed.map(({ id }) => id));
  return owner;
}

/** Runs `action`, which can't be undone, if the person has entered their password once more. */
export const checkPassword = <Result>(
  call: PersonCall<{ password?: string }>,
  action: () => Result,
): Result | Refusal =>
  passwordOwner<Person>(call, [call.person], wrongConfirmations)
    ? action()
    : new Refusal('This password is not right. Please try again.');

/** Reads a password that is being chosen. It stays as it was typed, with its blanks. */
export function newPassword(typed: unknown): string {
  if (typeof typed !== 'string' || typed.length < 8) throw new Refusal('Password must have at least 8 characters.');
  return typed;
}
