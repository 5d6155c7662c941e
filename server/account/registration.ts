import {
  REGISTER_OTP_RESEND_URL,
  REGISTER_OTP_VERIFY_URL,
  USER_REGISTER_URL,
  type PhoneNumber,
} from '../../protocol/account/login.ts';
import { answerAnyone, answerPerson, type Call, type PersonCall } from '../core/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/attempts.ts';
import { claimMemberships, personIdByNumber } from '../core/people.ts';
import { countryCode, email, required, phone, text } from '../core/read.ts';
import { People } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkCode, sendCode } from './codes.ts';
import { signIn } from './sign-in.ts';
import { toVerify } from './verification.ts';

const numberTaken = 'This mobile number has an account already. Please log in with it.';
/** Keeps anybody from finding out for a long list of numbers who is registered. */
const takenNumbers: Limit = {
  name: 'taken numbers',
  minutes: 60,
  perAccountAndAddress: 10,
  perAccount: 100,
  perAddress: 100,
};

answerAnyone('user', USER_REGISTER_URL, {}, call => {
  const { body, db, now, hash } = call;
  const record = {
    first_name: required(body.first_name, 'First Name', 60),
    last_name: text(body.last_name, 'Last Name', 60),
    email: email(body.email),
    ...readNumber(body),
  };
  const password = newPassword(body.password);
  if (isOverLimit(call, takenNumbers, record.contact))
    return new Refusal('There were too many tries. Please try again in an hour.');
  if (isTaken(call, record)) {
    countAttempt(call, takenNumbers, record.contact);
    return new Refusal(numberTaken);
  }
  const id = db.insert(People, { ...record, password: hash(password), created_at: now });
  const data = signIn(call, db.get(People, id), text(body.app_token));
  const unsent = sendCode(call, toVerify(data.token, record));
  if (unsent) throw unsent;
  return { data };
});

answerPerson(REGISTER_OTP_RESEND_URL, {}, call => {
  const number = numberToVerify(call);
  return sendCode(call, toVerify(call.body.token, number)) ?? { message: 'OTP sent successfully!' };
});

answerPerson(REGISTER_OTP_VERIFY_URL, {}, call => {
  const { body, db, person } = call;
  const wrong = checkCode(call, toVerify(body.token, numberToVerify(call)), body.code);
  if (wrong) return wrong;
  db.update(People, person.id, { is_verified: 1 });
  claimMemberships(db, person);
  return { message: 'Your mobile number is verified.' };
});

/** Only the registered number can be verified. Otherwise a session would be enough to move a login to another phone. */
function numberToVerify(call: PersonCall<PhoneNumber>): PhoneNumber {
  const { person } = call;
  const number = readNumber(call.body);
  if (person.is_verified) throw new Refusal('Your mobile number is verified already.');
  if (number.contact !== person.contact || number.country_code_1 !== person.country_code_1)
    throw new Refusal(
      `You have registered with +${person.country_code_1} ${person.contact}. For another number, please log out and register again.`,
    );
  if (isTaken(call, number)) throw new Refusal(numberTaken);
  return number;
}

/** Whether somebody has verified this number. */
const isTaken = ({ db }: Call, { country_code_1, contact }: PhoneNumber) =>
  personIdByNumber(db, country_code_1, contact) !== null;

function readNumber(body: Record<keyof PhoneNumber, unknown>): PhoneNumber {
  const country_code_1 = countryCode(body.country_code_1);
  const contact = required(phone(body.contact, 'Mobile Number', 10), 'Mobile Number');
  if (country_code_1 === '91' && contact.length < 10) throw new Refusal('Mobile Number must have 10 digits.');
  return { country_code_1, contact };
}

/** A password stays as it was typed, with its blanks. */
function newPassword(typed: unknown): string {
  if (typeof typed !== 'string' || typed.length < 8) throw new Refusal('Password must have at least 8 characters.');
  return typed;
}
