import { post } from '../endpoint.ts';

export const BILL_SETTINGS_URL = post('bills/settings', { as: 'form' });
export const BILL_SETTINGS_SAVE_URL = post('bills/settings/save');
