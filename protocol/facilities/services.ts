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

// The societies that a worker or vendor works for.
export const WORKER_SERVICE_LIST_URL = post('service/all', { roles: ['worker', 'vendor'] });
