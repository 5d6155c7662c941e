import type { EnteredMember } from '../../../protocol/account/memberships.ts';
import { defaultZone } from '../clock.ts';
import type { NewRow } from '../database/schema.ts';
import { checkVerified } from '../society/people.ts';
import { Memberships, type Membership, type Society } from '../society/records.ts';
import { roleOf } from '../society/roles.ts';
import { titleFor } from '../society/societies.ts';
import type { PersonCall } from './answer.ts';
import { enterMembership } from './sessions.ts';

type Call = PersonCall<{ token?: string }>;

/** Creates a membership for the signed-in person, with their name and their verified number. */
export function register({ db, person, now }: Omit<Call, 'body'>, values: NewRow<typeof Memberships>): Membership {
  checkVerified(person);
  const { id: person_id, first_name, last_name, country_code_1, contact, email } = person;
  const id = db.insert(Memberships, {
    person_id,
    first_name,
    last_name,
    country_code_1,
    contact,
    email,
    created_at: now,
    ...values,
  });
  return db.get(Memberships, id);
}

/** Opens a session inside a membership, and returns what the app stores of it. */
export function enter({ body, db, now, settings }: Call, member: Membership, society: Society): EnteredMember {
  const { id, role, first_name, last_name, image, country_code_1, contact, email } = member;
  const token = enterMembership(db, body.token, id, now);
  db.update(Memberships, id, { last_login: now });
  const card = { first_name, last_name, image, country_code_1, contact, email };
  const place = { name: titleFor(db, member, society), type: society.type };
  return { token, id, role_id: roleOf[role].id, ...place, ...card, time_zone: settings.timeZone ?? defaultZone };
}
