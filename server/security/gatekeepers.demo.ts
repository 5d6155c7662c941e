import type { Demo } from '../scenarios/demo.ts';
import { chooseGate } from './gate-records.ts';
import gates from './gates.demo.ts';
import { membershipFor } from './staff-records.ts';

export default function gatekeepers(demo: Demo) {
  const { db, meadows, members, get } = demo;
  const [main, garden] = get(gates);
  const second = { first_name: 'Bahadur', last_name: 'Thapa', contact: '9300000010' };
  chooseGate(db, members.guard.id, main);
  chooseGate(db, membershipFor(demo, meadows.id, 'visitor', second), garden);
}
