import { STAFF_SMS_MESSAGE_SEND_URL } from '../../protocol/community/sms.ts';
import { adminMay, residentMay } from '../../protocol/permissions.ts';
import {
  STAFF_OTP_SENT_URL,
  STAFF_SEARCH_USER_URL,
  STAFF_USER_DELETE_URL,
  STAFF_USER_LIST_URL,
  STAFF_USER_SAVE_URL,
  type StaffForm,
  type StaffMember,
} from '../../protocol/security/staff.ts';
import { sendSms } from '../community/sms-records.ts';
import { unassignWorker } from '../community/ticket-assignees.ts';
import { sql } from '../core/database/sql.ts';
import { findFile, storeFile, UploadedFile } from '../core/documents/files.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { countAttempt, isOverLimit, type Limit } from '../core/requests/attempts.ts';
import { id, mobile, text } from '../core/requests/read.ts';
import { checkRight, ownRows } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { isKnown } from '../core/society/people.ts';
import { Memberships, type Membership } from '../core/society/records.ts';
import { checkSamePerson, editMembership, isNamesake } from '../society/holders.ts';
import { mergeInto } from './merging.ts';
import { GatePasses, isUnexpired, passesWhere } from './pass-records.ts';
import { formFields, linkOf, readMobile, readStaffForm, registerOf } from './staff-links.ts';
import {
  hiredWith,
  isStaffOf,
  membershipFor,
  photoFolder,
  serviceNames,
  services,
  StaffLinks,
  staffWhere,
  type Hired,
  type StaffLink,
} from './staff-records.ts';

/** The committee keeps the society's staff and a resident the unit's helpers, by the same requests. */
const registers = {
  admin: {
    see: adminMay.seeStaff,
    add: adminMay.addStaff,
    edit: adminMay.editStaff,
    name: 'the society staff',
    empty: 'No staff yet. Add the first by their mobile number.',
  },
  user: {
    see: residentMay.seeVisitors,
    add: residentMay.seeVisitors,
    edit: residentMay.seeVisitors,
    name: 'your daily helpers',
    empty: 'No daily helpers yet. Add whoever works for you by their mobile number.',
  },
};
type Register = (typeof registers)[keyof typeof registers];

for (const role of ['admin', 'user'] as const) {
  const register = registers[role];
  const { see, add, edit } = register;

  const staffOf = ({ db, society, member }: MemberCall) =>
    staffWhere(db, role === 'admin' ? isStaffOf(society.id) : sql`resident_id = ${member.id}`);

  answer(role, STAFF_USER_LIST_URL, { permission: see }, call => {
    const users = staffOf(call).map(row => withVersion(row, formFields));
    return { data: { total: users.length, users, message: register.empty }, designation: services };
  });

  answer(role, STAFF_SEARCH_USER_URL, { permission: add }, call => {
    // One of two people with one phone may be listed already, and the other be wanted.
    const contact = readMobile(call);
    const listed = staffOf(call).filter(one => one.contact === contact);
    const data = lookUp(call).find(found => !listed.some(one => isNamesake(one, found)));
    if (data) return { total: 1, data };
    return { total: 0, message: listed.length ? alreadyListed(listed[0], register) : '' };
  });

  answer(role, STAFF_OTP_SENT_URL, { permission: add }, call => {
    const [found] = lookUp(call, sql`worker.id = ${id(call.body.id)}`);
    if (!found) return new Refusal('Please search for this number again.');
    const { first_name, last_name, email, designation_id, contact } = found;
    // Each link has a copy of its own, which goes when the link does.
    const photo = findFile(call.db, photoFolder + found.image);
    const image = storeFile(call.db, photoFolder, photo && new UploadedFile(found.image, photo.content));
    return addLink(call, register, contact, { first_name, last_name, email, designation_id, image });
  });

  answer(role, STAFF_USER_SAVE_URL, { permission: [...new Set([add, edit])] }, call => {
    const isEdit = id(call.body.id) > 0;
    checkRight(call, isEdit ? edit : add);
    if (isEdit) return editLink(call, register, linkOf(call, call.body.id));
    const entered = readStaffForm(call);
    return addLink(call, register, readMobile(call), entered);
  });

  answer(role, STAFF_USER_DELETE_URL, { permission: edit }, call => {
    const link = linkOf(call, call.body.id);
    const worker = call.db.get(Memberships, link.membership_id);
    call.db.delete(StaffLinks, link.id);
    unassignUnlessStaff(call, link);
    return { message: `${link.first_name} was removed from ${register.name}.${endPassesOf(call, worker)}` };
  });
}

