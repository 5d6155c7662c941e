import type { Call, MemberCall } from './answer.ts';
import { countAttempt, isOverLimit } from './attempts.ts';
import { isPassword } from './hashing.ts';
import type { Person } from './records.ts';
import { Refusal } from './refusal.ts';

/** Which of these people the request's password belongs to. Wrong tries are limited for `whose` and for the address. */
export function passwordOwner(call: Call<{ password?: string }>, people: Person[], whose: number | string) {
  const tries = [`password of ${whose}`, `password from ${call.address}`];
  if (isOverLimit(call, tries[0], 10, 15) || isOverLimit(call, tries[1], 100, 15))
    throw new Refusal('There were too many wrong tries. Please wait 15 minutes and try again.');
  // Whoever does not exist takes as long to refuse as anybody else.
  const owner = (people.length ? people : [undefined]).find(one =>
    isPassword(call.hash, call.body.password, one?.password),
  );
  if (!owner) countAttempt(call, ...tries);
  return owner;
}

/** Does what can't be undone, for a member who has given the password once more. */
export const checkPassword = <Result>(
  call: MemberCall<{ password?: string }>,
  allowed: () => Result,
): Result | Refusal =>
  passwordOwner(call, [call.person], call.person.id)
    ? allowed()
    : new Refusal('This password is not right. Please try again.');
