import type { Demo } from '../scenarios/demo.ts';
import { addCredits, SmsCredits, SmsHistory } from './sms-records.ts';

export default function sms({ db, daysAgo, meadows }: Demo) {
  const { id: society_id } = meadows;
  db.insert(SmsCredits, { society_id, count: 1500, created_at: daysAgo(60).now });
  for (const [days, name, notes, count] of [
    [34, 'Message to All Wings', 'No power on Thursday from 10 am to 2 pm: the transformer is being serviced.', 97],
    [9, 'Message to Wing B', 'The left lift is out of order until this evening.', 62],
  ] as const)
    db.insert(SmsHistory, { society_id, name, notes, count, created_at: daysAgo(days).now });
  addCredits(daysAgo(1), meadows, 500);
}
