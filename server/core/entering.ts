import type { EnteredMember } from '../../protocol/account/memberships.ts';
import type { PersonCall } from './answer.ts';
import { Memberships, type Membership, type Society } from './records.ts';
import { Refusal } from './refusal.ts';
import { roleOf } from './roles.ts';
import type { NewRow } from './schema.ts';
import { enterMembership } from './sessions.ts';

type Call = PersonCall<{ token?: string }>;

/** Makes somebody a member of their own accord. The committee knows them by the number that they proved to be theirs. */
export function register({ db, person, now }: Omit<Call, 'body'>, place: NewRow<typeof Memberships>): Membership {
  if (!person.is_verified) throw new Refusal('Please verify your mobile number first.');
  const { id: person_id, first_name, last_name, country_code_1, contact, email } = person;
  const id = db.insert(Memberships, {
    person_id,
    first_name,
    last_name,
    country_code_1,
    contact,
    email,
    created_at: now,
    ...place,
  });
  return db.get(Memberships, id);
}

/** Opens a membership on the phone that asks, and answers what the phone keeps of it. */
export function enter({ body, db, now }: Call, member: Membership, { name, type }: Society): EnteredMember {
  const { id, role, first_name, last_name, image, contact, email } = member;
  const token = enterMembership(db, body.token, id, now);
  return { token, id, role_id: roleOf[role].id, name, type, first_name, last_name, image, contact, email };
}
