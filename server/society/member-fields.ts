/*
 * Turns the posted fields of a member's form into checked values. `readers` holds one rule for
 * each field, `fields` lists their names, and `readFields` applies the rules to the names that the
 * caller picks. So the caller decides whether a missing field is read as blank or left out.
 */
import type { MemberForm } from '../../protocol/society/members.ts';
import { countryCode, email, integer, mobile, number, otherNumber, required, text } from '../core/requests/read.ts';
import type { Membership } from '../core/society/records.ts';

/**
 * Zero is allowed, for a household that was never counted, and 99 is the most.
 */
const headCount = (value: unknown, label: string) => integer(value, label, 0, 99);

export type Field = keyof MemberForm;

/** The country's code that stands beside a number. */
const codeBeside = {
  contact: 'country_code_1',
  contact2: 'country_code_2',
  billing_mobile: 'country_code_billing',
} as const;

/** Validate a member's fields, in the committee's form and in the member's own. */
const readers: Record<Field, (value: unknown, country_code: string) => string | number> = {
  first_name: value => required(value, 'First Name', 60),
  last_name: value => text(value, 'Last Name', 60),
  country_code_1: countryCode,
  contact: (value, code) => required(mobile(value, code), 'Mobile Number'),
  email: value => email(value),
  member_count: value => headCount(value, 'Adult Members Count'),
  child_member_count: value => headCount(value, 'Child Members Count'),
  address: value => text(value, 'Address', 500),
  billing_name: value => text(value, 'Billing Name', 120),
  billing_email: value => email(value, 'Billing Email'),
  country_code_billing: countryCode,
  billing_mobile: (value, code) => otherNumber(value, code, 'Billing Mobile Number'),
  billing_address: value => text(value, 'Billing Address', 500),
  sq_feet: value => number(value, 'Area in Square Feet', 0, 1e6),
  gst_number: value => text(value, 'GST Number', 20),
  country_code_2: countryCode,
  contact2: (value, code) => otherNumber(value, code, 'Mobile Number 2'),
  business_type: value => text(value, 'Business Type', 120),
  work: value => text(value, 'Work', 120),
};

/**
 * Taken from `readers`, whose type demands a rule for each key of the form, so a new field cannot
 * be missing here.
 */
export const fields = Object.keys(readers) as Field[];

/** Reads these fields of a form. A number's code may be stored already. */
export const readFields = <Name extends Field>(
  names: readonly Name[],
  posted: Partial<Record<Field, unknown>>,
  stored?: Membership,
) =>
  Object.fromEntries(
    names.map(name => {
      // Three fields have a code beside them. For the others this is undefined, and their readers
      // ignore the code they are given.
      const code = codeBeside[name as keyof typeof codeBeside];
      // A posted code wins over the stored one. An edit that posts just `contact2` is checked
      // against the stored `country_code_2`.
      return [name, readers[name](posted[name], countryCode(posted[code] ?? stored?.[code]))];
    }),
  ) as Partial<Pick<Membership & { sq_feet: number }, Name>>;
