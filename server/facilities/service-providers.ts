import {
  USER_SERVICE_REGISTER_SAVE_URL,
  USER_SERVICE_REQUIRED_INFO_URL,
} from '../../protocol/facilities/service-providers.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { answerPerson } from '../core/requests/answer.ts';
import { choice, countryCode, email, flag, id, list, phone, required, text } from '../core/requests/read.ts';
import { services } from '../security/staff-records.ts';
import { readPlace, states } from '../society/places.ts';
import { ServiceProviders } from './service-provider-records.ts';

const folder = '/storage/service/';

answerPerson(USER_SERVICE_REQUIRED_INFO_URL, {}, () => ({ data: { service: services, states, cities: [] } }));

// Registering again for the same service replaces the earlier registration.
answerPerson(USER_SERVICE_REGISTER_SAVE_URL, {}, ({ db, body, person, now }) => {
  const service_id = choice(list(body.selectedCategory, id, 'Service')[0], services, 'Service');
  const values = {
    company_name: required(body.company_name, 'Shop Name/Company Name/Person Name', 100),
    about_us: text(body.about_us, 'About us'),
    time_information: text(body.time_information, 'Time Information', 500),
    first_name: required(body.first_name, 'First Name', 60),
    last_name: text(body.last_name, 'Last Name', 60),
    email: email(body.email),
    country_code_1: countryCode(body.country_code_1),
    contact: required(phone(body.contact, 'Mobile Number', 10), 'Mobile Number'),
    is_gst_bill: Number(flag(body.is_gst_bill)),
    ...readPlace({ selectedState: body.selectedState, selectedItems: body.selectedCity }),
    landmark: text(body.landmark, 'Landmark', 100),
    address: text(body.address, 'Address', 500),
    image: storeFile(db, folder, body.image),
  };
  const before = db.find(ServiceProviders, { person_id: person.id, service_id });
  if (before) {
    deleteFile(db, folder, before.image);
    db.delete(ServiceProviders, before.id);
  }
  db.insert(ServiceProviders, { person_id: person.id, service_id, created_at: now, ...values });
  return { message: 'Your service is registered.' };
});
