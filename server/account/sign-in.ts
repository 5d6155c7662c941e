import type { SignedIn } from '../../protocol/account/login.ts';
import type { Call } from '../core/requests/answer.ts';
import { openSession } from '../core/requests/sessions.ts';
import type { Person } from '../core/society/records.ts';

/** Opens a session for somebody who has proved who they are. */
export function signIn({ db, now }: Call, person: Person, app_token: string): SignedIn {
  const token = openSession(db, { person_id: person.id, app_token }, now);
  const { id, first_name, last_name, email, country_code_1, contact, image, is_verified } = person;
  return { id, first_name, last_name, email, country_code_1, contact, image, is_verified, token, is_otp: 0 };
}
