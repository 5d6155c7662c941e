import type { StaffForm } from '../../protocol/security/staff.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { gone } from '../core/refusal.ts';
import type { MemberCall } from '../core/requests/answer.ts';
import { checkWhole, choice, email, id, list, personalNumber, required, text } from '../core/requests/read.ts';
import { idCardFolder, photoFolder, services, StaffLinks, type StaffLink } from './staff-records.ts';

/** Finds and reads the links that a request names, within what the caller may reach. */

/** What marks the caller's links: the society's staff for the committee, a resident's own helpers for them. */
export const registerOf = ({ society, member }: MemberCall) =>
  member.role === 'user'
    ? ({ society_id: society.id, kind: 'helper', resident_id: member.id } as const)
    : ({ society_id: society.id, kind: 'staff' } as const);

/** The link with a posted id: one of the caller's register, or a worker's own. */
export function linkOf(call: MemberCall, posted: unknown): StaffLink {
  const { db, member } = call;
  const reach = member.role === 'worker' ? { membership_id: member.id } : registerOf(call);
  const link = db.find(StaffLinks, { id: id(posted), ...reach });
  if (!link) throw gone();
  return link;
}

/** The forms for staff ask for no country: their numbers are India's. */
export function readMobile({ body }: MemberCall<{ contact?: string }>) {
  const number = personalNumber({ contact: body.contact });
  checkWhole(number);
  return number.contact;
}

const readers = {
  first_name: value => required(value, 'First Name', 60),
  last_name: value => text(value, 'Last Name', 60),
  email: value => email(value),
  designation_id: value => [...new Set(list(value, one => choice(one, services, 'Services'), 'Services'))].join(),
  address: value => text(value, 'Address', 500),
  notes: value => text(value, 'Note', 500),
} satisfies Record<string, (value: unknown) => string>;

/** What the staff form edits, besides its pictures. */
export const formFields = [...(Object.keys(readers) as (keyof typeof readers)[]), 'contact'] as const;

type Entered = Partial<Pick<StaffLink, keyof typeof readers | 'image' | 'id_image'>>;

/** Reads the staff form and stores its pictures in place of the link's. An edit leaves out what was not posted. */
export function readStaffForm({ db, body }: MemberCall<StaffForm>, before?: StaffLink): Entered {
  const entered: Entered = {};
  for (const field of Object.keys(readers) as (keyof typeof readers)[])
    if (!before || field in body) entered[field] = readers[field](body[field]);
  for (const [field, folder] of [
    ['image', photoFolder],
    ['id_image', idCardFolder],
  ] as const) {
    entered[field] = storeFile(db, folder, body[field]) || undefined;
    if (before && entered[field]) deleteFile(db, folder, before[field]);
  }
  return entered;
}
