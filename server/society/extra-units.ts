import { MEMBER_MULTIPLE_OWNER_SAVE } from '../../protocol/society/members.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer } from '../core/answer.ts';
import { unitLabel } from '../core/layout.ts';
import { checkPlace, ExtraUnits, occupancyOf } from '../core/occupancy.ts';
import { id, record } from '../core/read.ts';
import { Refusal } from '../core/refusal.ts';
import { residentOf, unitOf } from './members.ts';

/** The units of one owner, taken from a map of everybody's. What it says of others and of tenants changes nothing. */
answer('admin', MEMBER_MULTIPLE_OWNER_SAVE, { permission: adminMay.editMemberOrAnnouncement }, call => {
  const { db, society, member, body } = call;
  const { resident: owner } = residentOf(call, body.id);
  if (owner.status !== 1 || owner.unit_status_id !== 1) throw new Refusal('Only an active owner can have more units.');
  const unitsIn = (map: Record<string, unknown>) =>
    new Set(
      Object.entries(map)
        .filter(([, entry]) => id(record(entry, 'The units').user_id) === owner.id)
        .map(([key]) => id(key.replace('unit_', ''))),
    );
  const before = unitsIn(occupancyOf(db, society.id, member.permission_wing_id));
  const after = unitsIn(record(body.unit, 'The units'));

  for (const changed of before.symmetricDifference(after)) {
    const unit = unitOf(call, changed);
    if (unit.id === owner.unit_id)
      throw new Refusal(`${unitLabel(db, unit.id)} is where this owner is registered, so it stays theirs.`);
    if (after.has(unit.id)) checkPlace(db, unit, 1);
    db.run`delete from extra_units where unit_id = ${unit.id}`;
    if (after.has(unit.id)) db.insert(ExtraUnits, { unit_id: unit.id, membership_id: owner.id });
  }
  return { message: 'Units saved.' };
});
