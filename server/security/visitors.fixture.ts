import { GUARD_DASHBOARD_URL } from '../../protocol/gatekeeper/dashboard.ts';
import {
  MEMEBER_DETAILS_URL,
  VISITOR_ADD_REQUIRED_INFO_URL,
  VISITOR_MEMBER_SEARCH,
  VISITOR_OUT_SAVE_URL,
  VISITOR_QUEUE_LIST_URL,
  VISITOR_SAVE_URL,
} from '../../protocol/gatekeeper/entries.ts';
import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_DETAILS_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
  VISITOR_LIST_URL,
  VISITOR_PDF_DOWNLOAD_URL,
  VISITOR_SETTINGS_GET_URL,
  VISITOR_SETTINGS_SAVE_URL,
  VISITOR_ST_URL,
  VISITOR_STATUS_UPDATE_URL,
  visitorStatus,
} from '../../protocol/security/visitors.ts';
import { DASHBOARD_SAVE_URL } from '../../protocol/shell/dashboards.ts';
import type { Server } from '../core/requests/server.ts';
import { householdOf } from '../core/society/occupancy.ts';
import type { UnitRow } from '../core/society/records.ts';
import { askHost, GateSettings } from '../gatekeeper/hosts.ts';
import { Visitors, VisitorVehicles, type VisitorRow } from '../gatekeeper/visitor-records.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { gate } from './gates.fixture.ts';
import { staffLink } from './staff.fixture.ts';

/** A visitor who waits at the gate. The unit's host is notified. */
export const waitingVisitor = (
  { transaction }: Pick<Server, 'transaction'>,
  { id: unit_id, society_id }: UnitRow,
  given: Partial<VisitorRow> = {},
) =>
  transaction(work => {
    const host_id = householdOf(work.db, unit_id)?.id;
    const record = {
      society_id,
      unit_id,
      host_id,
      name: 'Ravi Kumar',
      is_verify_unit: 1,
      created_at: work.now,
      ...given,
    };
    const made = work.db.get(Visitors, work.db.insert(Visitors, record));
    askHost(work, made);
    return made;
  });

export const visitor = fixture('home', home => {
  const { db, tag } = home;
  const made = waitingVisitor(home, home.unit, { name: `${tag} visitor` });
  db.insert(VisitorVehicles, { visitor_id: made.id, vt_id: 1, number: `${tag} 77`, plate: `${tag.toUpperCase()}77` });
  db.insert(GateSettings, { membership_id: home.resident.id, asks: 1, is_closed: 1 });
  return made;
});

const inside = fixture('home', ({ db, now, society, unit, resident, tag }) =>
  db.insert(Visitors, {
    society_id: society.id,
    unit_id: unit.id,
    host_id: resident.id,
    name: `${tag} guest`,
    status: visitorStatus.approved,
    created_at: now,
  }),
);

access('visitor', GUARD_DASHBOARD_URL, 'none');
access('visitor', DASHBOARD_SAVE_URL, 'none', { sample: ({ get }) => ({ gate_number: get(gate) }) });
access('visitor', VISITOR_ADD_REQUIRED_INFO_URL, 'none', { sample: () => ({ type: 'unit' }) });
access('visitor', VISITOR_MEMBER_SEARCH, 'none', { sample: ({ tag }) => ({ search: tag }) });
access('visitor', MEMEBER_DETAILS_URL, 'none', { sample: ({ unit }) => ({ id: unit.id }) });
access('visitor', VISITOR_SAVE_URL, 'none', {
  sample: ({ unit, get }) => ({
    page: 'new_visitor',
    unit_id: unit.id,
    visited_id: get(inside),
    name: 'Ravi',
    vehicle_numbers: ['MH 12 A 1'],
    vehicle_type_id: [1],
  }),
});
access('visitor', VISITOR_SAVE_URL, 'none', {
  sample: ({ get }) => ({ page: 'staff', staff_id: get(staffLink), name: 'Lata' }),
});
access('visitor', VISITOR_OUT_SAVE_URL, 'none', { sample: ({ get }) => ({ id: get(inside) }) });
access('visitor', VISITOR_QUEUE_LIST_URL, 'none');

access('admin', VISITOR_LIST_URL, 174);
access('user', VISITOR_LIST_URL, 189);
access('visitor', VISITOR_LIST_URL, 'none');
access('admin', VISITOR_DETAILS_URL, 174, { sample: ({ get }) => ({ id: get(inside) }) });
access(['user', 'visitor'], VISITOR_DETAILS_URL, 'none', { sample: ({ get }) => ({ id: get(inside) }) });
access('admin', VISITOR_ST_URL, 174);
access('admin', VISITOR_PDF_DOWNLOAD_URL, 174);
access('user', VISITOR_SETTINGS_GET_URL, 189);
access('user', VISITOR_SETTINGS_SAVE_URL, 189, { sample: () => ({ permission: { md1: 0, md2: 0 } }) });

access('person', VISITOR_FIREBASE_STATUS_UPDATE_URL, 'none', {
  sample: ({ get }) => ({ id: get(visitor).id, status: visitorStatus.approved }),
});
access(['user', 'visitor'], VISITOR_STATUS_UPDATE_URL, 'none', {
  sample: ({ get }) => ({ id: get(visitor).id, status: visitorStatus.approved }),
});
access('person', VISITOR_ALERT_URL, 'none');
access('person', VISITOR_ALERT_ANSWER_URL, 'none', { sample: ({ get }) => ({ id: get(visitor).id, event: 'accept' }) });
