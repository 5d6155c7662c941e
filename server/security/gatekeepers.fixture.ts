import { fixture } from '../scenarios/fixtures.ts';
import { Guards } from './gate-records.ts';
import { gate } from './gates.fixture.ts';

fixture('society', ({ db, guard, tag, get }) =>
  db.insert(Guards, { membership_id: guard.id, gate_id: get(gate), notes: `${tag} note` }),
);
