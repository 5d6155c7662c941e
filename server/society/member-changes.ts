/*
 * Carries out what the committee does to the members of a unit: saving, deciding a request to
 * join, swapping owner and tenant, and deleting. A save goes to `edit` when the form names a
 * member and to `add` otherwise. Where an endpoint lists two rights, either one gets a caller in,
 * and the branch that is taken then checks what it needs itself. `add` and an accepted `decide`
 * both pass through `moveIn` before the membership is written as active, and both tell the person
 * through `tellDecision`. A swap and a deletion hand the time that ends to the helpers for past
 * members.
 */
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { bookingDates, holdingStatuses } from '../../protocol/facilities/bookings.ts';
import { adminMay } from '../../protocol/permissions.ts';
import {
  MEMBER_DELETE_URL,
  MEMBER_SAVE_URL,
  MEMBER_UPDATE_STATUS,
  memberAction,
  memberStatus,
  memberType,
  RENT_OWNER_SAVE_URL,
  type MemberForm,
} from '../../protocol/society/members.ts';
import { unitStatus } from '../../protocol/units.ts';
import { anyOf } from '../core/database/sql.ts';
import { notify } from '../core/messages/notify.ts';
import { outdated, Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, id } from '../core/requests/read.ts';
import { checkRight } from '../core/requests/rights.ts';
import { edits } from '../core/requests/versions.ts';
import { unitLabel } from '../core/society/layout.ts';
import { isActive, moveIn, occupantsOf } from '../core/society/occupancy.ts';
import { Memberships, Units, type Membership, type UnitRow } from '../core/society/records.ts';
import type { BookingRow } from '../facilities/booking-records.ts';
import { someOf } from '../money/bills.ts';
import { balances } from '../money/standing.ts';
import { committeeSeatOf, editMembership, holderOf } from './holders.ts';
import { fields, readFields } from './member-fields.ts';
import { endMembership, recordPastMember } from './past-members.ts';
import { otherType, residentOf, unitIdsOf, unitOf, type ResidentWithUnit } from './residents.ts';

/**
 * The form is partial because an edit may post a single field. `unit_id` and `unit_status_id`
 * matter for a new member only, and `id` tells the two cases apart.
 */
type SaveCall = MemberCall<Partial<MemberForm> & { id?: number; unit_id?: number; unit_status_id?: number }>;
/** The area belongs to the unit, everything else to the member. */
type Values = Partial<Membership> & { sq_feet?: number };

const rights = { permission: [adminMay.addMember, adminMay.editMemberOrAnnouncement] };

answer('admin', MEMBER_SAVE_URL, rights, call => save(call, call.body.unit_status_id));
// This form posts no type, so the owner's is fixed here; whatever `unit_status_id` the body holds
// is ignored.
answer('admin', RENT_OWNER_SAVE_URL, rights, call => save(call, memberType.owner));

/** `type` applies to a new member only. An edit leaves the fields that were not posted as they are. */
function save(call: SaveCall, type: unknown) {
  const { body } = call;
  // A blank `id`, as an empty form sends it, counts as none and leads to `add`.
  const found = id(body.id) ? residentOf(call, body.id) : undefined;
  // A new member runs through every field, so a missing name or number is refused. An edit reads
  // just the keys in the body: posting `first_name` alone leaves `work` and the rest untouched.
  const posted = fields.filter(field => !found || field in body);
  // The stored member goes along for the country codes: an edit may post a number without the code
  // beside it.
  const values: Values = readFields(posted, body, found?.resident);
  return { message: found ? edit(call, found, values) : add(call, type, values) };
}

function edit(call: SaveCall, { resident, unit }: ResidentWithUnit, posted: Values) {
  checkRight(call, adminMay.editMemberOrAnnouncement);
  // The area is laid beside the member's own fields so that `edits` handles the form as one
  // record. Then it is split off again, because it is written to the unit's row and not to the
  // membership.
  const { sq_feet, ...values } = edits(call, { ...resident, sq_feet: unit.sq_feet }, posted);
  call.db.update(Units, unit.id, { sq_feet });
  // Whatever text `editMembership` returns is joined directly to the message, so it has to bring
  // its own leading space.
  return `Member saved.${editMembership(call, resident, values)}`;
}

