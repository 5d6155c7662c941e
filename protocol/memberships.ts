import { post } from './endpoint.ts';
import { api_base_url } from './settings.ts';

export const SOCIETY_LISTS_URL = post('society/all', { roles: ['user'], by: 'person' });
export const SOCIETY_MAKE_ACTIVE_URL = post('society/make/active', { roles: ['user'], by: 'person' });
export const GLOBAL_SEARCH_URL = post('society/global/search', { roles: ['user'], by: 'person', as: 'form' });
export const SPONER_ADS_IMAGE_URL = `${api_base_url}/uploads/ads/`;
