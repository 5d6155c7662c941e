import { numbered } from '../../protocol/options.ts';
import type { ReadOnlyDatabase } from '../core/database/database.ts';
import { table, types } from '../core/database/schema.ts';
import { Memberships } from '../core/society/records.ts';

export const bloodGroups = numbered(1, ['A+', 'A-', 'B+', 'B-', 'AB+', 'AB-', 'O+', 'O-']);

/** The blood groups that a member has named for their family. */
export const MemberBloodGroups = table(
  'member_blood_groups',
  { membership_id: types.of(Memberships, 'cascade'), blood_group_id: types.integer },
  { unique: ['membership_id, blood_group_id'] },
);

export const bloodGroupsOf = (db: ReadOnlyDatabase, membership_id: number) =>
  db.findAll(MemberBloodGroups, { membership_id }).map(({ blood_group_id }) => blood_group_id);
