import { VISITOR_SAVE_URL } from '../../protocol/gatekeeper/entries.ts';
import {
  GATE_PASS_VALIDATE_URL,
  GATEPASS_CANCEL_URL,
  GATEPASS_DETAILS_URL,
  GATEPASS_DOWNLOAD_URL,
  GATEPASS_LIST_URL,
  GATEPASS_QR_CODE_URL,
  GATEPASS_SAVE_URL,
  GATEPASS_STAFF_SAVE_URL,
} from '../../protocol/security/gate-passes.ts';
import { VISITOR_IDENTITY_QR_CODE_URL, VISITOR_IDENTITY_USER_URL } from '../../protocol/security/identity.ts';
import { access } from '../scenarios/access.ts';
import { fixture, type HomeScope } from '../scenarios/fixtures.ts';
import { GatePasses, IdentityCards, newGateCode } from './pass-records.ts';
import { helperLink } from './staff.fixture.ts';

const validity = ({ today }: HomeScope) => ({ start_date: today, end_date: today });

const pass = fixture('home', home => {
  const { db, get, society, unit, resident, tag } = home;
  const issued = { society_id: society.id, unit_id: unit.id, resident_id: resident.id, link_id: get(helperLink) };
  const holder = { name: `${tag} holder`, image: `${tag}.png`, code: newGateCode(db) };
  return db.get(GatePasses, db.insert(GatePasses, { ...issued, ...holder, ...validity(home) }));
});

fixture('home', ({ db, resident }) =>
  db.insert(IdentityCards, { person_id: resident.person_id!, code: newGateCode(db) }),
);

const byId = { sample: ({ get }: HomeScope) => ({ id: get(pass).id }) };
const guest = { name: 'Ravi', contact: '9700000002', type_id: 131 };

for (const [role, permission] of [
  ['admin', 175],
  ['user', 189],
] as const) {
  access(role, GATEPASS_LIST_URL, permission, { sample: ({ get }) => ({ is_staff: 1, staff_id: get(helperLink) }) });
  access(role, GATEPASS_DETAILS_URL, permission, byId);
  access(role, GATEPASS_CANCEL_URL, permission, byId);
  access(role, GATEPASS_DOWNLOAD_URL, permission, byId);
  access(role, GATEPASS_QR_CODE_URL, permission, { sample: ({ get }) => ({ gid: get(pass).id }) });
  access(role, GATEPASS_SAVE_URL, permission, { sample: home => ({ ...guest, ...validity(home) }) });
}
access('user', GATEPASS_STAFF_SAVE_URL, 189, {
  sample: home => ({ staff_id: home.get(helperLink), ...validity(home) }),
});

access('visitor', GATEPASS_LIST_URL, 'none');
access('visitor', GATE_PASS_VALIDATE_URL, 'none', { sample: ({ get }) => ({ code: get(pass).code }) });
access('visitor', VISITOR_SAVE_URL, 'none', {
  sample: ({ get }) => ({ page: 'unit_gate_pass_validate', gate_pass_id: get(pass).id, name: 'Ravi' }),
});

access('person', VISITOR_IDENTITY_USER_URL, 'none');
access('person', VISITOR_IDENTITY_QR_CODE_URL, 'none');
