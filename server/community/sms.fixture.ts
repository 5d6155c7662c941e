import {
  SMS_MESSAGE_REQUIRED_INFO_URL,
  SMS_MESSAGE_SEND_URL,
  SMS_SETTINGS_GET_URL,
  SMS_SETTINGS_SAVE_URL,
  SMS_SUMMERY_URL,
} from '../../protocol/community/sms.ts';
import { access } from '../scenarios/access.ts';
import { fixture } from '../scenarios/fixtures.ts';
import { SmsCredits, SmsHistory, smsModules, SmsSwitches } from './sms-records.ts';

fixture('society', ({ db, now, society: { id: society_id }, tag }) => {
  db.insert(SmsCredits, { society_id, count: 1000, created_at: now });
  db.insert(SmsHistory, { society_id, name: tag, notes: tag, count: 1, created_at: now });
  db.insert(SmsSwitches, { society_id, module: smsModules.announcement.id });
});

access('admin', SMS_SUMMERY_URL, 168, { sample: () => ({ lists: true }) });
access('admin', SMS_SETTINGS_GET_URL, 168);
access('admin', SMS_SETTINGS_SAVE_URL, 168, { sample: () => ({ permission: { md1: 1 } }) });
access('admin', SMS_MESSAGE_REQUIRED_INFO_URL, 168);
access('admin', SMS_MESSAGE_SEND_URL, 168, { sample: ({ wing }) => ({ wing_id: wing.id, message: 'No water.' }) });
