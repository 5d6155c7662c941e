import { sql, type Fragment } from '../database/sql.ts';

/**
 * Whether `contact` is the mobile number that is searched for, or holds its digits. A whole number may be typed with any
 * country code, or with a 0 in front.
 */
export function hasNumber(search: string): Fragment {
  const digits = /^[+\d\s().-]+$/.test(search) ? search.replace(/\D/g, '') : '';
  if (!digits) return sql`0`;
  return sql`(instr(contact, ${digits}) or length(contact) >= 8 and instr(${digits}, contact))`;
}

/** Whether every word of the search is in somebody's first and last name, in any order. */
export function isNamed(search: string): Fragment {
  const name = sql`lower(concat_ws(' ', first_name, last_name))`;
  const words = search.split(/\s+/).map(word => sql`instr(${name}, lower(${word}))`);
  return sql`(${words.reduce((all, one) => sql`${all} and ${one}`)})`;
}
