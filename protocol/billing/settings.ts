import { post, type DataResponse, type Versioned } from '../endpoint.ts';

export type BillSettingsRecord = Versioned & { bill_instruction?: string };

export const BILL_SETTINGS_URL = post<{}, DataResponse<BillSettingsRecord>>('bills/settings', { as: 'form' });
export const BILL_SETTINGS_SAVE_URL = post<BillSettingsRecord>('bills/settings/save');
