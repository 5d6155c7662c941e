import { post, type DataResponse } from '../endpoint.ts';

export type BillSettingsRecord = { bill_instruction?: string };

export const BILL_SETTINGS_URL = post<{}, DataResponse<BillSettingsRecord>>('bills/settings', { as: 'form' });
export const BILL_SETTINGS_SAVE_URL = post<BillSettingsRecord>('bills/settings/save');
