import type { Role } from '../../protocol/endpoint.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { fullName, phoneNumber, shorten } from '../../protocol/values.ts';
import { dialled } from '../account/codes.ts';
import { isSameNumber } from '../account/verification.ts';
import type { Database } from '../core/database/database.ts';
import { sql } from '../core/database/sql.ts';
import { withoutLinks } from '../core/messages/outbox.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { checkWhole } from '../core/requests/read.ts';
import { isDenied, reaches } from '../core/requests/rights.ts';
import { unitLabel } from '../core/society/layout.ts';
import { isActive } from '../core/society/occupancy.ts';
import { isKnown, personIdByNumber } from '../core/society/people.ts';
import { Memberships, Units, type Membership } from '../core/society/records.ts';
import { roleOf } from '../core/society/roles.ts';
import { canGrant, checkUnlimitedAdminRemains } from './admin-roles.ts';

type Mobile = Pick<Membership, 'country_code_1' | 'contact'>;
type Holder = Mobile & Pick<Membership, 'person_id'>;

/** The id of the login that has a number entered by the committee, or null. Refuses a number that nobody could verify. */
export function holderOf(db: Database, number: Mobile) {
  checkWhole(number);
  return personIdByNumber(db, number.country_code_1, number.contact);
}

type Named = Pick<Membership, 'first_name'>;
const firstWord = ({ first_name }: Named) => first_name.toLowerCase().split(' ')[0];
/** A couple may share a phone, and "Lata" is "Lata bai". */
export const isNamesake = (one: Named, other: Named) => firstWord(one) === firstWord(other);

/** Whether one number in two entries of a job means one person. Only workers may share a phone. */
export const isSameHire = (one: Named & Pick<Membership, 'role'>, other: Named) =>
  one.role !== 'worker' || isNamesake(one, other);

/** Refuses another name together with another number: a newcomer must not get what is this person's. */
export function checkSamePerson(before: Named, after: Named) {
  if (!isNamesake(before, after))
    throw new Refusal(
      `Another name with another number is somebody else. Please delete ${before.first_name} and add ${after.first_name}. If it is the same person, save the name first and the number afterwards.`,
    );
}

/**
 * Who has this member's number in the society: their own places, and those of others. Where nobody has logged in with it
 * yet, it may be mistyped, so the whole name must agree.
 */
function holdersOfNumber(db: Database, { id, society_id, person_id, country_code_1, contact, ...before }: Membership) {
  const isShared = person_id
    ? sql`person_id = ${person_id}`
    : sql`person_id is null and country_code_1 = ${country_code_1} and contact = ${contact}
        and (id = ${id} or ${isKnown})`;
  const all = db.all<Membership>`select * from memberships where society_id = ${society_id} and ${isShared} order by id`;
  const isTheirs = (one: Membership) =>
    isNamesake(one, before) && (person_id || fullName(one).toLowerCase() === fullName(before).toLowerCase());
  return { places: all.filter(isTheirs), others: all.filter(one => !isTheirs(one)) };
}

const placeName = (db: Database, { role, unit_id }: Membership) =>
  unit_id ? unitLabel(db, unit_id) : roleOf[role].name;

/** What it takes to give a place to another login, and where its members are deleted. */
const registers: Record<Role, { toMove: number[]; list: string }> = {
  user: { toMove: [adminMay.deleteMember, adminMay.addMember], list: 'Members' },
  admin: { toMove: [adminMay.deleteAdminOrGatekeeper, adminMay.addAdminOrGatekeeper], list: 'Admin' },
  visitor: { toMove: [adminMay.deleteAdminOrGatekeeper, adminMay.addAdminOrGatekeeper], list: 'Gate Keepers' },
  worker: { toMove: [adminMay.editStaff, adminMay.addStaff], list: 'Society Staff' },
  vendor: { toMove: [adminMay.editDirectoryEntry, adminMay.addDirectoryEntry], list: 'Emergency Directory' },
};

export const changeInProfile =
  'This is the number that you log in with. Please change it under My Properties, in the Profile of the menu: it then changes in all your societies.';

/**
 * Stores an edited membership, and returns what to add to the message. A new number is a corrected one, or a new SIM card
 * of the same person, and holds for all their places in the society. These stay with all that belongs to them, the old
 * login loses them at once, and whoever has verified the new number has them, now or later.
 */