answer('visitor', STAFF_USER_LIST_URL, {}, ({ db, society }) => {
  const users = staffWhere(db, isStaffOf(society.id)).map(
    ({ email: _email, id_image: _card, address: _address, notes: _notes, ...shown }) => shown,
  );
  return { data: { total: users.length, users, message: 'The committee has not added any staff yet.' } };
});

answer('admin', STAFF_SMS_MESSAGE_SEND_URL, { permission: adminMay.seeStaff }, call => {
  const { membership_id, first_name, last_name } = linkOf(call, call.body.id);
  const title = `Message to ${first_name} ${last_name}`.trim();
  sendSms(call, [membership_id], title, text(call.body.message, 'Message'));
  return { message: 'Message sent.' };
});

const searches: Limit = {
  name: 'staff search',
  minutes: 60,
  perAccountAndAddress: 60,
  perAccount: 60,
  perAddress: 600,
};

/**
 * The workers with a posted number, this society's first and the newest of them before others. Elsewhere the oldest comes
 * first, so that no stranger's later entry takes its place. The look-ups are counted, so that nobody can collect names by
 * trying numbers. What only an employer should know is left out.
 */
function lookUp(call: MemberCall<{ contact?: string }>, condition = sql`true`): StaffMember[] {
  const { db, person, society } = call;
  const contact = readMobile(call);
  if (isOverLimit(call, searches, person.id)) throw new Refusal('Too many searches. Please try again in an hour.');
  countAttempt(call, searches, person.id);
  const isOurs = sql`worker.society_id = ${society.id}`;
  return db.all<StaffMember>`
    select worker.id, worker.first_name, worker.last_name, contact, worker.email, worker.image, designation_id
    from memberships as worker join staff_links on membership_id = worker.id
    where contact = ${contact} and ${isKnown} and country_code_1 = '91' and role = 'worker' and ${condition}
    order by ${isOurs} desc, iif(${isOurs}, -worker.id, worker.id), kind <> 'staff', staff_links.id`.map(found => ({
    ...found,
    designation_name: serviceNames(found.designation_id),
  }));
}

/** The membership of a worker who is not in the caller's register yet, but for the link that is edited. */
function workerFor(call: MemberCall, register: Register, hired: Hired, edited = 0) {
  const membership_id = membershipFor(call, call.society.id, 'worker', hired);
  checkNotListed(call, register, membership_id, edited);
  return membership_id;
}

function checkNotListed(call: MemberCall, register: Register, membership_id: number, edited = 0) {
  const listed = call.db.findAll(StaffLinks, { membership_id, ...registerOf(call) }).find(({ id }) => id !== edited);
  if (listed) throw new Refusal(alreadyListed(listed, register));
}

const alreadyListed = ({ first_name }: Pick<StaffLink, 'first_name'>, { name }: Register) =>
  `${first_name} has this number and is among ${name} already.`;

/** The society's other workers with the same number. */
const withSameNumber = ({ db }: MemberCall, worker: Membership) =>
  hiredWith(db, worker).filter(({ id }) => id !== worker.id);

/** What to add to the message: one name may be written in two ways, and the two are then marked as present apart. */
function sharedPhone(call: MemberCall, membership_id: number) {
  const worker = call.db.get(Memberships, membership_id);
  const [other] = withSameNumber(call, worker);
  return other
    ? ` At the gate ${worker.first_name} is now another person than ${other.first_name}, who has the same number.`
    : '';
}