function add(call: SaveCall, type: unknown, { sq_feet, ...values }: Values) {
  const { db, body, society, now } = call;
  const unit = unitOf(call, body.unit_id);
  // Whoever may edit the members of a unit may also add its missing owner or tenant.
  const { user_id, rent_user_id } = occupantsOf(db, unit);
  // With an owner or a tenant in place, either of the two rights will do. Into an empty unit only
  // `addMember` leads.
  checkRight(call, user_id || rent_user_id ? rights.permission : adminMay.addMember);
  const unit_status_id = choice(type, Object.values(memberType), 'Type');
  // This comes before the writes below, so a place that is taken or a unit that takes no tenant
  // ends the call before a membership is stored.
  moveIn(db, unit, unit_status_id);
  // A new member's form starts blank, so a blank area doesn't mean that the unit's was removed.
  if (sq_feet) db.update(Units, unit.id, { sq_feet });
  const { country_code_1, contact } = values as Membership;
  // The number decides whose membership this is. A `person_id` in the body has no effect, as it is
  // not among the fields that are read.
  const person_id = holderOf(db, { country_code_1, contact });
  // The fixed values stand after the form's, so they win: a new member is active at once, and
  // their time in the unit starts now.
  const added = { ...values, unit_status_id, person_id, status: memberStatus.active, created_at: now };
  // Whoever has asked for this home would otherwise have it twice.
  const request = db.one<Membership>`
    select * from memberships where unit_id = ${unit.id} and role = 'user' and not ${isActive}
      and (person_id = ${person_id} or (country_code_1 = ${country_code_1} and contact = ${contact}))`;
  // The row of the request becomes the membership and keeps its id, so the notice below reaches
  // the one who asked.
  if (request) {
    db.update(Memberships, request.id, added);
    tellDecision(call, request.id, unit, 'accepted');
    return 'Member added. That accepts their request to join.';
  }
  // Society, role and unit come from the call and the unit that was looked up, never straight from
  // the form.
  db.insert(Memberships, { ...added, society_id: society.id, role: 'user', unit_id: unit.id });
  return 'Member added.';
}

answer(
  'admin',
  MEMBER_UPDATE_STATUS,
  { permission: [adminMay.decideJoinRequest, adminMay.swapOwnerAndTenant] },
  call => {
    const action = choice(call.body.status, Object.values(memberAction), 'Status');
    const isSwap = action === memberAction.swap;
    // The endpoint opens for either right, so the one that fits the action is checked here.
    // Somebody who may only swap cannot accept a request.
    checkRight(call, isSwap ? adminMay.swapOwnerAndTenant : adminMay.decideJoinRequest);
    const found = residentOf(call, call.body.id);
    // What is neither a swap nor an acceptance is handled as declining.
    return isSwap ? swap(call, found) : decide(call, found, action === memberAction.accept);
  },
);

function decide(call: MemberCall, { resident, unit }: ResidentWithUnit, isAccepted: boolean) {
  // A request is decided once. A screen that still shows it after that gets this refusal instead
  // of turning the decision round.
  if (resident.status !== memberStatus.waiting) throw outdated('This request has been decided already.');
  // Accepting takes the place in the unit first. If two people asked to be its owner, the second
  // acceptance fails here and that request stays waiting.
  if (isAccepted) moveIn(call.db, unit, resident.unit_status_id);
  const status = isAccepted ? memberStatus.active : memberStatus.declined;
  // Their time in the unit begins with the decision.
  call.db.update(Memberships, resident.id, { status, created_at: call.now });
  const decision = isAccepted ? 'accepted' : 'declined';
  tellDecision(call, resident.id, unit, decision);
  return { message: `Request ${decision}.` };
}

