import { MEMBER_MULTIPLE_OWNER_SAVE } from '../../protocol/society/members.ts';
import { ExtraUnits } from '../core/society/occupancy.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';

fixture('home', ({ db, extraUnit, resident }) =>
  db.insert(ExtraUnits, { unit_id: extraUnit.id, membership_id: resident.id }),
);

access('admin', MEMBER_MULTIPLE_OWNER_SAVE, 81, {
  sample: ({ resident, unit }) => ({ id: resident.id, unit: { [`unit_${unit.id}`]: { user_id: resident.id } } }),
});
