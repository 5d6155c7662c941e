import type { Database } from './database.ts';
import type { Person } from './records.ts';

/**
 * The committee enters names and numbers; a membership belongs to the person who proved that its number is theirs.
 * Whoever merely registers somebody's number gets nothing of theirs.
 */
export const ownerOf = (db: Database, country_code_1: string, contact: string): number | null =>
  (contact &&
    db.one<Person>`
      select id from people where contact = ${contact} and country_code_1 = ${country_code_1} and is_verified = 1`
      ?.id) ||
  null;

/** Gives a person, whose number has just been verified, the memberships that wait for it. */
export const claimMemberships = (db: Database, { id, country_code_1, contact }: Person) => db.run`
  update memberships set person_id = ${id}
  where person_id is null and contact = ${contact} and country_code_1 = ${country_code_1}`;
