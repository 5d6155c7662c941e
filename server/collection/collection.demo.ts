import { completeMap, defaultMaps, residentMay } from '../../protocol/permissions.ts';
import { memberType } from '../../protocol/society/members.ts';
import { MemberPermissions } from '../core/society/records.ts';
import type { Demo } from '../scenarios/demo.ts';

/** Green Meadows lets its owners see every unit's dues. */
export default function collection({ db, meadows }: Demo) {
  const data = JSON.stringify({ ...defaultMaps.user, ...completeMap([residentMay.seeAllDues], 1) });
  db.insert(MemberPermissions, { society_id: meadows.id, unit_status_id: memberType.owner, data });
}
