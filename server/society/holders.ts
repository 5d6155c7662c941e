import type { MemberCall } from '../core/requests/answer.ts';
import type { Database } from '../core/database/database.ts';
import { personIdByNumber } from '../core/society/people.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { Refusal } from '../core/refusal.ts';
import { isDenied } from '../core/requests/rights.ts';
import { endMembership } from './past-members.ts';

type Mobile = Pick<Membership, 'country_code_1' | 'contact'>;

/** The id of the login that has a number entered by the committee, or null. Refuses a number that nobody could verify. */
export function holderOf(db: Database, { country_code_1, contact }: Mobile) {
  if (country_code_1 === '91' && contact.length !== 10) throw new Refusal('Mobile Number must have 10 digits.');
  return personIdByNumber(db, country_code_1, contact);
}

/**
 * Stores an edited membership, and returns whether its holder was replaced. A new number is only an edit when it is the
 * same login's, or when nobody logs in with the old one and the first name stays. Otherwise the membership ends and a new
 * one begins, so that nothing that refers to the old one passes to the newcomer. That takes every permission of `toReplace`.
 */
export function editMembership(
  call: MemberCall,
  before: Membership,
  values: Partial<Membership>,
  toReplace: readonly number[],
): { isReplaced: boolean } {
  const { db, member, person } = call;
  const after = { ...before, ...values };
  const isSameNumber = after.contact === before.contact && after.country_code_1 === before.country_code_1;
  const person_id = isSameNumber ? before.person_id : holderOf(db, after);
  const hasLogin = before.person_id !== null;
  const isSameHolder = isSameNumber || (hasLogin && person_id === before.person_id);
  const isRenamed = after.first_name.toLowerCase() !== before.first_name.toLowerCase();
  const isReplaced = !isSameHolder && (hasLogin || isRenamed);
  if (!isSameHolder) {
    if (before.id === member.id)
      throw new Refusal('Your place on the committee must keep the number that you log in with.');
    // The right to edit is enough to correct a resident's typo, but not to give oneself their unit.
    const isTypo = before.role === 'user' && !isReplaced && person_id !== person.id;
    if (!isTypo && toReplace.some(permission => isDenied(db, member, permission)))
      throw new Refusal(
        'With another number somebody else would log in here. That takes the rights to delete and to add.',
      );
  }
  if (isReplaced) replace(call, before, { ...after, person_id });
  else db.update(Memberships, before.id, { ...values, person_id });
  return { isReplaced };
}

/** The newcomer takes these from the form as they stand. */
const takenOver = [
  'status',
  'unit_id',
  'unit_status_id',
  'permission_id',
  'permission_wing_id',
  'first_name',
  'last_name',
  'contact',
  'country_code_1',
  'country_code_2',
  'country_code_billing',
];

/** The form posts the old holder's details back, so of the other fields only those that were changed are stored. */
function replace(call: MemberCall, before: Membership, after: Membership) {
  const values: Partial<Membership> = Object.fromEntries(
    Object.entries(after).filter(
      ([field, value]) => takenOver.includes(field) || value !== before[field as keyof Membership],
    ),
  );
  endMembership(call, before);
  call.db.insert(Memberships, { ...values, society_id: before.society_id, role: before.role, created_at: call.now });
}

/** A person's committee membership. It is matched by login, or by number while either side has no login. */
export const committeeSeatOf = (db: Database, society_id: number, holder: Mobile & Pick<Membership, 'person_id'>) =>
  db.one<Membership>`
    select * from memberships
    where society_id = ${society_id} and role = 'admin'
      and coalesce(person_id = ${holder.person_id}, country_code_1 = ${holder.country_code_1} and contact = ${holder.contact})`;
