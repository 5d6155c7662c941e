import { addDays } from '../../protocol/dates.ts';
import { visitorType, visitPurpose } from '../../protocol/gatekeeper/entries.ts';
import { visitorStatus } from '../../protocol/security/visitors.ts';
import { fullName } from '../../protocol/values.ts';
import type { NewRow } from '../core/database/schema.ts';
import { Memberships } from '../core/society/records.ts';
import { Visitors } from '../gatekeeper/visitor-records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { GatePasses, newGateCode } from './pass-records.ts';
import { StaffLinks } from './staff-records.ts';
import staff from './staff.demo.ts';

export default function gatePasses({ db, get, today, daysAgo, meadows, members: { owner, neighbour, guard } }: Demo) {
  const society_id = meadows.id;
  const home = { unit_id: neighbour.unit_id, resident_id: neighbour.id };
  const issue = (from: number, to: number, pass: Partial<NewRow<typeof GatePasses>>) =>
    db.insert(GatePasses, {
      society_id,
      code: newGateCode(db),
      start_date: addDays(today, from),
      end_date: addDays(today, to),
      ...pass,
    });

  const link = db.get(StaffLinks, get(staff).helpers[2]);
  const maid = {
    name: fullName(link),
    contact: db.get(Memberships, link.membership_id).contact,
    type_id: visitorType.dailyHelper,
    purpose_id: visitPurpose.householdWork,
  };
  issue(-45, -16, { ...home, ...maid, link_id: link.id });
  const gate_pass_id = issue(-15, 75, { ...home, ...maid, link_id: link.id });
  issue(-9, -7, { ...home, name: 'Vivek Sathe', contact: '9300000021', type_id: 134, purpose_id: 154 });
  issue(0, 3, {
    ...home,
    name: 'Meera Iyer',
    contact: '9300000022',
    type_id: 131,
    purpose_id: 151,
    total_person: 3,
    address: 'Kothrud, Pune',
  });
  issue(-2, 12, {
    name: 'Santosh Gaikwad',
    contact: '9300000023',
    type_id: 134,
    purpose_id: visitPurpose.societyWork,
    total_person: 4,
  });
  issue(1, 1, {
    unit_id: owner.unit_id,
    resident_id: owner.id,
    name: 'Farid Khan',
    contact: '9300000024',
    type_id: 132,
  });

  for (const day of [13, 12, 11].map(days => daysAgo(days).today))
    db.insert(Visitors, {
      ...maid,
      society_id,
      gate_pass_id,
      unit_id: neighbour.unit_id,
      host_id: neighbour.id,
      page: 'unit_gate_pass_validate',
      gate_name: 'Main gate',
      created_name: fullName(guard),
      status: visitorStatus.approved,
      created_at: `${day} 08:05:00`,
      out_time: `${day} 10:20:00`,
    });
}
