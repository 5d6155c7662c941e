import { post } from '../endpoint.ts';

export const GATE_KEEPER_USER_LIST_URL = post('gatekeeper/user/all', { roles: ['admin', 'user'], as: 'form' });
export const GATE_KEEPER_USER_SAVE_URL = post('gatekeeper/user/save', { as: 'multipart' });
export const GATE_KEEPER_USER_DELETE_URL = post('gatekeeper/user/delete', { roles: ['admin', 'user'], as: 'form' });
export const GATE_KEEPER_SETTINGS_GET_URL = post('gatekeeper/settings');
export const GATE_KEEPER_SETTINGS_SAVE_URL = post('gatekeeper/settings/save');
