import { REGISTER_OTP_RESEND_URL, REGISTER_OTP_VERIFY_URL, USER_REGISTER_URL } from '../../protocol/account/login.ts';
import { answerAnyone, answerPerson, type Call } from '../core/answer.ts';
import { countAttempt, isOverLimit } from '../core/attempts.ts';
import { claimMemberships, ownerOf } from '../core/people.ts';
import { countryCode, email, required, phone, text } from '../core/read.ts';
import { People, type Person } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkCode, hasCode, sendCode, type PhoneNumber, type Purpose } from './codes.ts';
import { signIn } from './login.ts';

answerAnyone('user', USER_REGISTER_URL, {}, call => {
  const { body, db, now, hash } = call;
  const record = {
    first_name: required(body.first_name, 'First Name', 60),
    last_name: text(body.last_name, 'Last Name', 60),
    email: email(body.email),
    ...readNumber(body),
  };
  const password = newPassword(body.password);
  const taken = isTaken(call, record);
  if (taken) return taken;
  const id = db.insert(People, { ...record, password: hash(password), created_at: now });
  const data = signIn(call, db.get(People, id), text(body.app_token));
  const unsent = sendCode(call, toVerify(data.token, record), record);
  if (unsent) throw unsent;
  return { data };
});

answerPerson(REGISTER_OTP_RESEND_URL, {}, call => {
  const number = readNumber(call.body);
  return (
    isTaken(call, number, call.person) ??
    sendCode(call, toVerify(call.body.token, number), number) ?? { message: 'OTP sent successfully!' }
  );
});

answerPerson(REGISTER_OTP_VERIFY_URL, {}, call => {
  const { body, db, person } = call;
  const number = readNumber(body);
  const wrong = checkCode(call, toVerify(body.token, number), body.code) ?? isTaken(call, number, person);
  if (wrong) return wrong;
  db.update(People, person.id, { ...number, is_verified: 1 });
  claimMemberships(db, { ...person, ...number });
  return { message: 'Your mobile number is verified.' };
});

/** Sends somebody, whose number is still to be verified, a code for it, unless one waits already. */
export function remindToVerify(call: Call<{ token?: string }>, person: Person) {
  const purpose = toVerify(call.body.token, person);
  if (!hasCode(call, purpose)) sendCode(call, purpose, person);
}

/** A code shows that one number belongs to the person of one session, and nothing else. */
const toVerify = (token: unknown, { country_code_1, contact }: PhoneNumber): Purpose => [
  'number',
  `${token} ${country_code_1} ${contact}`,
];

/** Refuses a number that somebody else has verified. Nobody may find out for long lists of numbers who is registered. */
function isTaken(call: Call, { country_code_1, contact }: PhoneNumber, person?: Person): Refusal | undefined {
  const asked = `numbers from ${call.address}`;
  if (isOverLimit(call, asked, 200, 60)) return new Refusal('There were too many tries. Please try again in an hour.');
  countAttempt(call, asked);
  const owner = ownerOf(call.db, country_code_1, contact);
  if (owner && owner !== person?.id)
    return new Refusal('This mobile number has an account already. Please log in with it.');
}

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
