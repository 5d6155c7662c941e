import type { UnreadCount } from '../community/notifications.ts';
import { download, post, roles, type ApiResponse, type DataResponse } from '../endpoint.ts';

type Dashboard = {
  /** The number on the bell. */
  unread_count: number;
  /** For residents and staff: the unread counts by kind. */
  notification?: UnreadCount[];
  /** For the committee: the society's name and joining code. */
  apartment?: { name: string; code: string };
};
/** The response for a menu page. */
export type MenuResponse = ApiResponse & { notification?: UnreadCount[]; warning_storage_msg?: string };

export const DASHBOARD_URL = post<{ device?: string }, DataResponse<Dashboard>>('dashboard', { roles, as: 'form' });
export const DASHBOARD_SAVE_URL = post<{ gate_number?: number }>('dashboard/save', {
  roles: ['visitor', 'worker', 'vendor'],
});
export const INTERACTION_DASHBOARD_URL = post<{}, MenuResponse>('interaction/dashboard', {
  roles: ['user'],
  as: 'form',
});
export const MYBUILDING_DASHBOARD_URL = post<{}, MenuResponse>('mybuilding/dashboard', { roles: ['user'], as: 'form' });
export const SIDEBAR_MENU_URL = post('sidebar/menu', { roles: ['user'] });

/** The society's statistics. */
export type SocietyOverview = {
  registered_count: number;
  total_population: number;
  adult_total: number;
  child_total: number;
  vehicle: { name: string; total: number }[];
};
export const ADMIN_OVERVIEW_URL = post<{}, DataResponse<SocietyOverview>>('statistics/overview', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const DOWNLOAD_OVERVIEW_URL = download(
  'download/monthly/activity',
  ['token', 'month', 'year', 'balancesheet_id'],
  { roles: ['admin', 'user'] },
);
