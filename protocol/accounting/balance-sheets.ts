import { download, post } from '../endpoint.ts';

export const BALANCE_SHEET_LIST_URL = post('balancesheet/all', { roles: ['admin', 'user'], as: 'form' });
export const BALANCE_SHEET_SAVE_URL = post('balancesheet/save');
export const BALANCE_SHEET_DELETE_URL = post('balancesheet/delete');
export const BALANCE_SHEET_STATEMENT_LIST_URL = post('balancesheet/statements', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const DOWNLOAD_BALANCE_SHEET_URL = download(
  'download/balancesheet',
  ['token', 'month', 'year', 'balancesheet_id'],
  { roles: ['admin', 'user'] },
);
