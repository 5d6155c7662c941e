import { post, type ApiResponse, type DataResponse, type Versioned } from '../endpoint.ts';

export const smsLength = 160;
/** How many SMS a text takes. Each costs one credit for each recipient. */
export const smsParts = (text: string) => Math.ceil(text.length / smsLength);

export type SmsHistoryEntry = { id: number; name: string; created_at: string; notes: string; count: number };

type SmsSettings = Versioned & {
  module: { id: number; name: string }[];
  /** JSON text of the switches: "md" and a module's id to 1 or 0. */
  module_settings: string;
  name: string;
};
export type SmsSwitches = Record<string, number | string>;

/** `total` is the credits that one part of a message to this wing takes. The id 0 stands for all wings. */
type SmsWing = { id: number; name: string; total: number };
type Compose = { wing_id: number; text: string };

export const SMS_SUMMERY_URL = post<
  { lists?: boolean },
  DataResponse<{ remaining_credit: number; data?: SmsHistoryEntry[] }>
>('sms/summary');
export const SMS_SETTINGS_GET_URL = post<{}, DataResponse<SmsSettings>>('sms/settings');
export const SMS_SETTINGS_SAVE_URL = post<
  Versioned & { name: string; type?: number; permission: SmsSwitches },
  ApiResponse
>('sms/settings/save');
export const SMS_MESSAGE_REQUIRED_INFO_URL = post<Compose, ApiResponse & { wings: SmsWing[] }>(
  'sms/message/required/info',
);
export const SMS_MESSAGE_SEND_URL = post<Compose & { total: number; message?: string }, ApiResponse>(
  'sms/message/send',
);
export const STAFF_SMS_MESSAGE_SEND_URL = post<
  { id: number; total: number; total_sms_count: number; message?: string },
  ApiResponse
>('staff/send/message');
