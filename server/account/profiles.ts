import {
  PERSONAL_PROFILE_SAVE_URL,
  PERSONAL_PROFILE_URL,
  PROFILE_SAVE_URL,
  PROFILE_URL,
} from '../../protocol/account/profiles.ts';
import { societyType } from '../../protocol/society/societies.ts';
import { pick } from '../../protocol/values.ts';
import type { Database } from '../core/database/database.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, answerPerson, type MemberCall } from '../core/requests/answer.ts';
import { checkWhole, choice, countryCode, list, mobile, personalNumber } from '../core/requests/read.ts';
import { edits, versionOf, withVersion } from '../core/requests/versions.ts';
import { unitLabel } from '../core/society/layout.ts';
import { checkVerified } from '../core/society/people.ts';
import { Memberships, People, Units } from '../core/society/records.ts';
import { roleOf } from '../core/society/roles.ts';
import { titleFor } from '../core/society/societies.ts';
import { changeInProfile } from '../society/holders.ts';
import { readFields } from '../society/member-fields.ts';
import { bloodGroups, bloodGroupsOf, MemberBloodGroups } from './blood-groups.ts';
import { sendCode } from './codes.ts';
import { checkFree, isSameNumber, NewNumbers, readPerson, toVerify } from './verification.ts';

const folder = '/storage/user/';

/** Returns the name of the picture to keep. One that a unit's history still shows is not deleted. */
function replacePicture(db: Database, before: string, upload: unknown) {
  const image = storeFile(db, folder, upload);
  if (image && !db.one`select 1 from past_members where image = ${before}`) deleteFile(db, folder, before);
  return image || before;
}

answerPerson(PERSONAL_PROFILE_URL, {}, ({ person: { password: _password, created_at: _created, ...data } }) => ({
  data: withVersion(data, ['first_name', 'last_name', 'email', 'country_code_1', 'contact']),
}));

/** Two accounts can't become one, so the society moves its places from one to the other. */
const numberElsewhere =
  'This mobile number belongs to another account. Please ask a committee member to change yours to it. If nobody else can, add that number under "Admin", log in with it, delete your old entry there, and correct your home under "Members".';

answerPerson(PERSONAL_PROFILE_SAVE_URL, {}, call => {
  const { body, db, person } = call;
  const changes = edits(call, person, { ...readPerson(body), ...personalNumber(body) });
  const { country_code_1 = person.country_code_1, contact = person.contact, ...entered } = changes;
  const number = { country_code_1, contact };
  const isNew = !isSameNumber(number, person);
  if (isNew) {
    checkVerified(person);
    checkWhole(number);
  }
  const refusal = isNew && (checkFree(call, number, numberElsewhere) ?? sendCode(call, toVerify(body.token, number)));
  if (refusal) return refusal;

  const image = replacePicture(db, person.image, body.image);
  db.update(People, person.id, { ...entered, image });
  db.run`delete from new_numbers where person_id = ${person.id}`;
  if (!isNew) return { data: { image }, message: 'Profile saved.' };
  db.insert(NewNumbers, { person_id: person.id, ...number });
  return { data: { image }, otp_verify: 1, message: 'OTP sent successfully!' };
});

const names = ['first_name', 'last_name', 'email'] as const;
const household = ['member_count', 'child_member_count'] as const;
// prettier-ignore
const details = [
  'address', 'billing_name', 'billing_email', 'country_code_billing', 'billing_mobile', 'billing_address', 'gst_number',
  'country_code_2', 'contact2', 'business_type', 'work',
] as const;
const formFields = ['country_code_1', 'contact', ...names, ...household, ...details] as const;
const shown = ['id', 'image', ...formFields] as const;

answer(['admin', 'user'], PROFILE_URL, {}, ({ db, member, society }) => {
  const unit = db.find(Units, { id: member.unit_id });
  const own = pick(member, shown);
  const blood_group = bloodGroupsOf(db, member.id);
  const data = {
    ...own,
    version: versionOf({ ...own, blood_group }, [...formFields, 'blood_group']),
    role_id: roleOf[member.role].id,
    name: titleFor(db, member, society),
    type: society.type,
    flat_number: unit ? unitLabel(db, unit.id) : '',
    sq_feet: unit?.sq_feet ?? '',
    blood_group,
  };
  return { data, blood_group: bloodGroups, billing_update: 1 };
});

/** The fields that this member's form shows. It posts others too. */
function editable({ member, society }: MemberCall) {
  if (member.role === 'admin') return names;
  return [...names, ...details, ...(society.type === societyType.commercial ? [] : household)];
}

answer(['admin', 'user'], PROFILE_SAVE_URL, {}, call => {
  const { body, db, member } = call;
  const posted = editable(call).filter(field => field in body);
  const country_code_1 = countryCode(body.country_code_1 ?? member.country_code_1);
  const stored = { ...member, blood_group: bloodGroupsOf(db, member.id) };
  const { blood_group, ...changes } = edits(call, stored, {
    ...readFields(posted, body, member),
    country_code_1,
    contact: mobile(body.contact ?? member.contact, country_code_1),
    blood_group: 'blood_group' in body ? readBloodGroups(body.blood_group) : undefined,
  });
  if (!isSameNumber({ ...member, ...changes }, member)) throw new Refusal(changeInProfile);
  const image = replacePicture(db, member.image, body.image);
  db.update(Memberships, member.id, { ...changes, image });
  if (blood_group) saveBloodGroups(call, blood_group);
  return { data: { image }, image, message: 'Profile saved.' };
});

const readBloodGroups = (chosen: unknown) => [
  ...new Set(list(chosen, id => choice(id, bloodGroups, 'Blood Group'), 'Blood Group')),
];

function saveBloodGroups({ db, member }: MemberCall, ids: number[]) {
  db.run`delete from member_blood_groups where membership_id = ${member.id}`;
  for (const blood_group_id of ids) db.insert(MemberBloodGroups, { membership_id: member.id, blood_group_id });
}
