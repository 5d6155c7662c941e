import { post, type ApiResponse, type Upload, type Versioned } from '../endpoint.ts';
import type { Register } from './staff.ts';

/** A guard's account. Its `id` is the membership's. */
export type GatekeeperAccount = Versioned & {
  id: number;
  first_name: string;
  last_name: string;
  country_code_1: string;
  contact: string;
  email: string;
  image: string;
  notes?: string;
  /** `inactiveGuard`, or any other value for an active one. */
  status: number;
  /** The id of the gate at which the guard stands, 0 for none. */
  gate_number?: number;
};
export const inactiveGuard = 0;

export const GATE_KEEPER_USER_LIST_URL = post<{}, Register<GatekeeperAccount>>('gatekeeper/user/all', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const GATE_KEEPER_USER_SAVE_URL = post<
  Partial<Omit<GatekeeperAccount, 'image'>> & { image?: Upload; action: string },
  ApiResponse
>('gatekeeper/user/save', { as: 'multipart' });
export const GATE_KEEPER_USER_DELETE_URL = post<{ id: number }, ApiResponse>('gatekeeper/user/delete', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const GATE_KEEPER_SETTINGS_GET_URL = post('gatekeeper/settings');
export const GATE_KEEPER_SETTINGS_SAVE_URL = post('gatekeeper/settings/save');
