/*
 * Gives the demo society one former tenant, in the unit of its present tenant: a stay of 730 days
 * that ended 370 days ago.
 */
import { memberType } from '../../protocol/society/members.ts';
import type { Demo } from '../scenarios/demo.ts';
import { PastMembers } from './past-members.ts';

export default function pastMembers({ db, meadows, members, daysAgo }: Demo) {
  db.insert(PastMembers, {
    society_id: meadows.id,
    unit_id: members.tenant.unit_id!,
    unit_status_id: memberType.tenant,
    first_name: 'Lata',
    last_name: 'Menon',
    contact: '9200000003',
    member_count: 3,
    start_date: daysAgo(1100).today,
    end_date: daysAgo(370).today,
  });
}
