import { STAFF_SMS_MESSAGE_SEND_URL } from '../../protocol/community/sms.ts';
import {
  DAILY_HELPER_DOWNLOAD_PDF_URL,
  DAILY_HELPER_USER_LIST_URL,
  STAFF_OTP_SENT_URL,
  STAFF_SEARCH_USER_URL,
  STAFF_USER_DELETE_URL,
  STAFF_USER_LIST_URL,
  STAFF_USER_SAVE_URL,
} from '../../protocol/security/staff.ts';
import { Memberships } from '../core/society/records.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope, type SocietyScope } from '../scenarios/fixtures.ts';
import { recordArrival, StaffLinks, type StaffLink } from './staff-records.ts';

function link(scope: SocietyScope, given: Pick<StaffLink, 'kind' | 'membership_id'> & Partial<StaffLink>) {
  const { db, society, tag, today } = scope;
  const entered = { first_name: tag, last_name: 'worker', address: `${tag} street`, notes: `${tag} note` };
  const id = db.insert(StaffLinks, {
    society_id: society.id,
    designation_id: '1,2',
    start_date: today,
    ...entered,
    ...given,
  });
  recordArrival(scope, given.membership_id);
  return id;
}

/** The link of a member of the society's staff. */
export const staffLink = fixture('society', scope => {
  const { make, society, tag } = scope;
  const worker = make.member(society, 'worker', { person: make.person({ first_name: tag }) });
  return link(scope, { kind: 'staff', membership_id: worker.id });
});

/** The link by which the home's worker is the daily helper of its resident. */
export const helperLink = fixture('home', scope => {
  const { worker, unit, resident } = scope;
  return link(scope, { kind: 'helper', membership_id: worker.id, unit_id: unit.id, resident_id: resident.id });
});

const workerOf = ({ db, get }: HomeScope, of: typeof staffLink) =>
  db.get(Memberships, db.get(StaffLinks, get(of)).membership_id);

/** Whoever knows a worker's number learns their name, picture and services, and may hire them too. */
const found = {
  shows: ['total', 'id', 'first_name', 'last_name', 'contact', 'email', 'image', 'designation_id', 'designation_name'],
};
const hired = { shows: ['error', 'message'], changes: [StaffLinks, Memberships] };

for (const [role, listed, unlisted, see, add, edit] of [
  ['admin', staffLink, helperLink, 177, 176, 178],
  ['user', helperLink, staffLink, 189, 189, 189],
] as const) {
  access(role, STAFF_USER_LIST_URL, see);
  access(role, STAFF_SEARCH_USER_URL, add, {
    otherSociety: found,
    otherWing: found,
    neighbour: found,
    sample: ({ worker }) => ({ contact: worker.contact }),
  });
  access(role, STAFF_OTP_SENT_URL, add, {
    otherSociety: { shows: hired.shows },
    otherWing: hired,
    sample: home => ({ id: workerOf(home, unlisted).id, contact: workerOf(home, unlisted).contact }),
  });
  access(role, STAFF_USER_SAVE_URL, add, {
    sample: () => ({ first_name: 'Lata', contact: '9700000002', designation_id: [3, 7] }),
  });
  access(role, STAFF_USER_SAVE_URL, edit, { sample: ({ get }) => ({ id: get(listed), first_name: 'Lata' }) });
  access(role, STAFF_USER_DELETE_URL, edit, { sample: ({ get }) => ({ id: get(listed) }) });
}
access('visitor', STAFF_USER_LIST_URL, 'none');
access('admin', STAFF_SMS_MESSAGE_SEND_URL, 177, {
  sample: ({ get }) => ({ id: get(staffLink), message: 'Please come early.' }),
});
access('admin', DAILY_HELPER_USER_LIST_URL, 175);
access('admin', DAILY_HELPER_DOWNLOAD_PDF_URL, 175);
