import { LOGIN_URL, LOGOUT_URL, TOKEN_UPDATE_URL, type Login } from '../../protocol/account/login.ts';
import type { Database } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { sql } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import { answerAnyone, answerPerson, type Call } from '../core/requests/answer.ts';
import { passwordOwner } from '../core/requests/passwords.ts';
import { flag, required, text } from '../core/requests/read.ts';
import { endSession, setPushToken } from '../core/requests/sessions.ts';
import { fingerprint, newToken } from '../core/secrets.ts';
import { accountTyped, ownsNumber } from '../core/society/people.ts';
import { People, type Person } from '../core/society/records.ts';
import { checkCode, sendCode, type Purpose } from './codes.ts';
import { signIn } from './sign-in.ts';

/** Logins with the right password that wait for their code. */
const StartedLogins = table(
  'started_logins',
  {
    id: types.key,
    person_id: types.of(People, 'cascade'),
    app_token: types.text,
    at: types.text,
  },
  { indexes: ['person_id'] },
);

answerAnyone('admin', LOGIN_URL, {}, call => {
  const { otp_screen, otp_id } = call.body;
  if (flag(otp_screen)) return finish(call);
  return otp_id ? resend(call) : begin(call);
});

function begin(call: Call<Login>) {
  const { body, db, now, settings } = call;
  const name = required(body.email, 'Email or Mobile Number').toLowerCase();
  const named = peopleNamed(db, name);
  // Like a registered number, an unknown one is the same however it is typed in India, and another with any other code.
  const unknown = { id: isAddress(name) ? name : accountTyped(name) };
  const owner = passwordOwner<Person | typeof unknown>(call, named.length ? named : [unknown]);
  const person = named.find(one => one === owner);
  if (!person) return new Refusal('The email, the mobile number or the password is wrong.');
  const app_token = text(body.app_token);
  // Whoever has not verified their number yet is sent a code for that instead.
  if (!settings.codeAtLogin || !person.is_verified) return { data: signIn(call, person, app_token) };

  const otp_id = newToken();
  db.run`delete from started_logins where at <= datetime(${now}, '-1 hour')`;
  db.insert(StartedLogins, { id: fingerprint(otp_id), person_id: person.id, app_token, at: now });
  return askForCode(call, otp_id, person);
}

const isAddress = (name: string) => name.includes('@');

/**
 * A family may share one email address, so all of its verified accounts are tried: each has cost its owner a SIM card.
 * Others cost nothing, and only the newest count, or somebody could make a login slow with thousands.
 */
function peopleNamed(db: Database, name: string) {
  const isNamed = isAddress(name) ? sql`email = ${name}` : ownsNumber(name);
  return [
    ...db.all<Person>`select * from people where ${isNamed} and is_verified = 1 order by id`,
    ...db.all<Person>`select * from people where ${isNamed} and is_verified = 0 order by id desc limit 3`,
  ];
}

const toLogIn = (otp_id: string, number: Person): Purpose => ({ kind: 'login', number, secret: otp_id });

function askForCode(call: Call, otp_id: string, person: Person) {
  const unsent = sendCode(call, toLogIn(otp_id, person));
  if (unsent) return unsent;
  const contact = person.contact.replace(/\d(?=\d{4})/g, '*');
  return { data: { is_otp: 1 as const, otp_id, contact }, message: 'OTP sent successfully!' };
}

function started({ body, db, now }: Call<Login>) {
  const otp_id = text(body.otp_id);
  const login = db.one<Row<typeof StartedLogins>>`
    select * from started_logins
    where id = ${fingerprint(otp_id)} and at > datetime(${now}, '-1 hour')`;
  if (!login) throw new Refusal('This took too long. Please go back and log in again.');
  return { ...login, otp_id, person: db.get(People, login.person_id) };
}

function resend(call: Call<Login>) {
  const { otp_id, person } = started(call);
  return askForCode(call, otp_id, person);
}

function finish(call: Call<Login>) {
  const { id, otp_id, person, app_token } = started(call);
  const wrong = checkCode(call, toLogIn(otp_id, person), call.body.code);
  if (wrong) return wrong;
  call.db.run`delete from started_logins where id = ${id}`;
  return { data: signIn(call, person, app_token) };
}

answerPerson(TOKEN_UPDATE_URL, {}, ({ body, db }) => {
  setPushToken(db, body.token, required(body.app_token, 'The push token', 2000));
  return {};
});

/** Ends the session with those of the memberships that were entered from it. An unknown token is no error. */
answerAnyone('admin', LOGOUT_URL, {}, ({ body, db }) => {
  endSession(db, body.token);
  return { message: 'You are logged out.' };
});
