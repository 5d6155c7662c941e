import { WING_SETUP_AGAIN, WINGS_DD_URL, WINGS_LISTS_URL, WINGS_SAVE_URL } from '../../protocol/society/wings.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';

const emptyWing = fixture('wing', ({ make, society, tag }) =>
  make.wing(society, { name: `${tag} annexe`, floors: 1, units: 1 }),
);

access('admin', WINGS_LISTS_URL, 104, { otherWing: { shows: ['total_wings', 'total_unit', 'version'] } });
access('admin', WINGS_DD_URL, 'none', { otherWing: { shows: ['total', 'id', 'name'] } });
access('admin', WINGS_SAVE_URL, 104, {
  sample: ({ wing }) => ({ id: wing.id, step1: true, name: 'Renamed', number_format: 1 }),
});
access('admin', WING_SETUP_AGAIN, 104, { sample: ({ get }) => ({ id: get(emptyWing).id, password: 'secret' }) });
