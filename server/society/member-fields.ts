import type { MemberForm } from '../../protocol/society/members.ts';
import { countryCode, email, integer, number, phone, required, text } from '../core/requests/read.ts';

const headCount = (value: unknown, label: string) => integer(value, label, 0, 99);

export type Field = keyof MemberForm;

/** Validate a member's fields, in the committee's form and in the member's own. */
export const readers: Record<Field, (value: unknown) => string | number> = {
  first_name: value => required(value, 'First Name', 60),
  last_name: value => text(value, 'Last Name', 60),
  country_code_1: countryCode,
  contact: value => required(phone(value), 'Mobile Number'),
  email: value => email(value),
  member_count: value => headCount(value, 'Adult Members Count'),
  child_member_count: value => headCount(value, 'Child Members Count'),
  address: value => text(value, 'Address', 500),
  billing_name: value => text(value, 'Billing Name', 120),
  billing_email: value => email(value, 'Billing Email'),
  country_code_billing: countryCode,
  billing_mobile: value => phone(value, 'Billing Mobile Number', 10),
  billing_address: value => text(value, 'Billing Address', 500),
  sq_feet: value => number(value, 'Area in Square Feet', 0, 1e6),
  gst_number: value => text(value, 'GST Number', 20),
  country_code_2: countryCode,
  contact2: value => phone(value, 'Mobile Number 2', 10),
  business_type: value => text(value, 'Business Type', 120),
  work: value => text(value, 'Work', 120),
};

export const fields = Object.keys(readers) as Field[];
