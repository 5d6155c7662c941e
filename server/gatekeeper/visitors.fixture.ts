import type { UnitRow } from '../core/records.ts';
import type { Server } from '../core/server.ts';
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
