import { post } from '../endpoint.ts';

export const NUMBER_DIRECTORY_LIST_URL = post('number-directory/all', {
  roles: ['admin', 'user', 'visitor'],
  as: 'form',
});
export const NUMBER_DIRECTORY_SAVE_URL = post('number-directory/save');
export const NUMBER_DIRECTORY_DELETE_URL = post('number-directory/delete', { as: 'form' });
export const BLOOD_GROUP_URL = post('bloodgroup/all', { roles: ['admin', 'user'], as: 'form' });
