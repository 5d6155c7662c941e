import { post } from '../endpoint.ts';

// Registering as a service provider.
export const USER_SERVICE_REQUIRED_INFO_URL = post('service/required/info', {
  roles: ['user'],
  by: 'person',
  as: 'form',
});
export const USER_SERVICE_REGISTER_SAVE_URL = post('service/register/save', {
  roles: ['user'],
  by: 'person',
  as: 'multipart',
});
