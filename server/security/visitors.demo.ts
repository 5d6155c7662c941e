import { visitorType, visitPurpose } from '../../protocol/gatekeeper/entries.ts';
import { visitorStatus } from '../../protocol/security/visitors.ts';
import { fullName } from '../../protocol/values.ts';
import { householdOf } from '../core/society/occupancy.ts';
import { Units } from '../core/society/records.ts';
import { GateSettings } from '../gatekeeper/hosts.ts';
import { Visitors, VisitorVehicles } from '../gatekeeper/visitor-records.ts';
import type { Demo } from '../scenarios/demo.ts';
import { chooseGate } from './gate-records.ts';
import gates from './gates.demo.ts';
import { plateOf } from './vehicle-records.ts';

/** Name, type, purpose, and the vehicle's type and number. */
const callers: [string, number, number, number?, string?][] = [
  ['Sameer Kulkarni', 131, 151, 1, 'MH 14 DT 5521'],
  ['Raju Yadav', 132, 152, 2, 'MH 12 QW 8834'],
  ['Anita Menon', 131, 157],
  ['Prakash Jadhav', 133, 153, 4, 'MH 12 RK 2207'],
  ['Irfan Qureshi', 134, 154, 3, 'MH 12 LP 6410'],
  ['Deepa Shetty', 131, 151],
  ['Mahesh Pawar', 132, 152],
];

export default function visitors({ db, get, daysAgo, now, meadows, members }: Demo) {
  const { guard, owner, neighbour } = members;
  chooseGate(db, guard.id, get(gates)[0]);
  const units = db.findAll(Units, { society_id: meadows.id }).map(({ id }) => id);
  db.insert(GateSettings, { membership_id: householdOf(db, units[4])!.id, asks: 1, is_closed: 1 });
  const hoursToday = Number(now.slice(11, 13)) + Number(now.slice(14, 16)) / 60;
  // The last three hours are squeezed into today, so that a demo made just after midnight has today's visitors too.
  const squeeze = Math.min(1, hoursToday / 3);
  const hoursAgo = (hours: number) => daysAgo((hours <= 3 ? hours * squeeze : hours) / 24).now;
  const atGate = { society_id: meadows.id, gate_name: 'Main gate', created_name: fullName(guard) };

  /** Five on each earlier day, from nine in the morning to seven in the evening. */
  const earlier = (back: number) => 24 * Math.floor(back / 5) + hoursToday - (19 - 2.5 * (back % 5));
  // From the oldest to the newest, who still waits. The two before them are inside.
  for (let back = 44; back >= 0; back--) {
    const [name, type_id, purpose_id, vt_id, number] = callers[back % callers.length];
    const unit_id = [units[(back * 5) % units.length], owner.unit_id, neighbour.unit_id][back % 3];
    const host = householdOf(db, unit_id);
    const hours = back < 4 ? 0.1 + back / 2 : earlier(back + 1);
    const decided = host && back % 11 === 0 ? visitorStatus.rejected : visitorStatus.approved;
    const status = back ? decided : visitorStatus.waiting;
    const visitor_id = db.insert(Visitors, {
      ...atGate,
      unit_id,
      host_id: host?.id,
      name,
      contact: String(9_300_000_000 + (1 + (back % callers.length)) * 104_729),
      type_id,
      purpose_id,
      is_verify_unit: host ? 1 : 0,
      status,
      decided_by_name: host && back ? fullName(host) : '',
      created_at: hoursAgo(hours),
      out_time: status === visitorStatus.approved && back > 2 ? hoursAgo(hours - 0.7) : '',
    });
    if (number) db.insert(VisitorVehicles, { visitor_id, vt_id, number, plate: plateOf(number) });
  }
  db.insert(Visitors, {
    ...atGate,
    worker_id: members.worker.id,
    name: fullName(members.worker),
    contact: members.worker.contact,
    page: 'staff',
    is_staff: 1,
    type_id: visitorType.staff,
    purpose_id: visitPurpose.societyWork,
    status: visitorStatus.approved,
    created_at: hoursAgo(3),
  });
}
