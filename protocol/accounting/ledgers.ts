import { post } from '../endpoint.ts';

export const LEDGER_ACCOUNT_LIST_URL = post('ledger/account/all');
export const LEDGER_ACCOUNT_DD_URL = post('ledger/account/dd');
export const LEDGER_ACCOUNT_SAVE_URL = post('ledger/account/save');
export const LEDGER_ACCOUNT_DELETE_URL = post('ledger/account/delete', { as: 'form' });
export const LEDGER_OPENING_BALANCE_LIST_URL = post('ledger/account/opening/balance/all');
export const SAVE_LEDGER_OPENING_BALANCE_LIST_URL = post('ledger/account/opening/balance/save');
