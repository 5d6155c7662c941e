import {
  VISITOR_ALERT_ANSWER_URL,
  VISITOR_ALERT_URL,
  VISITOR_FIREBASE_STATUS_UPDATE_URL,
  visitorStatus,
} from '../../protocol/security/visitors.ts';
import type { UnitRow } from '../core/records.ts';
import type { Server } from '../core/server.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { askHost, Visitors, type VisitorRow } from './visitors.ts';

/** A visitor who waits at the gate. The unit's host is notified. */
export const waitingVisitor = (
  { transaction }: Pick<Server, 'transaction'>,
  { id: unit_id, society_id }: UnitRow,
  given: Partial<VisitorRow> = {},
) =>
  transaction(work => {
    const record = { society_id, unit_id, name: 'Ravi Kumar', is_verify_unit: 1, created_at: work.now, ...given };
    const made = work.db.get(Visitors, work.db.insert(Visitors, record));
    askHost(work, made);
    return made;
  });

export const visitor = fixture('home', home => waitingVisitor(home, home.unit, { name: `${home.tag} visitor` }));

access('person', VISITOR_FIREBASE_STATUS_UPDATE_URL, 'none', {
  sample: ({ get }) => ({ id: get(visitor).id, status: visitorStatus.approved }),
});
access('person', VISITOR_ALERT_URL, 'none');
access('person', VISITOR_ALERT_ANSWER_URL, 'none', { sample: ({ get }) => ({ id: get(visitor).id, event: 'accept' }) });
