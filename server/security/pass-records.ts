import { randomInt } from 'node:crypto';
import { format_date } from '../../protocol/dates.ts';
import { codeLength, gatePassStatus, type GatePass } from '../../protocol/security/gate-passes.ts';
import type { CardHolder } from '../../protocol/security/identity.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { sql, type Fragment } from '../core/database/sql.ts';
import { Refusal } from '../core/refusal.ts';
import { Memberships, People, Societies, Units } from '../core/society/records.ts';
import { nameIn, purposes, visitorTypes } from '../gatekeeper/visitor-options.ts';
import { StaffLinks } from './staff-records.ts';

const { id, text, of, maybe } = types;

export const GatePasses = table(
  'gate_passes',
  {
    id,
    society_id: of(Societies),
    /** The unit and the resident who issued it; neither on a pass of the committee. It ends when they move out. */
    unit_id: maybe(Units),
    resident_id: maybe(Memberships, 'cascade'),
    /** The daily helper whose pass it is. It ends with their work for the unit. */
    link_id: maybe(StaffLinks, 'cascade'),
    code: text,
    name: text,
    contact: text,
    email: text,
    address: text,
    /** A file among people's pictures. It is never deleted: visits and reissued passes show it too. */
    image: text,
    type_id: types.integer,
    purpose_id: types.integer,
    total_person: types.integerOr(1),
    start_date: text,
    end_date: text,
    is_cancelled: types.flag,
  },
  {
    unique: ['code'],
    indexes: ['society_id, end_date', 'unit_id', 'resident_id', 'link_id'],
    // The guard finds a helper's passes by the name and number that they have now.
    triggers: {
      helper_renamed: `after update of first_name, last_name, membership_id on staff_links begin
        update gate_passes set name = trim(new.first_name || ' ' || new.last_name),
          contact = (select contact from memberships where id = new.membership_id)
        where link_id = new.id; end`,
      helper_number_changed: `after update of contact on memberships when new.contact != old.contact begin
        update gate_passes set contact = new.contact
        where link_id in (select id from staff_links where membership_id = new.id); end`,
    },
  },
);

export const IdentityCards = table(
  'identity_cards',
  { id, person_id: of(People, 'cascade'), code: text },
  { unique: ['person_id', 'code'] },
);

/** A random code that neither a pass nor a card has. It never begins with 0, so it survives being read as a number. */
export function newGateCode(db: ReadOnlyDatabase): string {
  const code = String(randomInt(10 ** (codeLength - 1), 10 ** codeLength));
  return db.find(GatePasses, { code }) || db.find(IdentityCards, { code }) ? newGateCode(db) : code;
}

/** A condition on `gate_passes`: neither ended early nor past its last day. */
export const isUnexpired = (today: string) => sql`(not is_cancelled and end_date >= ${today})`;

type Reader = { db: ReadOnlyDatabase; today: string };

/** The passes that meet a condition on `gate_passes`, newest first. A helper's pass without a picture has the helper's. */
export const passesWhere = ({ db, today }: Reader, condition: Fragment, limit = -1): GatePass[] =>
  db.all<GatePass>`
    select id, code, name, contact, email, address, type_id, purpose_id, total_person, start_date, end_date,
      coalesce(nullif(image, ''), (select image from staff_links where id = link_id), '') as image,
      iif(${isUnexpired(today)}, ${gatePassStatus.valid}, ${gatePassStatus.expired}) as status,
      coalesce(link_id, 0) as data_id, coalesce(unit_id, 0) as unit_id,
      coalesce((
        select wings.name || ' ' || number from units join wings on wings.id = wing_id
        where units.id = unit_id), '') as flat_number
    from gate_passes where ${condition} order by id desc limit ${limit}`.map(pass => ({
    ...pass,
    type_name: nameIn(visitorTypes, pass.type_id),
    purpose: nameIn(purposes, pass.purpose_id),
  }));

/** The daily helper whose pass it is, as a worker of the society. */
export const workerWith = (db: ReadOnlyDatabase, { data_id }: GatePass) =>
  db.find(StaffLinks, { id: data_id })?.membership_id;

/** Refuses a pass that lets nobody in today. */
export function checkValidity({ name, status, start_date }: GatePass, today: string) {
  if (status !== gatePassStatus.valid) throw new Refusal(`The gate pass of ${name} has expired.`);
  if (start_date > today) throw new Refusal(`The gate pass of ${name} is valid only from ${format_date(start_date)}.`);
}

export const holderOfCard = (db: ReadOnlyDatabase, code: string) =>
  db.one<CardHolder>`
    select people.id, code, first_name, last_name, trim(first_name || ' ' || last_name) as name,
      country_code_1, contact, image
    from identity_cards join people on people.id = person_id where code = ${code}`;
