import {
  GATE_KEEPER_USER_DELETE_URL,
  GATE_KEEPER_USER_LIST_URL,
  GATE_KEEPER_USER_SAVE_URL,
} from '../../protocol/security/gatekeepers.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { Guards } from './gate-records.ts';
import { gate } from './gates.fixture.ts';

fixture('society', ({ db, guard, tag, get }) =>
  db.insert(Guards, { membership_id: guard.id, gate_id: get(gate), notes: `${tag} note` }),
);

access('admin', GATE_KEEPER_USER_LIST_URL, 170);
access('user', GATE_KEEPER_USER_LIST_URL, 189);
access('admin', GATE_KEEPER_USER_SAVE_URL, 127, {
  sample: () => ({ first_name: 'Ram', contact: '9700000001', notes: 'Nights' }),
});
access('admin', GATE_KEEPER_USER_SAVE_URL, 128, { sample: ({ guard }) => ({ id: guard.id, first_name: 'Ram' }) });
access('admin', GATE_KEEPER_USER_DELETE_URL, 129, { sample: ({ guard }) => ({ id: guard.id }) });
