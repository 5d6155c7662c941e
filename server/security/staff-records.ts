import { numbered } from '../../protocol/options.ts';
import { attendanceStatus } from '../../protocol/security/attendance.ts';
import type { Service, StaffMember } from '../../protocol/security/staff.ts';
import type { Database, ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types, type Row } from '../core/database/schema.ts';
import { sql, type Fragment } from '../core/database/sql.ts';
import type { Work } from '../core/requests/answer.ts';
import { isKnown } from '../core/society/people.ts';
import { Memberships, Societies, Units, type Membership } from '../core/society/records.ts';
import { holderOf, isSameHire } from '../society/holders.ts';

const { id, text, of, maybe } = types;

export const services: Service[] = numbered(1, [
  'Maid',
  'Cook',
  'Driver',
  'Nanny',
  'Caretaker',
  'Car Cleaner',
  'Laundry',
  'Milk Delivery',
  'Newspaper Delivery',
  'Tutor',
  'Housekeeping',
  'Gardener',
  'Electrician',
  'Plumber',
  'Carpenter',
  'Painter',
  'Lift Operator',
  'Pest Control',
  'Manager',
  'Accountant',
  'Other',
]);

export const photoFolder = '/storage/user/';
export const idCardFolder = '/uploads/id_image/';

/** The link that names a membership: the society's, or else the oldest. The SQL also serves triggers. */
const copyName = (row: 'new' | 'old') => `
  update memberships set (first_name, last_name, email, image) = (
    select first_name, last_name, email, image from staff_links
    where membership_id = ${row}.membership_id order by kind <> 'staff', id limit 1)
  where id = ${row}.membership_id and exists (select 1 from staff_links where membership_id = ${row}.membership_id);`;

const leaveMembership = `
  ${copyName('old')}
  delete from memberships
  where id = old.membership_id and not exists (select 1 from staff_links where membership_id = old.membership_id);`;

/**
 * A person's work for a society or for one of its units, with what that employer has entered about them. All their links
 * in a society share one worker membership, which holds the mobile number, and which ends with the last link.
 * Triggers see to that, because a helper's link also ends when the resident who made it moves out.
 */
export const StaffLinks = table(
  'staff_links',
  {
    id,
    society_id: of(Societies),
    membership_id: of(Memberships, 'cascade'),
    /** A `profile` is in no register: it holds the own profile of a vendor, who has no other link. */
    kind: types.oneOf(['staff', 'helper', 'profile']),
    /** Helpers: the unit for which they work, and the resident who added them. */
    unit_id: maybe(Units),
    resident_id: maybe(Memberships, 'cascade'),
    first_name: text,
    last_name: text,
    email: text,
    /** Ids of `services`, joined by commas. */
    designation_id: text,
    address: text,
    notes: text,
    image: text,
    id_image: text,
    /** The day of linking. */
    start_date: text,
  },
  {
    indexes: ['society_id, kind', 'membership_id', 'unit_id', 'resident_id'],
    triggers: {
      staff_link_added: `after insert on staff_links begin ${copyName('new')} end`,
      staff_link_changed: `after update on staff_links begin ${copyName('new')} ${leaveMembership} end`,
      staff_link_removed: `after delete on staff_links begin
        delete from files where path in ('${photoFolder}' || old.image, '${idCardFolder}' || old.id_image);
        ${leaveMembership} end`,
    },
  },
);
export type StaffLink = Row<typeof StaffLinks>;

/** One day of one link. It outlives the link, with a copy of the name. */
export const Attendance = table(
  'attendance',
  {
    id,
    society_id: of(Societies),
    link_id: maybe(StaffLinks, 'set null'),
    unit_id: maybe(Units),
    name: text,
    day: text,
    status: types.oneOf(Object.values(attendanceStatus)),
  },
  { unique: ['link_id, day'], indexes: ['unit_id'] },
);

const dayRows = (links: Fragment, day: string, status: number) => sql`
  insert into attendance (society_id, link_id, unit_id, name, day, status)
  select society_id, id, unit_id, trim(first_name || ' ' || last_name), ${day}, ${status}
  from staff_links where ${links}`;

/** The gate has let a worker in today, for everybody they work for. A mark of the committee holds over this. */
export const recordArrival = ({ db, today }: Pick<Work, 'db' | 'today'>, membership_id: number) =>
  db.run`${dayRows(sql`membership_id = ${membership_id}`, today, attendanceStatus.present)} on conflict do nothing`;

export const markDay = (db: Database, link_id: number, day: string, status: number) =>
  db.run`${dayRows(sql`id = ${link_id}`, day, status)} on conflict do update set status = excluded.status`;

export const serviceNames = (designation_id: string) =>
  designation_id
    .split(',')
    .flatMap(chosen => services[Number(chosen) - 1]?.name ?? [])
    .join(',');

/** The links that meet a condition on the table `staff_links`, by name, with all that their employer has entered. */
export const staffWhere = (db: ReadOnlyDatabase, condition: Fragment): StaffMember[] =>
  db.all<StaffMember>`
    select id, first_name, last_name,
      (select country_code_1 from memberships where id = membership_id) as country_code_1,
      (select contact from memberships where id = membership_id) as contact,
      email, image, id_image, designation_id, address, notes
    from staff_links where ${condition} order by first_name collate nocase, last_name, id`.map(row => ({
    ...row,
    designation_name: serviceNames(row.designation_id),
  }));

/** A condition on `staff_links`: the society's own staff, without its residents' helpers. */
export const isStaffOf = (society_id: number) =>
  sql`staff_links.society_id = ${society_id} and staff_links.kind = 'staff'`;

type Job = Pick<Membership, 'society_id' | 'role' | 'country_code_1' | 'contact'>;

/** The society's guards, workers or vendors with this number. Only workers may share one. */
export const hiredWith = (db: Database, { society_id, role, country_code_1, contact }: Job) =>
  db.all<Membership>`
    select * from memberships
    where society_id = ${society_id} and role = ${role} and country_code_1 = ${country_code_1}
      and contact = ${contact} and ${isKnown} order by id`;

export type Hired = Pick<Membership, 'first_name' | 'contact'> &
  Partial<Pick<Membership, 'last_name' | 'country_code_1' | 'email'>>;

/**
 * Returns the id of the society's guard, worker or vendor membership for a mobile number, which is made if there is none.
 * Workers who share a phone have different first names. It belongs to the login that has verified the number, now or
 * later. Refuses a number that nobody could verify. To end it with its sessions, delete the row.
 */
export function membershipFor(
  { db, now }: Pick<Work, 'db' | 'now'>,
  society_id: number,
  role: 'visitor' | 'worker' | 'vendor',
  { first_name, last_name, contact, country_code_1 = '91', email }: Hired,
): number {
  const person_id = holderOf(db, { country_code_1, contact });
  const key = { society_id, role, country_code_1, contact };
  return (
    hiredWith(db, key).find(held => isSameHire(held, { first_name }))?.id ??
    db.insert(Memberships, { ...key, person_id, first_name, last_name, email, created_at: now })
  );
}
