import type { PhoneNumber } from '../../protocol/account/login.ts';
import { table, types } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import type { Call } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { email, required, text } from '../core/requests/read.ts';
import { personIdByNumber } from '../core/society/people.ts';
import { People, type Person } from '../core/society/records.ts';
import { openCode, sendCode, type Purpose } from './codes.ts';

/** The number that a person has asked to change to. It is not theirs until its code is entered. */
export const NewNumbers = table(
  'new_numbers',
  { person_id: types.of(People, 'cascade'), country_code_1: types.text, contact: types.text },
  { unique: ['person_id'] },
);

/** A code proves that one number belongs to the person of one session, and nothing else. */
export const toVerify = (token: unknown, number: PhoneNumber): Purpose => ({
  kind: 'number',
  number,
  secret: String(token),
});

/** Sends a code to somebody whose number is not verified yet, unless one is on its way. Returns why none was sent. */
export function remindToVerify(call: Call<{ token?: string }>, person: Person) {
  const purpose = toVerify(call.body.token, person);
  return openCode(call, purpose) ? undefined : sendCode(call, purpose)?.message;
}

const numberTaken = 'This mobile number has an account already. Please log in with it.';
/** Keeps anybody from finding out for a long list of numbers who is registered. */
const takenNumbers: Limit = {
  name: 'taken numbers',
  minutes: 60,
  perAccountAndAddress: 10,
  perAccount: 100,
  perAddress: 100,
};

/** Returns a Refusal unless the number is free to be verified. Return it: thrown, the try would not count. */
export function checkFree(call: Call, number: PhoneNumber, message = numberTaken): Refusal | undefined {
  if (isOverLimit(call, takenNumbers, number.contact))
    return new Refusal('There were too many tries. Please try again in an hour.');
  if (!isTaken(call, number)) return;
  countAttempt(call, takenNumbers, number.contact);
  return new Refusal(message);
}

export const isSameNumber = (one: PhoneNumber, other: PhoneNumber) =>
  one.contact === other.contact && one.country_code_1 === other.country_code_1;

/** Whether somebody has verified this number. */
export const isTaken = ({ db }: Call, { country_code_1, contact }: PhoneNumber) =>
  personIdByNumber(db, country_code_1, contact) !== null;

export const readPerson = (body: Record<'first_name' | 'last_name' | 'email', unknown>) => ({
  first_name: required(body.first_name, 'First Name', 60),
  last_name: text(body.last_name, 'Last Name', 60),
  email: email(body.email),
});
