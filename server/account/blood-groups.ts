import type { ReadOnlyDatabase } from '../core/database.ts';
import { Memberships } from '../core/records.ts';
import { table, types } from '../core/schema.ts';

/** The ids are stored, so the order must stay. */
export const bloodGroups = ['A+', 'A-', 'B+', 'B-', 'AB+', 'AB-', 'O+', 'O-'].map((name, at) => ({ id: at + 1, name }));

/** The blood groups that a member has named for their family. */
export const MemberBloodGroups = table(
  'member_blood_groups',
  { membership_id: types.of(Memberships, 'cascade'), blood_group_id: types.integer },
  { unique: ['membership_id, blood_group_id'] },
);

export const bloodGroupsOf = (db: ReadOnlyDatabase, membership_id: number) =>
  db.findAll(MemberBloodGroups, { membership_id }).map(({ blood_group_id }) => blood_group_id);