const tellDecision = (call: MemberCall, resident_id: number, unit: UnitRow, decision: 'accepted' | 'declined') =>
  notify(call, [resident_id], {
    kind: noticeKinds.member,
    subject: call.society.name,
    message: `The committee has ${decision} your request for ${unitLabel(call.db, unit.id)}.`,
    route: decision === 'accepted' ? 'UserDashboard' : 'SocietyAll',
  });

/** Each keeps their own membership, so nothing passes from one to the other. Their time in the old role becomes history. */
function swap(call: MemberCall, { resident, unit }: ResidentWithUnit) {
  // The checks all come before the loop, because it rewrites the memberships one after the other.
  const { db, now } = call;
  if (resident.status !== memberStatus.active) throw new Refusal(`${resident.first_name} is not an active member.`);
  if (unit.status !== unitStatus.rented) throw new Refusal('Only a rented unit has an owner and a tenant.');
  const { user_id } = occupantsOf(db, unit);
  // This catches both directions: this unit is held as somebody's extra one, or its owner
  // (`user_id`) holds others besides it.
  const hasExtraUnits = db.one`select unit_id from extra_units where unit_id = ${unit.id} or membership_id = ${user_id}`;
  if (hasExtraUnits) throw new Refusal('The owner has several units. Please take the extra ones from them first.');
  for (const occupant of db.findAll(Memberships, { unit_id: unit.id, role: 'user', status: memberStatus.active })) {
    // The past entry comes first, made from the row as it was loaded with the old type and start.
    // After that the type flips and the start moves to now: an owner since February 2024 gets an
    // entry for that time and goes on as a tenant from today.
    recordPastMember(call, occupant, unit.id);
    db.update(Memberships, occupant.id, { unit_status_id: otherType(occupant.unit_status_id), created_at: now });
  }
  return { message: 'Owner and tenant swapped.' };
}

answer('admin', MEMBER_DELETE_URL, { permission: adminMay.deleteMember }, call => {
  const { resident } = residentOf(call, call.body.id);
  // The remains are gathered while the membership still stands, since its units, bookings and seat
  // are looked up by it. A request that was never accepted leaves none.
  const remains = resident.status === memberStatus.active ? remainsOf(call, resident) : [];
  endMembership(call, resident);
  return { message: ['Member deleted.', ...remains].join('\n') };
});

/**
 * What the committee has to see to when somebody leaves: the unit keeps its money, and the person their bookings and a
 * seat on the committee.
 */
function remainsOf(call: MemberCall, resident: Membership): string[] {
  const { db, society, today } = call;
  const remains = unitIdsOf(call, resident).flatMap(unit_id => {
    const { due, balance, deposit, uncleared } = balances(call, unit_id);
    // An amount of zero is falsy and drops out. With bills due, an empty wallet and a deposit, the
    // line reads "This stays with A 101: unpaid bills, a deposit." A unit without any of these
    // adds no line.
    const money = [
      due && 'unpaid bills',
      balance && 'money in the wallet',
      deposit && 'a deposit',
      uncleared && 'a payment that waits for your decision',
    ].filter(Boolean);
    return money.length ? [`This stays with ${unitLabel(db, unit_id)}: ${money.join(', ')}.`] : [];
  });
  // A booking that ends today still counts, and so does one that is under way, because the end is
  // compared and not the start.
  const bookings = db.all<BookingRow>`
    select * from bookings
    where resident_id = ${resident.id} and end_date >= ${today} and status_id in ${anyOf(holdingStatuses)}
    order by start_date`.map(booking => `${booking.name} on ${bookingDates(booking)}`);
  if (bookings.length)
    remains.push(`This stays booked for ${resident.first_name} under "Society Resources": ${someOf(bookings)}.`);
  if (committeeSeatOf(db, society.id, resident))
    remains.push(
      `${resident.first_name} is still on the committee. If they have left, please delete them under "Admin" too.`,
    );
  return remains;
}
