import type { Database } from '../database/database.ts';
import type { Settings } from '../settings.ts';
import type { Message } from './outbox.ts';
import type { PushMessage } from './push.ts';

/** What any work inside a transaction has, be it for a request or for a daily job. */
export type Work = {
  db: Database;
  /** "2027-04-01 18:30:05" and "2027-04-01" in the server's time zone. */
  now: string;
  today: string;
  settings: Settings;
  /** A text or a mail. Like a push, it leaves only after the commit. */
  send: (message: Message) => void;
  /** A push message to every phone on which the person is logged in. */
  push: (person_id: number, data: PushMessage) => void;
};
