import { unitStatus } from '../../protocol/units.ts';
import { Refusal } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { id } from '../core/requests/read.ts';
import { isDenied, own } from '../core/requests/rights.ts';
import { occupantsOf } from '../core/society/occupancy.ts';
import { Memberships, Units } from '../core/society/records.ts';

type Context = Pick<MemberCall, 'db' | 'society'>;

/** The unit that the committee has tapped on a grid. No wing limit applies to bookings and documents. */
export function chosenUnit(call: Context, posted: unknown) {
  if (!id(posted)) throw new Refusal('Please choose a unit.');
  const unit = own(call, Units, posted);
  if (unit.status === unitStatus.noUnit || unit.status === unitStatus.closed) throw new Refusal('This unit is closed.');
  return unit;
}

/** The membership ids of a unit's owner and tenant, as far as they have the permission. */
export const residentsOfUnit = ({ db }: Context, unit_id: number, permission: number) =>
  Object.values(occupantsOf(db, { id: unit_id })).filter(
    id => id && !isDenied(db, db.get(Memberships, id), permission),
  );
