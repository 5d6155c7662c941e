import { adminMay } from '../../protocol/permissions.ts';
import { MEMBER_MULTIPLE_OWNER_SAVE, memberStatus, memberType } from '../../protocol/society/members.ts';
import { Refusal } from '../core/refusal.ts';
import { answer } from '../core/requests/answer.ts';
import { id, record } from '../core/requests/read.ts';
import { edits } from '../core/requests/versions.ts';
import { unitLabel } from '../core/society/layout.ts';
import { ExtraUnits, isActive, moveIn } from '../core/society/occupancy.ts';
import { recordPastMember } from './past-members.ts';
import { residentOf, unitIdsOf, unitOf } from './residents.ts';

/** The app posts the whole society's map of units. Only the entries of this one owner are read from it. */
answer('admin', MEMBER_MULTIPLE_OWNER_SAVE, { permission: adminMay.editMemberOrAnnouncement }, call => {
  const { db, body } = call;
  const { resident: owner } = residentOf(call, body.id);
  if (owner.status !== memberStatus.active || owner.unit_status_id !== memberType.owner)
    throw new Refusal('Only an active owner can have more units.');
  const before = unitIdsOf(call, owner);
  const posted = Object.entries(record(body.unit, 'The units'))
    .filter(([, entry]) => id(record(entry, 'The units').user_id) === owner.id)
    .map(([key]) => id(key.replace('unit_', '')));
  const { unit_ids = before } = edits(
    call,
    { unit_ids: before },
    { unit_ids: posted.sort((one, other) => one - other) },
  );
  const after = new Set(unit_ids);

  for (const changed of new Set(before).symmetricDifference(after)) {
    const unit = unitOf(call, changed);
    if (unit.id === owner.unit_id)
      throw new Refusal(`${unitLabel(db, unit.id)} is where this owner is registered, so it stays theirs.`);
    if (after.has(unit.id)) moveIn(db, unit, memberType.owner);
    db.run`delete from extra_units where unit_id = ${unit.id}`;
    if (!after.has(unit.id)) {
      // They may have sold it. The next owner gets none of their papers, and they keep their vehicles.
      recordPastMember(call, owner, unit.id);
      db.run`
        update or replace vehicles set unit_id = ${owner.unit_id} where unit_id = ${unit.id} and resident_id = ${owner.id}`;
      continue;
    }
    db.insert(ExtraUnits, { unit_id: unit.id, membership_id: owner.id });
    // If they have asked for it, they need no answer any more.
    db.run`delete from memberships where unit_id = ${unit.id} and person_id = ${owner.person_id} and not ${isActive}`;
  }
  return { message: 'Units saved.' };
});
