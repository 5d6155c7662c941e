import type { Role } from '../../protocol/endpoint.ts';
import type { Society as SentSociety } from '../../protocol/society/societies.ts';
import { table } from './database.ts';

/** The records that every feature stands on. A feature declares the tables that only it uses in its own file. */

/** Never given twice: a screen or a notification that names a deleted record must not reach a new one. */
const id = 'integer primary key autoincrement';
const text = "text not null default ''";
const count = 'integer not null default 0';
const of = (what: string) => `integer not null references ${what} on delete cascade`;
const maybe = (what: string) => `integer references ${what} on delete set null`;
export const types = { id, text, count, amount: count, json: "text not null default '{}'", of, maybe };

/** Somebody with a login of their own. A number counts as theirs once a code sent to it came back. */
export type Person = {
  id: number;
  first_name: string;
  last_name: string;
  email: string;
  country_code_1: string;
  contact: string;
  is_verified: number;
  password: string;
  image: string;
  created_at: string;
};
table(
  'people',
  {
    id,
    first_name: text,
    last_name: text,
    email: text,
    country_code_1: "text not null default '91'",
    contact: text,
    is_verified: count,
    password: text,
    image: text,
    created_at: text,
  },
  'contact',
  'email',
);

/** What the app gets, without what is counted from the wings. */
export type Society = Omit<SentSociety, 'total_unit' | 'is_setup'> & { is_sponser: number; contact_hide: number };
table(
  'societies',
  {
    id,
    name: text,
    code: text,
    type: 'integer not null default 1',
    address: text,
    state_id: count,
    city_id: count,
    total_wings: count,
    register_no: text,
    gst_number: text,
    billing_name: text,
    billing_email: text,
    billing_mobile: text,
    billing_address: text,
    contact: text,
    email: text,
    image: text,
    is_sponser: count,
    contact_hide: 'integer not null default 1',
  },
  'unique code',
);

export type WingRow = {
  id: number;
  society_id: number;
  name: string;
  total_floor: number;
  max_unit_per_floor: number;
  number_format: number;
  is_setup: number;
  is_custom: number;
};
table(
  'wings',
  {
    id,
    society_id: of('societies'),
    name: text,
    total_floor: count,
    max_unit_per_floor: count,
    number_format: 'integer not null default 1',
    is_setup: count,
    is_custom: count,
  },
  'society_id',
);

/** One place of a wing's grid. `floor` and `position` count from 0, the lowest floor and the leftmost place. */
export type UnitRow = {
  id: number;
  society_id: number;
  wing_id: number;
  floor: number;
  position: number;
  number: string;
  status: number;
};
table(
  'units',
  {
    id,
    society_id: of('societies'),
    wing_id: of('wings'),
    floor: count,
    position: count,
    number: text,
    status: 'integer not null default 1',
  },
  'unique wing_id, floor, position',
  'society_id',
);

/**
 * One person's place in one society: a committee member, the owner or tenant of a unit, a guard, a worker or a vendor.
 * The committee enters names and numbers; `person_id` joins the login whose verified number it is.
 */
export type Membership = {
  id: number;
  society_id: number;
  role: Role;
  person_id: number | null;
  /** 0 waits for the committee or is inactive, 1 active, 3 declined. */
  status: number;
  first_name: string;
  last_name: string;
  country_code_1: string;
  contact: string;
  email: string;
  image: string;
  /** Residents: their unit, as its owner (1) or tenant (3). */
  unit_id: number | null;
  unit_status_id: number;
  /** Committee: their admin role, and the wing that they are limited to (0 = none). */
  permission_id: number;
  permission_wing_id: number;
  last_login: string;
  created_at: string;
  /** Residents: their household, their billing contact, and what else the register holds. */
  address: string;
  member_count: number;
  child_member_count: number;
  billing_name: string;
  billing_email: string;
  country_code_billing: string;
  billing_mobile: string;
  billing_address: string;
  sq_feet: number;
  gst_number: string;
  invoice_prefix: string;
  country_code_2: string;
  contact2: string;
  business_type: string;
  work: string;
  consumer_id: string;
};
table(
  'memberships',
  {
    id,
    society_id: of('societies'),
    role: text,
    person_id: maybe('people'),
    status: 'integer not null default 1',
    first_name: text,
    last_name: text,
    country_code_1: "text not null default '91'",
    contact: text,
    email: text,
    image: text,
    unit_id: 'integer references units on delete cascade',
    unit_status_id: count,
    permission_id: count,
    permission_wing_id: count,
    last_login: text,
    created_at: text,
    address: text,
    member_count: count,
    child_member_count: count,
    billing_name: text,
    billing_email: text,
    country_code_billing: "text not null default '91'",
    billing_mobile: text,
    billing_address: text,
    sq_feet: 'real not null default 0',
    gst_number: text,
    invoice_prefix: text,
    country_code_2: "text not null default '91'",
    contact2: text,
    business_type: text,
    work: text,
    consumer_id: text,
  },
  // Holds all that is asked of a whole society at once: who has which unit, and how many live there.
  'society_id, role, status, unit_id, unit_status_id, member_count, child_member_count',
  'person_id',
  'contact',
  'unit_id',
);

/** A named set of rights for committee members. The built-in role 1 belongs to every society and may do everything. */
export type AdminRole = { id: number; society_id: number | null; name: string; data: string };
table(
  'admin_roles',
  { id, society_id: 'integer references societies on delete cascade', name: text, data: types.json },
  'society_id',
);

/** What the owners (1) or tenants (3) of a society may use. Without a record they may use everything. */
table(
  'member_permissions',
  { id, society_id: of('societies'), unit_status_id: count, data: types.json },
  'unique society_id, unit_status_id',
);
