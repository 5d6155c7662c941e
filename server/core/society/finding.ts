import { mobileNumber } from '../../../protocol/mobile-numbers.ts';
import { sql, type Fragment } from '../database/sql.ts';

/** Whether `contact` is the mobile number that is searched for, with any country's code, or holds its digits. */
export function hasNumber(search: string): Fragment {
  const digits = search.replace(/\D/g, '');
  if (!digits || /[^+\d\s().-]/.test(search)) return sql`0`;
  const wanted = mobileNumber(search) || digits;
  return sql`(instr(contact, ${wanted}) or (length(contact) >= 8 and instr(${digits}, contact)))`;
}

/** Whether every word of the search, or the first eight, is in somebody's first and last name, in any order. */
export function isNamed(search: string): Fragment {
  const name = sql`lower(concat_ws(' ', first_name, last_name))`;
  const words = search.split(/\s+/, 8).map(word => sql`instr(${name}, lower(${word}))`);
  return sql`(${words.reduce((all, one) => sql`${all} and ${one}`)})`;
}

/** The ids of a society's units whose name contains the text. "a101" and "A-101" find "A 101". */
export function unitsNamed(society_id: number, search: string) {
  const name = search.replace(/[\s-]/g, '');
  return sql`(
    select units.id from wings join units on wing_id = wings.id
    where wings.society_id = ${society_id} and ${name} <> ''
      and instr(lower(replace(replace(wings.name || units.number, ' ', ''), '-', '')), lower(${name})))`;
}
