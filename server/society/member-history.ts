/*
 * Keeps the list of people who used to live in a unit: the committee can read it, add to it,
 * correct it and delete from it. Reading and adding start from the unit through `unitOf`, while
 * changing and deleting start from the entry through `entryOf`, which asks for more. The list
 * sends each entry with a version made from `formFields`, and `edits` gets the posted form
 * together with the stored entry.
 */
import { adminMay } from '../../protocol/permissions.ts';
import {
  MEMBERHISTORY_DELETE_URL,
  MEMBERHISTORY_LIST_URL,
  MEMBERHISTORY_SAVE_URL,
  type PastMember,
} from '../../protocol/society/members.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, countryCode, date, email, id, integer, phone, required, text } from '../core/requests/read.ts';
import { checkAllWings, own } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { memberTypeOf, memberTypes, unitLabel } from '../core/society/layout.ts';
import { PastMembers } from './past-members.ts';
import { unitOf } from './residents.ts';

// prettier-ignore
const formFields = [
  'unit_status_id', 'first_name', 'last_name', 'country_code_1', 'contact', 'email', 'start_date', 'end_date', 'member_count',
] as const;

answer('admin', MEMBERHISTORY_LIST_URL, { permission: adminMay.seePastMembers }, call => {
  const unit = unitOf(call, call.body.unit_id);
  const found = call.db.all<Omit<PastMember, 'flat_number' | 'house_type' | 'box_bg_color'>>`
    select id, unit_id, unit_status_id, first_name, last_name, country_code_1, contact, email, start_date, end_date,
      member_count, work, image
    from past_members where unit_id = ${unit.id} order by end_date desc, start_date desc, id desc`;
  const flat_number = unitLabel(call.db, unit.id);
  const users = found.map(past => {
    const { name: house_type, box_bg_color } = memberTypeOf(past.unit_status_id);
    // The version covers the fields of the form. `work` and `image` are listed too but cannot be
    // edited here.
    return { ...withVersion(past, formFields), flat_number, house_type, box_bg_color };
  });
  // The choices for the form's type, sent even when the unit has no entries.
  const unit_status = memberTypes.map(({ id, name }) => ({ id, name }));
  return { data: { total: users.length, users, unit_status, message: 'This unit has no former members.' } };
});

const rights = { permission: adminMay.editPastMember };

/** The entry to change or delete. Committee members who are limited to a wing may only add entries. */
function entryOf(call: MemberCall<{ id: number }>) {
  checkAllWings(call.member);
  return own(call, PastMembers, call.body.id);
}

answer('admin', MEMBERHISTORY_SAVE_URL, rights, call => {
  const { body, db, society } = call;
  // Without an `id` this stays undefined, and that alone makes the rest of the method add instead
  // of change.
  const before = id(body.id) ? entryOf(call) : undefined;
  // Unlike a member's edit, this reads the whole form each time, so a blank end date clears the
  // stored one. The type may come as `3` or as `[3]`; `flat` makes them the same.
  const posted = {
    unit_status_id: choice([body.unit_status_id].flat()[0], memberTypes, 'Type'),
    first_name: required(body.first_name, 'First Name', 60),
    last_name: text(body.last_name, 'Last Name', 60),
    country_code_1: countryCode(body.country_code_1 ?? before?.country_code_1),
    contact: phone(body.contact),
    email: email(body.email),
    start_date: date(body.start_date, 'From'),
    end_date: date(body.end_date, 'To'),
    member_count: integer(body.member_count, 'Family Members Count', 0, 999),
  };
  const changes = before && edits(call, before, posted);
  // Checks the period as it will be stored: the entry with its changes on top, or the posted
  // values when it is new. The dates compare as text, year first, so 2019-01-01 lies before
  // 2020-01-01. A period that is open at either end passes.
  const { start_date, end_date } = { ...posted, ...before, ...changes };
  if (start_date && end_date && end_date < start_date)
    throw new Refusal('The end of the period lies before its start.');
  // A change never moves an entry to another unit; the `unit_id` is read for new ones only.
  if (changes) db.update(PastMembers, before.id, changes);
  else db.insert(PastMembers, { ...posted, society_id: society.id, unit_id: unitOf(call, body.unit_id).id });
  return { message: before ? 'Past member saved.' : 'Past member added.' };
});

answer('admin', MEMBERHISTORY_DELETE_URL, rights, call => {
  call.db.delete(PastMembers, entryOf(call).id);
  return { message: 'Past member deleted.' };
});
