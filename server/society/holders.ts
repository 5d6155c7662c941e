import { dialled } from '../account/codes.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import type { Database } from '../core/database/database.ts';
import { unitLabel } from '../core/society/layout.ts';
import { isActive } from '../core/society/occupancy.ts';
import { personIdByNumber } from '../core/society/people.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { roleOf } from '../core/society/roles.ts';
import { Refusal } from '../core/refusal.ts';
import { isDenied } from '../core/requests/rights.ts';

type Mobile = Pick<Membership, 'country_code_1' | 'contact'>;

/** The id of the login that has a number entered by the committee, or null. Refuses a number that nobody could verify. */
export function holderOf(db: Database, { country_code_1, contact }: Mobile) {
  if (country_code_1 === '91' && contact.length !== 10) throw new Refusal('Mobile Number must have 10 digits.');
  return personIdByNumber(db, country_code_1, contact);
}

/** Refuses another name together with another number: a newcomer must not get what is this person's. */
export function checkSamePerson(before: Pick<Membership, 'first_name'>, after: Pick<Membership, 'first_name'>) {
  if (after.first_name.toLowerCase() !== before.first_name.toLowerCase())
    throw new Refusal(
      `Another name with another number is somebody else. Please delete ${before.first_name} and add ${after.first_name}. If it is the same person, save the name first and the number afterwards.`,
    );
}

/**
 * Stores an edited membership, and returns what to add to the message. A new number is a new SIM card of the same person:
 * the membership stays with all that belongs to it, the old login loses it at once, and whoever has verified the new
 * number has it, now or later. As that could also let a stranger in, it takes every permission of `toMove`.
 */
export function editMembership(
  call: MemberCall,
  before: Membership,
  values: Partial<Membership>,
  toMove: readonly number[],
): string {
  const { db, member, person } = call;
  const after = { ...before, ...values };
  if (after.contact === before.contact && after.country_code_1 === before.country_code_1) {
    db.update(Memberships, before.id, values);
    return '';
  }
  checkSamePerson(before, after);
  const person_id = holderOf(db, after);
  const hadLogin = before.person_id !== null;
  if (!hadLogin || person_id !== before.person_id) {
    if (before.id === member.id)
      throw new Refusal('Your place on the committee must keep the number that you log in with.');
    // The right to edit is enough to correct a resident's number before they log in, but not to give oneself their unit.
    const isTypo = before.role === 'user' && !hadLogin && person_id !== person.id;
    if (!isTypo && toMove.some(permission => isDenied(db, member, permission)))
      throw new Refusal(
        'With another number another login would open this. That takes the rights to delete and to add.',
      );
  }
  db.update(Memberships, before.id, { ...values, person_id });
  // If they have asked for this home with the new number, they would have it twice.
  db.run`
    delete from memberships
    where unit_id = ${before.unit_id} and person_id = ${person_id} and id <> ${before.id} and not ${isActive}`;
  return hadLogin && person_id !== before.person_id ? moveLogin(call, before, after) : '';
}

/** Tells both numbers. Sessions of the old login are refused from now on. */
function moveLogin({ db, society, member, send }: MemberCall, before: Membership, after: Membership) {
  const subject = `Your number at ${society.name}`;
  send({
    to: dialled(before),
    subject,
    text: `Your place at ${society.name} has moved to a number that ends in ${after.contact.slice(-4)}. If that is wrong, please tell the committee at once.`,
  });
  send({
    to: dialled(after),
    subject,
    text: `Your place at ${society.name} has moved to this number. Please register or log in to Orvella with it.`,
  });
  // A resident who corrects their helper's number need not know what else the helper is here.
  const others =
    member.role === 'admin' ? db.findAll(Memberships, { society_id: society.id, person_id: before.person_id }) : [];
  const places = others.map(({ role, unit_id }) => (unit_id ? unitLabel(db, unit_id) : roleOf[role].name));
  const rest = places.length ? ` The old number still opens ${places.join(', ')}: please change it there too.` : '';
  return ` ${after.first_name} now logs in with ${after.contact}, and both numbers have been told.${rest}`;
}

/** A person's committee membership. It is matched by login, or by number while either side has no login. */
export const committeeSeatOf = (db: Database, society_id: number, holder: Mobile & Pick<Membership, 'person_id'>) =>
  db.one<Membership>`
    select * from memberships
    where society_id = ${society_id} and role = 'admin'
      and coalesce(person_id = ${holder.person_id}, country_code_1 = ${holder.country_code_1} and contact = ${holder.contact})`;
