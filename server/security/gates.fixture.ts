import { GATE_NUMBER_DELETE_URL, GATE_NUMBER_LIST_URL, GATE_NUMBER_SAVE_URL } from '../../protocol/security/gates.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { Gates } from './gate-records.ts';

export const gate = fixture('society', ({ db, society, tag }) =>
  db.insert(Gates, { society_id: society.id, name: `${tag} gate` }),
);

access('admin', GATE_NUMBER_LIST_URL, 175);
access('admin', GATE_NUMBER_SAVE_URL, 175, { sample: ({ get }) => ({ id: get(gate), name: 'North gate' }) });
access('admin', GATE_NUMBER_DELETE_URL, 175, { sample: ({ get }) => ({ id: get(gate) }) });
