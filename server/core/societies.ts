import { unlimitedRole } from '../../protocol/society/access.ts';
import type { Database } from './database.ts';
import { Societies, type Membership, type Society } from './records.ts';

/** A society as the app gets it: with what is counted from its wings. */
export function societyRecord(db: Database, society: Society) {
  const { wings, units, ready } = db.one<{ wings: number; units: number; ready: number }>`
    select count(*) as wings, coalesce(min(is_setup), 0) as ready,
      (select count(*) from units where society_id = ${society.id} and status <> 4) as units
    from wings where society_id = ${society.id}`!;
  return { ...society, total_wings: wings || society.total_wings, total_unit: units, is_setup: ready };
}

/** Call before a wing becomes unfinished: the committee of a running society must still reach its dashboard. */
export function rememberSetUp(db: Database, society: Society) {
  if (societyRecord(db, society).is_setup) db.update(Societies, society.id, { was_set_up: 1 });
}

/** Who may say what a society is and how many wings it has. */
export const mayFound = ({ role, status, permission_id, permission_wing_id }: Membership) =>
  role === 'admin' && status === 1 && permission_id === unlimitedRole && !permission_wing_id;
