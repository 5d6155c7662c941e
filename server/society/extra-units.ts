import { MEMBER_MULTIPLE_OWNER_SAVE, memberStatus, memberType } from '../../protocol/society/members.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer } from '../core/requests/answer.ts';
import { unitLabel } from '../core/society/layout.ts';
import { checkVacancy, ExtraUnits, isActive, occupancyOf } from '../core/society/occupancy.ts';
import { id, record } from '../core/requests/read.ts';
import { Refusal } from '../core/refusal.ts';
import { residentOf, unitOf } from './residents.ts';

/** The app posts the whole society's map of units. Only the entries of this one owner are read from it. */
answer('admin', MEMBER_MULTIPLE_OWNER_SAVE, { permission: adminMay.editMemberOrAnnouncement }, call => {
  const { db, society, member, body } = call;
  const { resident: owner } = residentOf(call, body.id);
  if (owner.status !== memberStatus.active || owner.unit_status_id !== memberType.owner)
    throw new Refusal('Only an active owner can have more units.');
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
    if (after.has(unit.id)) checkVacancy(db, unit, memberType.owner);
    db.run`delete from extra_units where unit_id = ${unit.id}`;
    if (!after.has(unit.id)) continue;
    db.insert(ExtraUnits, { unit_id: unit.id, membership_id: owner.id });
    // If they have asked for it, they need no answer any more.
    db.run`delete from memberships where unit_id = ${unit.id} and person_id = ${owner.person_id} and not ${isActive}`;
  }
  return { message: 'Units saved.' };
});
