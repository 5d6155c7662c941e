import { table, types } from '../core/database/schema.ts';
import { People } from '../core/society/records.ts';

const { id, text, integer, flag, of } = types;

/** A person's offer of one service. */
export const ServiceProviders = table(
  'service_providers',
  {
    id,
    person_id: of(People, 'cascade'),
    service_id: integer,
    company_name: text,
    about_us: text,
    time_information: text,
    first_name: text,
    last_name: text,
    email: text,
    country_code_1: text,
    contact: text,
    is_gst_bill: flag,
    state_id: integer,
    city_id: integer,
    landmark: text,
    address: text,
    image: text,
    created_at: text,
  },
  { unique: ['person_id, service_id'] },
);
