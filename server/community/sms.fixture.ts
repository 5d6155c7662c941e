import { fixture } from '../scenarios/fixtures.ts';
import { SmsCredits, SmsHistory, smsModules, SmsSwitches } from './sms-records.ts';

fixture('society', ({ db, now, society: { id: society_id }, tag }) => {
  db.insert(SmsCredits, { society_id, count: 1000, created_at: now });
  db.insert(SmsHistory, { society_id, name: tag, notes: tag, count: 1, created_at: now });
  db.insert(SmsSwitches, { society_id, module: smsModules.announcement.id });
});
