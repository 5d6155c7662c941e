import type { Database } from '../core/database/database.ts';
import { Memberships } from '../core/society/records.ts';
import { isSameHire } from '../society/holders.ts';

/**
 * A person who moves their login to a new number may find that a society has already entered that number for the job
 * that they have. Call this before they claim such memberships: what was given to one goes to the membership they hold.
 */
export function mergeHired(db: Database, person_id: number) {
  const twins = db.all<{ held: number; twin: number }>`
    select held.id as held, twin.id as twin
    from memberships as held join memberships as twin using (contact, country_code_1, society_id, role)
    where held.person_id = ${person_id} and twin.person_id is null and role in ('visitor', 'worker', 'vendor')`;
  const same = twins.filter(({ held, twin }) => isSameHire(db.get(Memberships, held), db.get(Memberships, twin)));
  for (const { held, twin } of same) mergeInto(db, held, twin);
}

/** Gives a guard, worker or vendor what another membership of theirs has, and ends that one. */
export function mergeInto(db: Database, held: number, twin: number) {
  db.run`update or ignore ticket_assignees set membership_id = ${held} where membership_id = ${twin}`;
  db.run`update notifications set membership_id = ${held} where membership_id = ${twin}`;
  db.run`update vendors set membership_id = ${held} where membership_id = ${twin}`;
  db.run`update visitors set worker_id = ${held} where worker_id = ${twin}`;
  // Last, because a worker's membership is deleted as its last link leaves it.
  db.run`update staff_links set membership_id = ${held} where membership_id = ${twin}`;
  db.delete(Memberships, twin);
}
