import { post } from '../endpoint.ts';
import { api_base_url, storage_base_url } from '../settings.ts';

/** A vehicle as lists show it. `icon` is "rickshaw", "scooter" or a Font Awesome name. */
export type VehicleChip = { number: string; icon: string; vcolor: string };

export const VEHICLE_LIST_URL = post('vehicle/lists', { roles: ['admin', 'user'], as: 'form' });
export const VEHICLE_UNIT_LIST_URL = post('vehicle/unit/lists', { as: 'form' });
export const MY_VEHICLE_LIST_URL = post('vehicle/my_lists', { roles: ['user'], as: 'form' });
export const VEHICLE_SEARCH_URL = post('vehicle/search', { roles: ['visitor'], as: 'form' });
export const VEHICLE_REQUIRED_DROPDOWN_URL = post('vehicle/required/dd', { roles: ['admin', 'user'], as: 'form' });
export const VEHICLE_SAVE_URL = post('vehicle/save', { roles: ['admin', 'user'], as: 'form' });
export const VEHICLE_DELETE_URL = post('vehicle/delete', { roles: ['admin', 'user'], as: 'form' });
export const VEHICLE_IMAGE_URL = { admin: `${api_base_url}/uploads/visitor/vehicle/`, visitor: storage_base_url };
