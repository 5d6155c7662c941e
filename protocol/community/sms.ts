import { post } from '../endpoint.ts';

export const SMS_SUMMERY_URL = post('sms/summary');
export const SMS_SETTINGS_GET_URL = post('sms/settings');
export const SMS_SETTINGS_SAVE_URL = post('sms/settings/save');
export const SMS_MESSAGE_REQUIRED_INFO_URL = post('sms/message/required/info');
export const SMS_MESSAGE_SEND_URL = post('sms/message/send');
export const STAFF_SMS_MESSAGE_SEND_URL = post('staff/send/message');
