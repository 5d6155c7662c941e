import {
  MEMBER_DELETE_URL,
  MEMBER_SAVE_URL,
  MEMBER_UPDATE_STATUS,
  RENT_OWNER_SAVE_URL,
  type MemberForm,
} from '../../protocol/society/members.ts';
import { noticeKinds } from '../../protocol/community/notifications.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { answer, type MemberCall } from '../core/answer.ts';
import { unitLabel } from '../core/layout.ts';
import { notify } from '../core/notify.ts';
import { checkPlace, ExtraUnits, occupantsOf } from '../core/occupancy.ts';
import { choice, countryCode, email, id, required, number, phone, text, integer } from '../core/read.ts';
import { Memberships, type Membership } from '../core/records.ts';
import { Refusal } from '../core/refusal.ts';
import { checkRight } from '../core/rights.ts';
import { edit, holderOf } from './holders.ts';
import { recordPastMember } from './member-history.ts';
import { residentOf, unitOf } from './members.ts';

const people = (value: unknown, label: string) => integer(value, label, 0, 99);

/** How each field of the form is read. */
const fields: { [Field in keyof MemberForm]: (value: unknown) => string | number } = {
  first_name: value => required(value, 'First Name', 60),
  last_name: value => text(value, 'Last Name', 60),
  country_code_1: countryCode,
  contact: value => required(phone(value), 'Mobile Number'),
  email: value => email(value),
  member_count: value => people(value, 'Adult Members Count'),
  child_member_count: value => people(value, 'Child Members Count'),
  address: value => text(value, 'Address', 500),
  billing_name: value => text(value, 'Billing Name', 120),
  billing_email: value => email(value, 'Billing Email'),
  country_code_billing: countryCode,
  billing_mobile: value => phone(value, 'Billing Mobile Number', 10),
  billing_address: value => text(value, 'Billing Address', 500),
  sq_feet: value => number(value, 'Area in Square Feet', 0, 1e6),
  gst_number: value => text(value, 'GST Number', 20),
  country_code_2: countryCode,
  contact2: value => phone(value, 'Mobile Number 2', 10),
  business_type: value => text(value, 'Business Type', 120),
  work: value => text(value, 'Work', 120),
};

type Context = MemberCall<Partial<MemberForm> & { id?: number; unit_id?: number; unit_status_id?: number }>;

/** `type` is what a new member becomes on their unit. Nothing else than the form's fields changes a known one. */
function save(call: Context, type = call.body.unit_status_id) {
  const { body } = call;
  const before = id(body.id) ? residentOf(call, body.id).resident : undefined;
  // A form with fewer fields leaves the others as they are.
  const edited = Object.entries(fields).filter(([field]) => !before || field in body);
  const values: Partial<Membership> = Object.fromEntries(
    edited.map(([field, read]) => [field, read(body[field as keyof MemberForm])]),
  );
  if (before) change(call, before, values);
  else add(call, type, values);
  return { message: before ? 'Member saved.' : 'Member added.' };
}

function change(call: Context, before: Membership, values: Partial<Membership>) {
  checkRight(call, adminMay.editMemberOrAnnouncement);
  edit(call, before, values, [adminMay.deleteMember, adminMay.addMember]);
}

function add(call: Context, type: unknown, values: Partial<Membership>) {
  const { db, body, society, now } = call;
  const unit = unitOf(call, body.unit_id);
  // Whoever may edit the people of a unit may also add the one that it lacks.
  const { user_id, rent_user_id } = occupantsOf(db, unit);
  checkRight(call, user_id || rent_user_id ? rights.permission : adminMay.addMember);
  const unit_status_id = choice(type, [1, 3], 'Type');
  checkPlace(db, unit, unit_status_id);
  db.insert(Memberships, {
    ...values,
    society_id: society.id,
    role: 'user',
    unit_id: unit.id,
    unit_status_id,
    invoice_prefix: unitLabel(db, unit.id),
    person_id: holderOf(db, values as Membership),
    created_at: now,
  });
}

const rights = { permission: [adminMay.addMember, adminMay.editMemberOrAnnouncement] };
answer('admin', MEMBER_SAVE_URL, rights, call => save(call));
answer('admin', RENT_OWNER_SAVE_URL, rights, call => save(call, 1));

answer(
  'admin',
  MEMBER_UPDATE_STATUS,
  { permission: [adminMay.decideJoinRequest, adminMay.swapOwnerAndTenant] },
  call => {
    const status = choice(call.body.status, [1, 3, 5], 'Status');
    checkRight(call, status === 5 ? adminMay.swapOwnerAndTenant : adminMay.decideJoinRequest);
    const found = residentOf(call, call.body.id);
    return status === 5 ? swap(call, found) : decide(call, found, status);
  },
);

type Found = ReturnType<typeof residentOf>;

function decide(call: MemberCall, { resident, unit }: Found, status: number) {
  if (resident.status !== 0) throw new Refusal('This request has been decided already.');
  if (status === 1) checkPlace(call.db, unit, resident.unit_status_id);
  // Their time in the unit begins with the decision.
  call.db.update(Memberships, resident.id, { status, created_at: call.now });
  const decision = status === 1 ? 'accepted' : 'declined';
  notify(call, [resident.id], {
    kind: noticeKinds.member,
    subject: call.society.name,
    message: `The committee has ${decision} your request for ${unitLabel(call.db, unit.id)}.`,
    route: status === 1 ? 'UserDashboard' : 'SocietyAll',
  });
  return { message: `Request ${decision}.` };
}

function swap({ db }: MemberCall, { resident, unit }: Found) {
  if (resident.status !== 1) throw new Refusal(`${resident.first_name} is not an active member.`);
  if (unit.status !== 3) throw new Refusal('Only a rented unit has an owner and a tenant.');
  const { user_id } = occupantsOf(db, unit);
  const hasMore = db.one`select unit_id from extra_units where unit_id = ${unit.id} or membership_id = ${user_id}`;
  if (hasMore) throw new Refusal('The owner has several units. Please take the extra ones from them first.');
  db.run`
    update memberships set unit_status_id = iif(unit_status_id = 3, 1, 3)
    where unit_id = ${unit.id} and role = 'user' and status = 1`;
  return { message: 'Owner and tenant swapped.' };
}

/**
 * A member leaves every unit that they have; a request was no time in one. The committee keeps whoever is on it, by a
 * membership of its own.
 */
answer('admin', MEMBER_DELETE_URL, { permission: adminMay.deleteMember }, call => {
  const { resident, unit } = residentOf(call, call.body.id);
  const extra = call.db.findAll(ExtraUnits, { membership_id: resident.id });
  const units = [unit, ...extra.map(({ unit_id }) => unitOf(call, unit_id))];
  if (resident.status === 1) for (const { id: unit_id } of units) recordPastMember(call, { ...resident, unit_id });
  call.db.delete(Memberships, resident.id);
  return { message: 'Member deleted.' };
});
