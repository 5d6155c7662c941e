import {
  VENDOR_DELETE_URL,
  VENDOR_LIST_URL,
  VENDOR_SAVE_URL,
  type DirectoryVendor,
} from '../../protocol/facilities/vendors.ts';
import { india, mobileNumber } from '../../protocol/mobile-numbers.ts';
import { migration, type Row } from '../core/database/schema.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, email, required, text } from '../core/requests/read.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { Memberships } from '../core/society/records.ts';
import { membershipFor, StaffLinks } from '../security/staff-records.ts';
import { editMembership } from '../society/holders.ts';
import { nothingFound, readDialled, toDelete, toSave, toSee, vendorCategories, Vendors } from './directory-records.ts';

const formFields = ['category_id', 'name', 'company_name', 'description', 'contact', 'address', 'email'] as const;

for (const role of ['admin', 'user', 'visitor'] as const)
  answer(role, VENDOR_LIST_URL, toSee[role], ({ db, society, body }) => {
    const search = text(body.search, 'Search').toLowerCase();
    const data = db.all<Omit<DirectoryVendor, 'cat_name'>>`
      select id, category_id, name, company_name, description, contact, address, email from vendors
      where society_id = ${society.id} order by name collate nocase, id`
      .map(vendor => (role === 'admin' ? withVersion(vendor, formFields) : vendor))
      .map(vendor => ({ ...vendor, cat_name: vendorCategories[Number(vendor.category_id) - 1].name }))
      .filter(({ name, company_name, description, contact, cat_name }) =>
        [name, company_name, description, contact, cat_name].join(' ').toLowerCase().includes(search),
      );
    const message = search ? nothingFound : 'No vendors have been added yet.';
    return { total: data.length, data, message, category: vendorCategories };
  });

/** An Indian mobile number. With a 0 in front it is taken for a landline's: "080…" is Bengaluru. */
function mobileOf(contact: string) {
  const number = mobileNumber(contact) ?? '';
  const isLandline = contact.replace(/\D/g, '').endsWith(`0${number}`);
  return !isLandline && /^[6-9]\d{9}$/.test(number) ? number : undefined;
}

migration('2026-12-27 vendors abroad', {
  // They had the membership of an Indian number. Their next edit deletes it.
  run(db) {
    for (const { contact, membership_id } of db.findAll(Vendors, {}))
      if (membership_id && !mobileOf(contact)) db.update(Memberships, membership_id, { contact: '', person_id: null });
  },
});

type Entered = Pick<DirectoryVendor, 'name' | 'contact' | 'email'>;

/**
 * A vendor's new number under the same name takes their membership along, unless it is another entry's too. Returns what
 * to add to the message.
 */
function moveNumber(call: MemberCall, vendor: Entered, before: Row<typeof Vendors>) {
  const { db, society } = call;
  const membership = db.find(Memberships, { id: before.membership_id });
  const contact = mobileOf(vendor.contact);
  if (!membership || !contact || mobileOf(before.contact) === contact || vendor.name !== before.name) return '';
  const number = { country_code_1: india, contact };
  const isShared =
    db.findAll(Vendors, { membership_id: membership.id }).length > 1 ||
    db.find(Memberships, { society_id: society.id, role: 'vendor', ...number });
  return isShared ? '' : editMembership(call, membership, number);
}

/** A vendor with a mobile number can enter the vendor app. Returns the id of that membership. */
function admit(call: MemberCall, vendor: Entered, before?: Row<typeof Vendors>) {
  const contact = mobileOf(vendor.contact);
  if (!contact) return null;
  const entered = { first_name: vendor.name, last_name: '', email: vendor.email };
  // The number that was entered stays theirs, also where they have since moved their login.
  const kept = before && mobileOf(before.contact) === contact && before.membership_id;
  const membership_id = kept || membershipFor(call, call.society.id, 'vendor', { ...entered, contact });
  // Once they have filled in their own profile, that names them.
  if (!call.db.find(StaffLinks, { membership_id })) call.db.update(Memberships, membership_id, entered);
  return membership_id;
}

/** Ends a membership, and with it its sessions, once no entry has its number. */
function dismiss({ db }: MemberCall, membership_id: number | null) {
  if (membership_id && !db.find(Vendors, { membership_id })) db.delete(Memberships, membership_id);
}

answer('admin', VENDOR_SAVE_URL, toSave, call => {
  const { db, society, body } = call;
  const before = edited(call, Vendors, toSave.permission);
  const values = {
    category_id: choice(body.category_id, vendorCategories, 'Category'),
    name: required(body.name, 'Name', 100),
    company_name: text(body.company_name, 'Company Name', 100),
    description: text(body.description, 'Description'),
    contact: readDialled(body.contact, 'Contact Number'),
    address: text(body.address, 'Address', 500),
    email: email(body.email),
  };
  if (!before) {
    db.insert(Vendors, { society_id: society.id, membership_id: admit(call, values), ...values });
    return { message: 'Vendor added.' };
  }
  const changes = edits(call, before, values);
  const after = { ...before, ...changes };
  const moved = moveNumber(call, after, before);
  db.update(Vendors, before.id, { ...changes, membership_id: admit(call, after, before) });
  dismiss(call, before.membership_id);
  return { message: `Vendor saved.${moved}` };
});

answer('admin', VENDOR_DELETE_URL, toDelete, call => {
  const vendor = own(call, Vendors, call.body.id);
  call.db.delete(Vendors, vendor.id);
  dismiss(call, vendor.membership_id);
  return { message: 'Vendor deleted.' };
});
