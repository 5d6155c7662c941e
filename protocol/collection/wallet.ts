import { download, post } from '../endpoint.ts';

export const WALLET_URL = post('wallet/all', { roles: ['admin', 'user'], as: 'form' });
export const WALLET_MEMBER_ADVANCED_URL = post('wallet/member/advanced', { roles: ['admin', 'user'] });
export const WALLET_ADD_MONEY = post('wallet/add/money', { roles: ['admin', 'user'] });
export const WALLET_EDIT_VIEW_URL = post('wallet/edit/view');
export const WALLET_UPDATE_MONEY = post('wallet/update');
export const WALLET_DELETE_MONEY = post('wallet/delete/money');
export const WALLET_REFUND_MONEY_SAVE = post('wallet/refund/save');
export const MEMBER_WALLET_STATEMENT_LIST_URL = post('wallet/member/statement', {
  roles: ['admin', 'user'],
  as: 'form',
});
export const MEMBER_WALLET_STATEMENT_DOWNLOAD_URL = download(
  'wallet/member/statement/download',
  ['token', 'start_date', 'end_date', 'unit_id'],
  { roles: ['admin', 'user'] },
);
