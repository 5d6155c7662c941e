import type { Named } from '../../../protocol/options.ts';
import { unlimitedRole } from '../../../protocol/society/access.ts';
import { memberStatus } from '../../../protocol/society/members.ts';
import type { Society as SentSociety } from '../../../protocol/society/societies.ts';
import { unitStatus } from '../../../protocol/units.ts';
import type { Database, ReadOnlyDatabase } from '../database/database.ts';
import { sql, when } from '../database/sql.ts';
import { unitLabel } from './layout.ts';
import { isActiveResident } from './occupancy.ts';
import { Societies, type Membership, type Society } from './records.ts';

export const maxWings = 50;

/** A society's wings for tabs and pickers, oldest first; only one where `wing_id` is given. */
export const wingNamesOf = (db: ReadOnlyDatabase, society_id: number, wing_id = 0) =>
  db.all<Named>`
    select id, name from wings where society_id = ${society_id} ${when(wing_id, sql`and id = ${wing_id}`)} order by id`;

/** What the dashboard is titled with: the society, and which home if its person has several there, lest they pay for another. */
export function titleFor(db: ReadOnlyDatabase, { person_id, unit_id }: Membership, { id, name }: Society) {
  const homes = db.value<number>`
    select count(*) from memberships where society_id = ${id} and person_id = ${person_id} and ${isActiveResident}`!;
  return unit_id && homes > 1 ? `${unitLabel(db, unit_id)}, ${name}` : name;
}

/** A society as the app gets it. `total_unit` counts the units that the grids show. */
export function societyRecord(db: ReadOnlyDatabase, society: Society): SentSociety {
  const { id, name, code, type, address, state_id, city_id, contact, email, image } = society;
  const { register_no, gst_number, billing_name, billing_email, billing_mobile, billing_address } = society;
  const { wings, total_unit, is_setup } = db.one<{ wings: number; total_unit: number; is_setup: number }>`
    select count(*) as wings, coalesce(min(is_setup), 0) as is_setup, (
      select count(*) from units
      where society_id = ${id} and status not in (${unitStatus.closed}, ${unitStatus.noUnit})) as total_unit
    from wings where society_id = ${id}`!;
  const profile = { id, name, code, type, address, state_id, city_id, contact, email, image };
  const billing = { register_no, gst_number, billing_name, billing_email, billing_mobile, billing_address };
  return { ...profile, ...billing, total_wings: wings || society.total_wings, total_unit, is_setup };
}

/** What the form of an unfinished society edits. State and city are one value, or a city could come into another state. */
export const setUpForm = ({ type, name, total_wings, state_id, city_id, address }: SentSociety) => ({
  type,
  name,
  total_wings,
  address,
  place: { state_id, city_id },
});

/** Call before a wing becomes unfinished: the committee of a running society must still reach its dashboard. */
export function rememberSetUp(db: Database, society: Society) {
  if (societyRecord(db, society).is_setup) db.update(Societies, society.id, { was_set_up: 1 });
}

/** Whether a member may change an unfinished society's type and its number of wings. */
export const mayFound = ({ role, status, permission_id, permission_wing_id }: Membership) =>
  role === 'admin' && status === memberStatus.active && permission_id === unlimitedRole && !permission_wing_id;
