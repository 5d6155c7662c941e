import { post } from './endpoint.ts';

export const WINGS_LISTS_URL = post('wings/list');
export const WINGS_DD_URL = post('wings/dd');
export const WINGS_SAVE_URL = post('wings/save');
export const WING_SETUP_AGAIN = post('wings/setup/again');