export function editMembership(call: MemberCall, before: Membership, values: Partial<Membership>): string {
  const { db, member, person } = call;
  const { country_code_1, contact, first_name } = { ...before, ...values };
  if (isSameNumber({ country_code_1, contact }, before)) {
    db.update(Memberships, before.id, values);
    return '';
  }
  checkSamePerson(before, { first_name });
  const holder = { country_code_1, contact, person_id: holderOf(db, { country_code_1, contact }) };
  const isMoved = holder.person_id === null || holder.person_id !== before.person_id;
  const isOwn = before.person_id === person.id && [member, person].some(one => isNamesake(one, before));
  if (isMoved && (isOwn || before.id === member.id)) throw new Refusal(changeInProfile);

  // A resident corrects their helper's number for that job alone, and does not learn what else the helper is here.
  const isHelper = member.role === 'user';
  const { places, others } = isHelper ? { places: [before], others: [] } : holdersOfNumber(db, before);
  if (isMoved && !isHelper) for (const place of places) checkMove(call, place, holder);

  db.update(Memberships, before.id, values);
  for (const { id, unit_id } of places) {
    db.update(Memberships, id, holder);
    // If they have asked for this home with the new number, they would have it twice.
    db.run`
      delete from memberships
      where unit_id = ${unit_id} and person_id = ${holder.person_id} and id <> ${id} and not ${isActive}`;
  }
  if (places.some(({ role }) => role === 'admin')) checkUnlimitedAdminRemains(call);
  const isTold = isMoved && before.person_id !== null;
  if (isTold) tellNumbers(call, before, holder, others.length > 0);
  const keeping = [...new Set(others.map(other => other.first_name))].join(', ');
  const changes = [
    isTold &&
      `${first_name} now logs in with ${phoneNumber(contact, country_code_1)}, and both numbers have been told.`,
    places.length > 1 && `The new number holds for ${places.map(place => placeName(db, place)).join(', ')}.`,
    keeping && `The old number stays with ${shorten(keeping, 60)}.`,
  ];
  return changes
    .filter(Boolean)
    .map(change => ` ${change}`)
    .join('');
}

/**
 * Refuses a place that the caller may not give to the login of another number, and a second seat or job of the same kind.
 * The right to edit is enough to correct a resident's number before anybody logs in with it, but not to give oneself
 * their unit.
 */
function checkMove(call: MemberCall, place: Membership, { country_code_1, contact, person_id }: Holder) {
  const { db, member, person } = call;
  const { toMove, list } = registers[place.role];
  const isTypo = place.role === 'user' && !place.person_id && person_id !== person.id;
  const needed = isTypo ? [adminMay.editMemberOrAnnouncement] : toMove;
  const unit = db.find(Units, { id: place.unit_id });
  if (
    needed.some(permission => isDenied(db, member, permission)) ||
    (unit && !reaches(member, [unit.wing_id])) ||
    (place.role === 'admin' && !canGrant(call, place))
  )
    throw new Refusal(
      `With another number another login would open ${placeName(db, place)}. That takes the rights to delete and to add there, and every right that it gives.`,
    );
  const held = db.all<Membership>`
    select * from memberships
    where society_id = ${place.society_id} and role = ${place.role} and role <> 'user' and id <> ${place.id}
      and (person_id = ${person_id} or (country_code_1 = ${country_code_1} and contact = ${contact} and ${isKnown}))`;
  const twin = held.find(one => isSameHire(one, place));
  if (twin)
    throw new Refusal(
      `${contact} is under "${list}" already, for ${twin.first_name}. If that is the same person, please delete the older entry there first.`,
    );
}

/**
 * Anybody can found a society, and enter anybody's number there. The maker of a change stands for the address, so that
 * strangers can't use up what a number's own committee may change.
 */
const numberChanges: Limit = {
  name: 'number changes',
  minutes: 24 * 60,
  perAccountAndAddress: 5,
  perAccount: 30,
  perAddress: 30,
};

/** Tells both numbers, or refuses the change. Sessions of the old login are refused from now on. */
function tellNumbers(call: MemberCall, before: Mobile, after: Holder, isShared: boolean) {
  const { db, now, person, society, send } = call;
  const changes = { db, now, address: `person ${person.id}` };
  const numbers = [before, after].map(dialled);
  if (numbers.some(number => isOverLimit(changes, numberChanges, number)))
    throw new Refusal(
      'You can change 30 mobile numbers a day, and the same one 5 times. Please make this change tomorrow.',
    );
  countAttempt(changes, numberChanges, ...numbers);
  const name = withoutLinks(society.name);
  const subject = `Your number at ${name}`;
  send({
    to: dialled(before),
    subject,
    text: `Your place at ${name} has moved to a number that ends in ${after.contact.slice(-4)}. If that is wrong, please tell the committee at once.`,
  });
  // In the profile the login itself moves, with all that it has in other societies, and with whoever shares it.
  const toRegister = isShared
    ? 'Please register with this number.'
    : 'If you can still log in to Orvella, please do so and change the number in your profile. Otherwise register with this number.';
  const howToEnter = after.person_id ? 'Please log in to Orvella with it.' : toRegister;
  send({ to: dialled(after), subject, text: `Your place at ${name} has moved to this number. ${howToEnter}` });
}

/** A person's committee membership. It is matched by login, or by number while either side has no login. */
export const committeeSeatOf = (db: Database, society_id: number, holder: Holder) =>
  db.one<Membership>`
    select * from memberships
    where society_id = ${society_id} and role = 'admin'
      and coalesce(
        person_id = ${holder.person_id},
        country_code_1 = ${holder.country_code_1} and contact = ${holder.contact} and ${isKnown})`;
