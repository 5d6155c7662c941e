import {
  VENDOR_DELETE_URL,
  VENDOR_LIST_URL,
  VENDOR_SAVE_URL,
  type DirectoryVendor,
} from '../../protocol/facilities/vendors.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { choice, email, required, text } from '../core/requests/read.ts';
import { Memberships } from '../core/society/records.ts';
import { edited, own } from '../core/requests/rights.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import type { Row } from '../core/database/schema.ts';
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

/** The ten digits of an Indian mobile number. A leading 0 is taken for a landline's: "080…" is Bengaluru. */
const mobileOf = (contact: string) => /^(?:91)?([6-9]\d{9})$/.exec(contact.replace(/\D/g, ''))?.[1];

type Entered = Pick<DirectoryVendor, 'name' | 'contact' | 'email'>;

/**
 * The membership that an edited vendor keeps. An edit that leaves the number alone keeps it, also where the vendor has
 * since moved their login. A new number under the same name takes it along, unless it is another entry's too.
 */
function keptBy(call: MemberCall, vendor: Entered, before: Row<typeof Vendors>) {
  const { db, society } = call;
  const membership = db.find(Memberships, { id: before.membership_id });
  const contact = mobileOf(vendor.contact)!;
  if (!membership || mobileOf(before.contact) === contact) return membership?.id;
  const number = { country_code_1: '91', contact };
  const isShared =
    db.findAll(Vendors, { membership_id: membership.id }).length > 1 ||
    db.find(Memberships, { society_id: society.id, role: 'vendor', ...number });
  if (isShared || vendor.name !== before.name) return undefined;
  editMembership(call, membership, number, toSave.permission);
  return membership.id;
}

/** A vendor with a mobile number can enter the vendor app. Returns the id of that membership. */
function admit(call: MemberCall, vendor: Entered, before?: Row<typeof Vendors>) {
  const contact = mobileOf(vendor.contact);
  if (!contact) return null;
  const entered = { first_name: vendor.name, last_name: '', email: vendor.email };
  const kept = before && keptBy(call, vendor, before);
  const membership_id = kept ?? membershipFor(call, call.society.id, 'vendor', { ...entered, contact });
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
  db.update(Vendors, before.id, { ...changes, membership_id: admit(call, { ...before, ...changes }, before) });
  dismiss(call, before.membership_id);
  return { message: 'Vendor saved.' };
});

answer('admin', VENDOR_DELETE_URL, toDelete, call => {
  const vendor = own(call, Vendors, call.body.id);
  call.db.delete(Vendors, vendor.id);
  dismiss(call, vendor.membership_id);
  return { message: 'Vendor deleted.' };
});
