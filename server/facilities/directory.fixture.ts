import {
  BLOOD_GROUP_URL,
  NUMBER_DIRECTORY_DELETE_URL,
  NUMBER_DIRECTORY_LIST_URL,
  NUMBER_DIRECTORY_SAVE_URL,
} from '../../protocol/facilities/directory.ts';
import { VENDOR_DELETE_URL, VENDOR_LIST_URL, VENDOR_SAVE_URL } from '../../protocol/facilities/vendors.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { EmergencyNumbers, Vendors } from './directory-records.ts';

const number = fixture('society', ({ db, society, tag }) =>
  db.insert(EmergencyNumbers, { society_id: society.id, name: `${tag} desk`, number: '100' }),
);
const vendor = fixture('society', ({ db, society, tag }) =>
  db.insert(Vendors, { society_id: society.id, category_id: 1, name: `${tag} plumber`, contact: '02025550100' }),
);

for (const list of [NUMBER_DIRECTORY_LIST_URL, VENDOR_LIST_URL]) {
  access('admin', list, 131);
  access(['user', 'visitor'], list, 'none');
}
access('admin', BLOOD_GROUP_URL, 131);
access('user', BLOOD_GROUP_URL, 'none', {
  neighbour: { shows: ['total', 'flat_number', 'first_name', 'last_name', 'blood_group', 'country_code_1', 'contact'] },
});

const fire = { name: 'Fire', number: '101' };
access('admin', NUMBER_DIRECTORY_SAVE_URL, 108, { sample: () => fire });
access('admin', NUMBER_DIRECTORY_SAVE_URL, 109, { sample: ({ get }) => ({ ...fire, id: get(number) }) });
access('admin', NUMBER_DIRECTORY_DELETE_URL, 110, { sample: ({ get }) => ({ id: get(number) }) });

const painter = { category_id: 4, name: 'Ramesh', contact: '9555500001' };
access('admin', VENDOR_SAVE_URL, 108, { sample: () => painter });
access('admin', VENDOR_SAVE_URL, 109, { sample: ({ get }) => ({ ...painter, id: get(vendor) }) });
access('admin', VENDOR_DELETE_URL, 110, { sample: ({ get }) => ({ id: get(vendor) }) });
