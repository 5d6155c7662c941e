import {
  REGISTER_OTP_RESEND_URL,
  REGISTER_OTP_VERIFY_URL,
  USER_REGISTER_URL,
  type PhoneNumber,
} from '../../protocol/account/login.ts';
import { Refusal } from '../core/refusal.ts';
import { answerAnyone, answerPerson, type PersonCall } from '../core/requests/answer.ts';
import { newPassword } from '../core/requests/passwords.ts';
import { checkWhole, personalNumber, text } from '../core/requests/read.ts';
import { claimMemberships } from '../core/society/people.ts';
import { People } from '../core/society/records.ts';
import { mergeHired } from '../security/merging.ts';
import { checkCode, dialled, openCode, sendCode } from './codes.ts';
import { signIn } from './sign-in.ts';
import { checkFree, isSameNumber, isTaken, NewNumbers, readPerson, toVerify } from './verification.ts';

answerAnyone('user', USER_REGISTER_URL, {}, call => {
  const { body, db, now, hash } = call;
  const record = { ...readPerson(body), ...personalNumber(body) };
  checkWhole(record);
  const password = newPassword(body.password);
  const taken = checkFree(call, record);
  if (taken) return taken;
  const id = db.insert(People, { ...record, password: hash(password), created_at: now });
  const data = signIn(call, db.get(People, id), text(body.app_token));
  const unsent = sendCode(call, toVerify(data.token, record));
  if (unsent) throw unsent;
  return { data };
});

answerPerson(REGISTER_OTP_RESEND_URL, {}, call => {
  const { body, db, person } = call;
  const number = numberToVerify(call);
  const refusal = checkFree(call, number) ?? sendCode(call, toVerify(body.token, number));
  if (refusal) return refusal;
  // The phone may close the app while its owner looks for the code.
  if (!person.is_verified) db.update(People, person.id, number);
  return { message: 'OTP sent successfully!' };
});

answerPerson(REGISTER_OTP_VERIFY_URL, {}, call => {
  const { body, db, person } = call;
  const number = numberToVerify(call);
  const purpose = toVerify(body.token, number);
  // A code was sent, so the number was free, and tries of others at this address don't count against its owner.
  const isFree = openCode(call, purpose) && !isTaken(call, number);
  const refusal = (isFree ? undefined : checkFree(call, number)) ?? checkCode(call, purpose, body.code);
  if (refusal) return refusal;
  db.update(People, person.id, { ...number, is_verified: 1 });
  if (person.is_verified) moveMemberships(call, number);
  claimMemberships(db, { ...person, ...number });
  db.run`delete from new_numbers where person_id = ${person.id}`;
  return { message: 'Your mobile number is verified.' };
});

/** The memberships follow their person to a new number. The old one is told, in case a stranger had the phone. */
function moveMemberships({ db, person, send }: PersonCall, { country_code_1, contact }: PhoneNumber) {
  db.run`
    update memberships set country_code_1 = ${country_code_1}, contact = ${contact} where person_id = ${person.id}`;
  mergeHired(db, person.id);
  send({
    to: dialled(person),
    subject: 'Your Orvella number has changed',
    text: `Your Orvella account has moved to a number that ends in ${contact.slice(-4)}. If that was not you, please tell your committee at once.`,
  });
}

/** Whoever is not verified yet may have mistyped their number, and corrects it here. Others use the profile form. */
function numberToVerify({ body, db, person }: PersonCall<PhoneNumber>): PhoneNumber {
  const number = personalNumber(body);
  checkWhole(number);
  if (!person.is_verified) return number;
  const wanted = db.find(NewNumbers, { person_id: person.id });
  if (!wanted) throw new Refusal('Your mobile number is verified already.');
  if (!isSameNumber(number, wanted))
    throw new Refusal(
      `The code was sent to +${wanted.country_code_1} ${wanted.contact}. For another number, please go back to your profile.`,
    );
  return number;
}
