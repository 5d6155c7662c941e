import {
  USER_SERVICE_REGISTER_SAVE_URL,
  USER_SERVICE_REQUIRED_INFO_URL,
} from '../../protocol/facilities/service-providers.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { ServiceProviders } from './service-provider-records.ts';

fixture('home', ({ db, resident, tag }) =>
  db.insert(ServiceProviders, { person_id: resident.person_id!, service_id: 2, company_name: `${tag} tiffins` }),
);

access('person', USER_SERVICE_REQUIRED_INFO_URL, 'none');
access('person', USER_SERVICE_REGISTER_SAVE_URL, 'none', {
  sample: () => ({
    selectedCategory: [2],
    company_name: 'Tiffins',
    first_name: 'Asha',
    contact: '9555500003',
    selectedState: [27],
  }),
});
