import type { PhoneNumber } from '../../protocol/account/login.ts';
import type { Call } from '../core/answer.ts';
import type { Person } from '../core/records.ts';
import { openCode, sendCode, type Purpose } from './codes.ts';

/** A code proves that one number belongs to the person of one session, and nothing else. */
export const toVerify = (token: unknown, number: PhoneNumber): Purpose => ({
  kind: 'number',
  number,
  secret: String(token),
});

/** Sends a code to somebody whose number is not verified yet, unless one is on its way. */
export function remindToVerify(call: Call<{ token?: string }>, person: Person) {
  const purpose = toVerify(call.body.token, person);
  if (!openCode(call, purpose)) sendCode(call, purpose);
}
