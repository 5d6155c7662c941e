import { post } from '../endpoint.ts';

// The person's own profile, and the profile that they have in a society.
export const PERSONAL_PROFILE_URL = post('user/personal/profile', { roles: ['user'], by: 'person' });
export const PERSONAL_PROFILE_SAVE_URL = post('user/personal/update', {
  roles: ['user'],
  by: 'person',
  as: 'multipart',
});
export const PROFILE_URL = post('user/profile', { roles: ['admin', 'user', 'worker', 'vendor'] });
export const PROFILE_SAVE_URL = post(
  { admin: 'user/update', user: 'user/update', worker: 'user/profile/save', vendor: 'user/profile/save' },
  { as: 'multipart' },
);
