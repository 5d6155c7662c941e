import { memberStatus } from '../../protocol/society/members.ts';
import { dayOf } from '../core/clock.ts';
import { table, types } from '../core/database/schema.ts';
import type { MemberCall, Work } from '../core/requests/answer.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { Memberships, Societies, Units, type Membership } from '../core/society/records.ts';
import { unitOf } from './residents.ts';

/** The former owners and tenants of a unit, with their periods. */
export const PastMembers = table(
  'past_members',
  {
    id: types.id,
    society_id: types.of(Societies),
    unit_id: types.of(Units),
    unit_status_id: types.integer,
    first_name: types.text,
    last_name: types.text,
    country_code_1: types.textOr('91'),
    contact: types.text,
    email: types.text,
    start_date: types.text,
    end_date: types.text,
    member_count: types.integer,
    work: types.text,
    image: types.text,
  },
  { indexes: ['unit_id', 'image'] },
);

/** Adds the member's time until today to the history of a unit. */
export function recordPastMember({ db, today }: Pick<Work, 'db' | 'today'>, member: Membership, unit_id: number) {
  const { society_id, unit_status_id, first_name, last_name, country_code_1, contact, email, work, image } = member;
  const copied = { society_id, unit_status_id, first_name, last_name, country_code_1, contact, email, work, image };
  db.insert(PastMembers, {
    ...copied,
    unit_id,
    member_count: member.member_count + member.child_member_count,
    start_date: dayOf(member.created_at),
    end_date: today,
  });
}

/**
 * Deletes a membership of any role, and with it everything that cascades from it. An active owner or tenant enters the
 * history of each of their units; a join request does not. The person's other memberships stay.
 */
export function endMembership(call: Pick<MemberCall, 'db' | 'today' | 'society' | 'member'>, ending: Membership) {
  if (ending.role === 'user' && ending.status === memberStatus.active) {
    for (const { unit_id } of [ending, ...call.db.findAll(ExtraUnits, { membership_id: ending.id })])
      recordPastMember(call, ending, unitOf(call, unit_id).id);
  }
  call.db.delete(Memberships, ending.id);
}
