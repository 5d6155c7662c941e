import type { Database, ReadOnlyDatabase } from '../database/database.ts';
import { listOf, sql } from '../database/sql.ts';
import type { Person } from './records.ts';
import { Refusal } from '../refusal.ts';

/** An account costs nothing, so whatever reaches other people needs a proven number. */
export function checkVerified(person: Person) {
  if (!person.is_verified) throw new Refusal('Please verify your mobile number first.');
}

/**
 * The id of the person who has verified this number, or null. The memberships that a committee enters under the number
 * belong to them; registering with a number is not enough.
 */
export const personIdByNumber = (db: Database, country_code_1: string, contact: string): number | null =>
  (contact &&
    db.one<Person>`
      select id from people where contact = ${contact} and country_code_1 = ${country_code_1} and is_verified = 1`
      ?.id) ||
  null;

/** A condition on `people`: those with a typed number, which may begin with its country's code. */
export const ownsNumber = (typed: string) => sql`(
  contact in (${typed}, ${typed.slice(1)}, ${typed.slice(2)}, ${typed.slice(3)})
  and ${typed} in (contact, country_code_1 || contact) and contact <> '')`;

/** Gives a person who has just verified their number the memberships that were entered under it. */
export const claimMemberships = (db: Database, { id, country_code_1, contact }: Person) => db.run`
  update memberships set person_id = ${id}
  where person_id is null and contact = ${contact} and country_code_1 = ${country_code_1}`;

/** Those of the memberships that are not this person's, who may live where they serve on the committee. */
export const membershipsOfOthers = (db: ReadOnlyDatabase, ids: readonly number[], { id }: Pick<Person, 'id'>) =>
  db.all<{ id: number }>`
    select id from memberships where id in ${listOf(ids)} and person_id is not ${id}`.map(other => other.id);
