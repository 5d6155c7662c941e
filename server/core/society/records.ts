import { roles } from '../../../protocol/endpoint.ts';
import { countriesWithZero } from '../../../protocol/mobile-numbers.ts';
import { memberStatus } from '../../../protocol/society/members.ts';
import { societyType } from '../../../protocol/society/societies.ts';
import { numberFormat, unitStatus } from '../../../protocol/units.ts';
import { migration, table, types, type Row } from '../database/schema.ts';

/** The tables that all features share. A feature declares the tables that only it uses in its own file. */

const { id, text, integer, flag, json, of, maybe } = types;
const countryCode = types.textOr('91');

/** Handlers bring a number into this form by `mobileNumber`. Zeros alone stand for "not known". */
const asDialled = `contact not glob '0*[1-9]*' or country_code_1 in (${countriesWithZero.map(code => `'${code}'`).join()})`;

/** Somebody with a login. Their number counts as theirs once they have entered a code that was sent to it. */
export const People = table(
  'people',
  {
    id,
    first_name: text,
    last_name: text,
    email: text,
    country_code_1: countryCode,
    contact: text,
    is_verified: flag,
    password: text,
    image: text,
    created_at: text,
  },
  { indexes: ['contact', 'email'], checks: [asDialled] },
);
export type Person = Row<typeof People>;

export const Societies = table(
  'societies',
  {
    id,
    name: text,
    /** The joining code. */
    code: text,
    type: types.integerOr(societyType.building),
    address: text,
    state_id: integer,
    city_id: integer,
    total_wings: integer,
    register_no: text,
    gst_number: text,
    billing_name: text,
    billing_email: text,
    billing_mobile: text,
    billing_address: text,
    contact: text,
    email: text,
    image: text,
    is_sponser: flag,
    /** The society was completely set up before one of its wings was emptied or added. See `rememberSetUp`. */
    was_set_up: flag,
    /** Despite its name, 0 hides members' numbers from residents. */
    contact_hide: types.integerOr(1),
  },
  { unique: ['code'] },
);
export type Society = Row<typeof Societies>;

export const Wings = table(
  'wings',
  {
    id,
    society_id: of(Societies),
    name: text,
    total_floor: integer,
    max_unit_per_floor: integer,
    number_format: types.integerOr(numberFormat.byFloor),
    is_setup: flag,
    is_custom: integer,
  },
  { indexes: ['society_id'] },
);
export type WingRow = Row<typeof Wings>;

/**
 * One cell of a wing's grid. `floor` and `position` count from 0, the lowest floor and the leftmost cell. A row with the
 * status `noUnit` is only a gap in the grid: it has no members or records, and is never billed.
 */
export const Units = table(
  'units',
  {
    id,
    society_id: of(Societies),
    wing_id: of(Wings),
    floor: integer,
    position: integer,
    number: text,
    status: types.integerOr(unitStatus.owner),
    /** The area in square feet, 0 while it is unknown. */
    sq_feet: types.real,
    consumer_id: text,
  },
  { unique: ['wing_id, floor, position'], indexes: ['society_id'] },
);
export type UnitRow = Row<typeof Units>;

/** For the trigger below: a billing detail that was the member's `own` value becomes their new one. */
const follow = (billing: string, own: (row: 'old' | 'new') => string, also = '') => `
  update memberships set ${billing} = ${own('new')} ${also}
  where id = new.id and old.${billing} = ${own('old')} and new.${billing} = old.${billing} and old.${billing} != '';`;

/**
 * One person's role in one society: a committee member, the owner or tenant of a unit, a guard, a worker or a vendor.
 * The committee enters names and numbers; `person_id` is the login that has verified the number.
 *
 * A membership never passes from one login to another, and can always be deleted. So a reference to it must either
 * cascade (what is personal) or be set null (a past event, which also keeps the unit and a copy of the name).
 */
export const Memberships = table(
  'memberships',
  {
    id,
    society_id: of(Societies),
    role: types.oneOf(roles),
    person_id: maybe(People),
    status: types.integerOr(memberStatus.active),
    first_name: text,
    last_name: text,
    country_code_1: countryCode,
    contact: text,
    email: text,
    image: text,
    /** Residents: their unit, and their `memberType` in it. */
    unit_id: maybe(Units),
    unit_status_id: integer,
    /** Committee: their admin role, and the wing that they are limited to (0 = none). */
    permission_id: integer,
    permission_wing_id: integer,
    /** When they last opened it; empty until they do, for anybody's number can be entered. */
    last_login: text,
    has_seen_intro: flag,
    /** For residents, the start of their time as the unit's owner or tenant. */
    created_at: text,
    /** Residents: their household, their billing contact, and the member form's other fields. */
    address: text,
    member_count: integer,
    child_member_count: integer,
    billing_name: text,
    billing_email: text,
    country_code_billing: countryCode,
    billing_mobile: text,
    billing_address: text,
    gst_number: text,
    country_code_2: countryCode,
    contact2: text,
    business_type: text,
    work: text,
  },
  {
    indexes: [
      // Covers the queries over a whole society: who has which unit, and how many live there.
      'society_id, role, status, unit_id, unit_status_id, member_count, child_member_count',
      'person_id, society_id, last_login',
      'contact',
      'unit_id',
    ],
    checks: [asDialled],
    triggers: {
      another_login: `after update of person_id on memberships when new.person_id is not old.person_id begin
        update memberships set last_login = '' where id = new.id; end`,
      // Reminders go to the billing number, which must not stay behind when somebody changes the member's own.
      billing_follows: `after update of first_name, last_name, country_code_1, contact, email, address on memberships begin
        ${follow('billing_name', row => `trim(${row}.first_name || ' ' || ${row}.last_name)`)}
        ${follow('billing_mobile', row => `${row}.contact`, ', country_code_billing = new.country_code_1')}
        ${follow('billing_email', row => `${row}.email`)}
        ${follow('billing_address', row => `${row}.address`)} end`,
    },
  },
);
export type Membership = Row<typeof Memberships>;

migration('2026-12-27 the country of copied billing numbers', {
  // The profile's form used to copy the number without its country code.
  run: db => db.run`
    update memberships set country_code_billing = country_code_1 where billing_mobile = contact and contact != ''`,
});

/** A named permission map for committee members. The built-in `unlimitedRole` has no society and allows everything. */
export const AdminRoles = table(
  'admin_roles',
  { id, society_id: maybe(Societies), name: text, data: json },
  { indexes: ['society_id'] },
);

/** The permission map of a society's owners or tenants. Without a row they have the default map. */
export const MemberPermissions = table(
  'member_permissions',
  { id, society_id: of(Societies), unit_status_id: integer, data: json },
  { unique: ['society_id, unit_status_id'] },
);
