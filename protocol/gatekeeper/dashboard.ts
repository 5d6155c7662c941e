import type { UnreadCount } from '../community/notifications.ts';
import { post, type DataResponse } from '../endpoint.ts';
import type { GatekeeperAccount } from '../security/gatekeepers.ts';
import type { Gate } from '../security/gates.ts';

/** The address of `DASHBOARD_URL`, with what it answers to a guard. */
export const GUARD_DASHBOARD_URL = post<
  {},
  DataResponse<{ user?: GatekeeperAccount; gates?: Gate[]; unread_count: number; notification?: UnreadCount[] }>
>('dashboard', { roles: ['visitor'], as: 'form' });
