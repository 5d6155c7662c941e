import { post } from './endpoint.ts';
import { api_base_url } from './settings.ts';

export const GET_CITY_LISTS = post('society/cities', { roles: ['user'], by: 'person' });
export const SOCIETY_SAVE_URL = post('society/save', { roles: ['user'], by: 'person' });
export const DEMO_DONE_URL = post('user/demo/done', { roles: ['admin', 'user'], as: 'form' });
export const APARTMENT_DETAILS_URL = post('apartment/details', { roles: ['admin', 'user'] });
export const APARTMENT_UPDATE_URL = post('apartment/update', { as: 'multipart' });
export const APP_PICTURE_URL = `${api_base_url}/uploads/apartment/`;

// Joining a society with its code.
export const SOCIETY_APP_CODE_SUBMIT_URL = post('society/submit/app/code', {
  roles: ['user'],
  by: 'person',
  as: 'form',
});
export const SOCIETY_JOIN_REQUEST_URL = post('society/join/request', { roles: ['user'], by: 'person' });

// An older way in: code, unit, or asking for a society.
export const APP_CODE_URL = post('society/app/code', { roles: ['user'], by: 'person', as: 'form' });
export const SOCIETY_UNIT_SAVE_URL = post('society/unit/save', { roles: ['user'] });
export const CONTACT_US_URL = post('contact/save', { roles: ['user'], by: 'person', as: 'form' });
