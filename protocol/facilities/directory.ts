import { post, type ListResponse, type Versioned } from '../endpoint.ts';

export type EmergencyNumber = Versioned & { id: number; name: string; number: string };

/** `blood_group` holds the names of the groups, joined by commas. */
export type BloodGroupEntry = {
  flat_number: string;
  first_name: string;
  last_name: string;
  blood_group: string;
  country_code_1?: string;
  contact: string;
};

/** Guards send no search. */
export type Search = { search?: string };

export const NUMBER_DIRECTORY_LIST_URL = post<Search, ListResponse<EmergencyNumber>>('number-directory/all', {
  roles: ['admin', 'user', 'visitor'],
  as: 'form',
});
export const NUMBER_DIRECTORY_SAVE_URL = post<Partial<EmergencyNumber>>('number-directory/save');
export const NUMBER_DIRECTORY_DELETE_URL = post<{ id: number }>('number-directory/delete', { as: 'form' });
export const BLOOD_GROUP_URL = post<Search, ListResponse<BloodGroupEntry>>('bloodgroup/all', {
  roles: ['admin', 'user'],
  as: 'form',
});
