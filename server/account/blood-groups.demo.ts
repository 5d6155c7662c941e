import { Memberships } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { bloodGroups, MemberBloodGroups } from './blood-groups.ts';

/** Two of three families have named one. */
export default function families({ db, meadows }: Demo) {
  for (const [at, { id }] of db.findAll(Memberships, { society_id: meadows.id, role: 'user' }).entries()) {
    const group = bloodGroups[(at * 5) % bloodGroups.length];
    if (at % 3 < 2) db.insert(MemberBloodGroups, { membership_id: id, blood_group_id: group.id });
  }
}