function addLink(call: MemberCall, register: Register, contact: string, entered: Partial<StaffLink>) {
  const { db, member, today } = call;
  const { first_name = '' } = entered;
  const membership_id = workerFor(call, register, { first_name, contact });
  db.insert(StaffLinks, {
    ...entered,
    ...registerOf(call),
    membership_id,
    unit_id: member.role === 'user' ? member.unit_id : null,
    start_date: today,
  });
  return { message: `${first_name} was added to ${register.name}.${sharedPhone(call, membership_id)}` };
}

/**
 * A new number moves the worker's login and nothing else: they keep their tasks and all their employers. Only a resident
 * whose helper works for others too corrects it for themselves alone, and moves their own link. So does another first
 * name: one of two people with one phone. The committee's joins the other only where no household still has the old name.
 */
function editLink(call: MemberCall<StaffForm>, register: Register, link: StaffLink) {
  const { db, member, body } = call;
  const worker = db.get(Memberships, link.membership_id);
  const posted = {
    ...readStaffForm(call, link),
    contact: mobile(body.contact ?? worker.contact, worker.country_code_1),
  };
  const { contact = worker.contact, ...entered } = edits(call, { ...link, contact: worker.contact }, posted);
  const { first_name } = { ...link, ...entered };
  const isMoved = contact !== worker.contact;
  const isOther = isMoved || !isNamesake(link, { first_name });
  const save = (membership_id: number, moved = '') => {
    db.update(StaffLinks, link.id, { ...entered, membership_id });
    return { message: `Details saved.${moved}${isOther ? sharedPhone(call, membership_id) : ''}` };
  };
  if (!isOther) return save(worker.id);

  const number = isMoved && { country_code_1: '91', contact: readMobile(call) };
  if (number) checkSamePerson(link, { first_name });
  const after = { ...worker, ...number, first_name };
  const twin = withSameNumber(call, after).find(other => isNamesake(other, after));
  const hasOtherEmployers = db.findAll(StaffLinks, { membership_id: worker.id }).length > 1;
  // The committee corrects a worker for all who employ them, unless a new name says that another one with this phone is
  // meant.
  const movesThisLinkOnly = member.role === 'user' ? twin || hasOtherEmployers : twin && hasOtherEmployers && !number;
  if (movesThisLinkOnly) {
    const membership_id = workerFor(call, register, after, link.id);
    if (link.kind === 'staff')
      db.run`update or ignore ticket_assignees set membership_id = ${membership_id} where membership_id = ${worker.id}`;
    return save(membership_id);
  }
  if (twin) {
    checkNotListed(call, register, twin.id);
    mergeInto(db, worker.id, twin.id);
  }
  return save(worker.id, number ? editMembership(call, worker, number) : '');
}

/**
 * The pass of a helper's link has gone with it. Whoever has issued them one as to any guest would still let them in, unless it
 * is for somebody else with their phone. Returns what to add to the message.
 */
function endPassesOf(call: MemberCall, worker: Membership) {
  const { db, member, today } = call;
  const others = withSameNumber(call, worker);
  const passes = passesWhere(
    call,
    sql`${ownRows(call, GatePasses)} and unit_id is ${member.unit_id} and contact = ${worker.contact} and ${isKnown}
      and link_id is null and ${isUnexpired(today)}`,
  ).filter(({ name }) => !others.some(other => isNamesake(other, { first_name: name })));
  for (const { id } of passes) db.update(GatePasses, id, { is_cancelled: 1 });
  // A family may have given this number for a guest without a phone, who then needs a new pass.
  const names = [...new Set(passes.map(({ name }) => name))].join(', ');
  return names && ` Ended as well: the gate pass of ${names}.`;
}

/** Only the society's staff keep its tasks and complaints. Call it after the link was removed. */
function unassignUnlessStaff(call: MemberCall, { membership_id }: StaffLink) {
  if (!call.db.find(StaffLinks, { membership_id, kind: 'staff' })) unassignWorker(call, membership_id);
}
