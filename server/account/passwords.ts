import { CHANGE_PASSWORD_URL, FORGET_PASSWORD_URL, type NewPassword } from '../../protocol/account/login.ts';
import { fewestDigits, india } from '../../protocol/mobile-numbers.ts';
import type { Database } from '../core/database/database.ts';
import { Refusal } from '../core/refusal.ts';
import { answerAnyone, answerPerson, type Call } from '../core/requests/answer.ts';
import { forgetAttempts } from '../core/requests/attempts.ts';
import { checkPassword, newPassword, wrongLogins } from '../core/requests/passwords.ts';
import { flag, required, typedNumber } from '../core/requests/read.ts';
import { endOtherSessions } from '../core/requests/sessions.ts';
import { newToken } from '../core/secrets.ts';
import { ownsNumber } from '../core/society/people.ts';
import { People, type Person } from '../core/society/records.ts';
import { checkCode, sendCode, type Purpose } from './codes.ts';

/** A reset has no token that could keep its code from a reader of the database. So a restart ends the open resets. */
const resetSecret = newToken();

// The flags only say what is asked for: every step after the first checks number and code itself. A number without an
// account gets the same responses, for a code that is never sent.
answerAnyone('admin', FORGET_PASSWORD_URL, {}, call => {
  const { body, db } = call;
  const typed = required(typedNumber(body.contact, 'Mobile Number'), 'Mobile Number');
  const person = ownerOf(db, typed);
  const secret = `${resetSecret} ${person?.id}`;
  // However a number is typed, it ends in the same digits, so that what is counted for it is one count.
  const contact = typed.replace(/\D/g, '').slice(-fewestDigits());
  const purpose: Purpose = { kind: 'reset', number: { country_code_1: '', contact }, secret };

  if (flag(body.code_screen)) return checkCode(call, purpose, body.code, { keep: true }) ?? {};
  if (!flag(body.password_screen))
    return (
      sendCode(call, purpose, person ?? null) ?? {
        message: 'If this number has an account, a code is on its way to it.',
      }
    );

  const password = confirmedPassword(call);
  const wrong = checkCode(call, purpose, body.code);
  if (wrong) return wrong;
  if (!person) return new Refusal('This code is wrong. Please check it and try again.');
  setPassword(call, person, password);
  forgetAttempts(call, wrongLogins, person.id);
  return { message: 'Your password has been changed. Please log in with it.' };
});

/** Who has verified this number. Without a country's code, an Indian one comes first. */
const ownerOf = (db: Database, typed: string) => db.one<Person>`
  select * from people where ${ownsNumber(typed)} and is_verified = 1
  order by country_code_1 <> ${india}, id`;

answerPerson(CHANGE_PASSWORD_URL, { roles: ['admin', 'user'] }, call => {
  const { body, person } = call;
  const password = confirmedPassword(call);
  return checkPassword({ ...call, body: { password: body.old_password } }, () => {
    setPassword(call, person, password, body.token);
    return { message: 'Your password has been changed.' };
  });
});

function confirmedPassword({ body }: Call<NewPassword>) {
  const password = newPassword(body.new_password);
  if (password !== body.confirm_password) throw new Refusal('The two new passwords differ. Please type them again.');
  return password;
}

/** Locks out whoever got in with the old password. Only the session of `token` goes on. */
function setPassword({ db, hash }: Call, { id }: Person, password: string, token?: unknown) {
  db.update(People, id, { password: hash(password) });
  endOtherSessions(db, id, token);
  db.run`delete from started_logins where person_id = ${id}`;
}
