import type { MemberCall } from '../core/answer.ts';
import type { Database } from '../core/database.ts';
import { ownerOf } from '../core/people.ts';
import { Memberships, type Membership } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { isDenied } from '../core/rights.ts';

type Mobile = Pick<Membership, 'country_code_1' | 'contact'>;

/** The login that a number entered by the committee belongs to. With a digit missing or too many, nobody could ever claim it. */
export function holderOf(db: Database, { country_code_1, contact }: Mobile) {
  if (country_code_1 === '91' && contact.length !== 10) throw new Refusal('Mobile Number must have 10 digits.');
  return ownerOf(db, country_code_1, contact);
}

/**
 * Stores an edited membership. Another number is another login's, so changing it can replace one person with another.
 * That takes all the rights of `toReplace`, and the newcomer finds nothing of whoever was there before.
 */
export function edit(
  { db, member, person }: Pick<MemberCall, 'db' | 'member' | 'person'>,
  before: Membership,
  values: Partial<Membership>,
  toReplace: readonly number[],
) {
  const after = { ...before, ...values };
  const isSame = after.contact === before.contact && after.country_code_1 === before.country_code_1;
  const person_id = isSame ? before.person_id : holderOf(db, after);
  const isHolders = isSame || (person_id !== null && person_id === before.person_id);
  if (isHolders) return db.update(Memberships, before.id, values);

  if (before.id === member.id)
    throw new Refusal('Your place on the committee must keep the number that you log in with.');
  // Editing is enough to mend the number of a home that nobody logs in to, unless it becomes one's own.
  const isMended = before.role === 'user' && before.person_id === null && person_id !== person.id;
  if (!isMended && toReplace.some(permission => isDenied(db, member, permission)))
    throw new Refusal(
      'With another number somebody else would log in here. That takes the rights to delete and to add.',
    );
  db.run`delete from sessions where membership_id = ${before.id}`;
  if (before.person_id) db.run`delete from notifications where membership_id = ${before.id}`;
  db.update(Memberships, before.id, { ...values, person_id, last_login: '', image: '' });
}

/** Somebody's place on the committee: found by their login, and by their number as long as one of both has none. */
export const committeeSeatOf = (db: Database, society_id: number, who: Mobile & Pick<Membership, 'person_id'>) =>
  db.one<Membership>`
    select * from memberships
    where society_id = ${society_id} and role = 'admin'
      and coalesce(person_id = ${who.person_id}, country_code_1 = ${who.country_code_1} and contact = ${who.contact})`;
