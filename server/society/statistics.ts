import { residentMay } from '../../protocol/permissions.ts';
import { ADMIN_OVERVIEW_URL } from '../../protocol/shell/dashboards.ts';
import { answer, type MemberCall } from '../core/requests/answer.ts';
import { vehicleTotalsOf } from '../security/vehicle-records.ts';
import { headCountOf } from './residents.ts';

function overview({ db, society }: MemberCall) {
  const { members, adults, children } = headCountOf(db, society.id);
  return {
    data: {
      registered_count: members,
      total_population: adults + children,
      adult_total: adults,
      child_total: children,
      vehicle: vehicleTotalsOf(db, society.id),
    },
  };
}

answer('admin', ADMIN_OVERVIEW_URL, {}, overview);
answer('user', ADMIN_OVERVIEW_URL, { permission: residentMay.seeStatistics }, overview);
