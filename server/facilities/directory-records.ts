import { numbered } from '../../protocol/options.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { table, types } from '../core/database/schema.ts';
import { Refusal } from '../core/refusal.ts';
import { required } from '../core/requests/read.ts';
import { Memberships, Societies } from '../core/society/records.ts';

const { id, text, integer, of, maybe } = types;

export const EmergencyNumbers = table(
  'emergency_numbers',
  { id, society_id: of(Societies), name: text, number: text },
  { indexes: ['society_id'] },
);

export const Vendors = table(
  'vendors',
  {
    id,
    society_id: of(Societies),
    /** The vendor app's membership for their mobile number. Entries with the same number share it. */
    membership_id: maybe(Memberships, 'set null'),
    category_id: integer,
    name: text,
    company_name: text,
    description: text,
    contact: text,
    address: text,
    email: text,
  },
  { indexes: ['society_id', 'membership_id'] },
);

export const vendorCategories = numbered(1, [
  'Plumber',
  'Electrician',
  'Carpenter',
  'Painter',
  'Appliance Repair',
  'Lift Maintenance',
  'Pest Control',
  'Water Supply',
  'Gas Agency',
  'Internet and Cable',
  'Grocery',
  'Milk and Newspaper',
  'Laundry',
  'Chemist',
  'Doctor',
  'Catering',
  'Other',
]);

/** Residents and guards need no permission to see the directory. */
export const toSee = { admin: { permission: adminMay.seeDirectory }, user: {}, visitor: {} };
export const toSave = { permission: [adminMay.addDirectoryEntry, adminMay.editDirectoryEntry] } as const;
export const toDelete = { permission: adminMay.deleteDirectoryEntry };

/** A number to dial, kept as it was typed: a short code, a landline or a mobile number. */
export function readDialled(value: unknown, label: string) {
  const number = required(value, label, 15);
  if (!/^\+?[\d ()-]+$/.test(number) || !/\d/.test(number)) throw new Refusal(`${label} must have digits only.`);
  return number;
}

export const nothingFound = 'Nothing matches your search.';
