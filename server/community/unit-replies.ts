import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { migration, types } from '../core/database/schema.ts';
import { nameOf } from '../core/database/sql.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { isActiveResident } from '../core/society/occupancy.ts';
import { Memberships } from '../core/society/records.ts';
import { speakerOf, type Audience } from './audience.ts';

/**
 * A unit has one reply to a meeting, and one to an event. It stands until whoever lives there now replies anew. Its reason,
 * note and number belong to the household that gave it: the unit's other people learn only whether somebody comes.
 */
export const givenBy = {
  resident_id: types.maybe(Memberships, 'set null'),
  /** Who has entered it: a resident, or the committee for them. */
  name: types.text,
  /** 1 if something has changed since, so that a reminder asks this unit too. */
  is_outdated: types.flag,
};

// Older replies don't tell whose they are. They are the household's where the unit has had only one.
migration('2026-12-27 households of replies', {
  run(db) {
    for (const name of ['meeting_replies', 'event_answers'].map(table => nameOf({ name: table, columns: {} })))
      db.run`
        update ${name} set resident_id = (
          select max(id) from memberships where unit_id = ${name}.unit_id and ${isActiveResident} having count(*) = 1)
        where unit_id not in (select unit_id from past_members)`;
  },
});

/** Whether a resident may reply for a unit of theirs. The owner of a let one can't replace what others have replied. */
export const mayReply = (
  { db, member }: Pick<MemberCall, 'member'> & { db: ReadOnlyDatabase },
  audience: Audience,
  permission: number,
  unit_id: number,
  before: { resident_id: number | null } | undefined,
) => !before || before.resident_id === member.id || speakerOf(db, audience, unit_id, permission)?.id === member.id;

export const repliedByOthers = 'Your unit has replied already. Only its present occupant can change that.';
