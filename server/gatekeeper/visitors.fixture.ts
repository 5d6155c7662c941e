import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
  VISITOR_STATUS_UPDATE_URL,
  visitorStatus,
} from '../../protocol/security/visitors.ts';
import type { UnitRow } from '../core/records.ts';
import type { Server } from '../core/server.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { askHost, GateSettings, hostOf } from './hosts.ts';
import { Visitors, VisitorVehicles, type VisitorRow } from './visitor-records.ts';

/** A visitor who waits at the gate. The unit's host is notified. */
export const waitingVisitor = (
  { transaction }: Pick<Server, 'transaction'>,
  { id: unit_id, society_id }: UnitRow,
  given: Partial<VisitorRow> = {},
) =>
  transaction(work => {
    const host_id = hostOf(work.db, unit_id)?.id;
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

access('person', VISITOR_FIREBASE_STATUS_UPDATE_URL, 'none', {
  sample: ({ get }) => ({ id: get(visitor).id, status: visitorStatus.approved }),
});
access(['user', 'visitor'], VISITOR_STATUS_UPDATE_URL, 'none', {
  sample: ({ get }) => ({ id: get(visitor).id, status: visitorStatus.approved }),
});
access('person', VISITOR_ALERT_URL, 'none');
access('person', VISITOR_ALERT_ANSWER_URL, 'none', { sample: ({ get }) => ({ id: get(visitor).id, event: 'accept' }) });
