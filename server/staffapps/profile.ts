import { PROFILE_SAVE_URL, PROFILE_URL } from '../../protocol/staffapps/profile.ts';
import { Refusal } from '../core/refusal.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { mobile } from '../core/requests/read.ts';
import { merged, withVersion } from '../core/requests/versions.ts';
import { formFields, readStaffForm } from '../security/staff-links.ts';
import { serviceNames, services, StaffLinks, type StaffLink } from '../security/staff-records.ts';

/** The link that names the membership. A vendor has none before their first save. */
const ownLink = ({ db, member }: MemberCall) =>
  db.one<StaffLink>`select * from staff_links where membership_id = ${member.id} order by kind <> 'staff', id`;

answer(['worker', 'vendor'], PROFILE_URL, {}, call => {
  const { id, first_name, last_name, country_code_1, contact, email, image } = call.member;
  const { designation_id = '', address = '', notes = '', id_image = '' } = ownLink(call) ?? {};
  const designation_name = serviceNames(designation_id);
  const details = { designation_id, designation_name, address, notes, id_image };
  const profile = { id, first_name, last_name, country_code_1, contact, email, image, ...details };
  return { data: withVersion(profile, formFields), designation: services };
});

answer(['worker', 'vendor'], PROFILE_SAVE_URL, {}, call => {
  const { db, body, member, today } = call;
  const link = ownLink(call);
  const { id: membership_id, society_id, country_code_1, contact } = member;
  const entered = readStaffForm(call, link);
  const posted = { ...entered, contact: mobile(body.contact ?? contact, country_code_1) };
  const { contact: newNumber, ...values } = merged(call, { ...member, ...link }, posted);
  if (newNumber !== contact)
    throw new Refusal('You log in with this number. To change it, open your profile from My Properties.');
  if (link) db.update(StaffLinks, link.id, values);
  else db.insert(StaffLinks, { ...values, society_id, membership_id, kind: 'profile', start_date: today });
  return { message: 'Profile saved.' };
});
