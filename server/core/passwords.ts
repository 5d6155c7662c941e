import type { MemberCall } from './answer.ts';
import { countAttempt, isSpent } from './attempts.ts';
import { Refusal } from './refusal.ts';
import { isPassword } from './secrets.ts';

/** Does what can't be undone, for a member who has given the password once more. Wrong tries count as those of a login. */
export function checkPassword<Told>(call: MemberCall<{ password: string }>, allowed: () => Told): Told | Refusal {
  const tries = `password of ${call.person.id}`;
  if (isSpent(call, tries, 10, 15))
    throw new Refusal('There were too many wrong tries. Please wait 15 minutes and try again.');
  if (isPassword(String(call.ask.password), call.person.password)) return allowed();
  countAttempt(call, tries);
  return new Refusal('This password is not right. Please try again.');
}
