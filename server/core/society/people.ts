import { india, isTyped, mobileDigits, mobileNumber } from '../../../protocol/mobile-numbers.ts';
import type { Database, ReadOnlyDatabase } from '../database/database.ts';
import { migration, sqlFunction } from '../database/schema.ts';
import { anyOf, nameOf, sql } from '../database/sql.ts';
import { Refusal } from '../refusal.ts';
import { isActive } from './occupancy.ts';
import { Memberships, People, type Person } from './records.ts';

/** An account costs nothing, so whatever reaches other people needs a proven number. */
export function checkVerified(person: Person) {
  if (!person.is_verified) throw new Refusal('Please verify your mobile number first.');
}

/** What committees type for "not known". */
const unknownNumbers = ['', '0000000000', '9999999999'];

/** A condition on a number. One of these is nobody's own, so it joins no two people. */
export const isKnown = sql`contact not in ${anyOf(unknownNumbers)}`;

/** The same for a number at hand. A text to any other would cost a credit, and count as having reached somebody. */
export const canBeTexted = ({ contact }: Pick<Person, 'contact'>) => !unknownNumbers.includes(contact);

/**
 * The id of the person who has verified this number, or null. The memberships that a committee enters under the number
 * belong to them; registering with a number is not enough.
 */
export const personIdByNumber = (db: Database, country_code_1: string, contact: string): number | null =>
  db.one<Person>`
    select id from people
    where contact = ${contact} and ${isKnown} and country_code_1 = ${country_code_1} and is_verified = 1`?.id ?? null;

/**
 * Who leads a society: the first of its committee, where possible one who has opened it, for a committee can enter
 * anybody's number.
 */
export const leaderOf = (db: ReadOnlyDatabase, society_id: number) =>
  db.one<Person>`
    select people.* from memberships join people on people.id = person_id
    where society_id = ${society_id} and role = 'admin' and ${isActive}
    order by last_login = '', memberships.id limit 1`;

sqlFunction('is_typed', (typed: string, country_code: string, number: string) =>
  Number(isTyped(typed, country_code, number)),
);

/** A condition on `people`: those whose number was typed, each read in their own country. */
export function ownsNumber(typed: string) {
  const digits = typed.replace(/\D/g, '');
  // The index finds whose number it ends in.
  const endings = Array.from(digits, (_, at) => digits.slice(at));
  return sql`(contact in ${anyOf(endings)} and is_typed(${typed}, country_code_1, contact))`;
}

/** One text for all the ways to type an Indian number, so that what is counted for it is one count. */
export const accountTyped = (typed: string) => mobileNumber(typed) ?? typed.replace(/\D/g, '');

/** Gives a person who has just verified their number the memberships that were entered under it. */
export const claimMemberships = (db: Database, { id, country_code_1, contact }: Person) => db.run`
  update memberships set person_id = ${id}
  where person_id is null and contact = ${contact} and ${isKnown} and country_code_1 = ${country_code_1}`;

migration('2026-12-27 numbers as they are dialled', {
  run(db) {
    for (const table of [People, Memberships])
      for (const { id, ...stored } of db.all<Person>`
        select id, country_code_1, contact from ${nameOf(table)}
        where contact like '0%' or length(contact) > ${mobileDigits} or country_code_1 <> ${india}`) {
        const country_code_1 = stored.country_code_1.replace(/^0+/, '') || india;
        const contact = mobileNumber(stored.contact, country_code_1) ?? stored.contact.replace(/^0+/, '');
        db.update(table, id, { country_code_1, contact });
      }
    // Those who could not be found by their number so far.
    db.run`
      update memberships set person_id = (
        select min(id) from people
        where contact = memberships.contact and country_code_1 = memberships.country_code_1 and is_verified = 1)
      where person_id is null and ${isKnown}`;
  },
  rebuild: [People, Memberships],
});

/** On `memberships`: tells people apart. Whoever has no login yet counts by each membership. */
export const personKey = sql`coalesce(person_id, -id)`;

/** Those of the memberships that are not this person's, who may live where they serve on the committee. */
export const membershipsOfOthers = (db: ReadOnlyDatabase, ids: readonly number[], { id }: Pick<Person, 'id'>) =>
  db.all<{ id: number }>`
    select id from memberships where id in ${anyOf(ids)} and person_id is not ${id}`.map(other => other.id);
