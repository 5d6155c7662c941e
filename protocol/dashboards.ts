import { download, post, roles } from './endpoint.ts';

export const DASHBOARD_URL = post('dashboard', { roles, as: 'form' });
export const DASHBOARD_SAVE_URL = post('dashboard/save', { roles: ['visitor', 'worker', 'vendor'] });
export const INTERACTION_DASHBOARD_URL = post('interaction/dashboard', { roles: ['user'], as: 'form' });
export const MYBUILDING_DASHBOARD_URL = post('mybuilding/dashboard', { roles: ['user'], as: 'form' });
export const SIDEBAR_MENU_URL = post('sidebar/menu', { roles: ['user'] });

// The society in numbers.
export const ADMIN_OVERVIEW_URL = post('statistics/overview', { roles: ['admin', 'user'], as: 'form' });
export const DOWNLOAD_OVERVIEW_URL = download(
  'download/monthly/activity',
  ['token', 'month', 'year', 'balancesheet_id'],
  { roles: ['admin', 'user'] },
);
