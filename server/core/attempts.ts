import type { Call } from './answer.ts';
import { table } from './database.ts';
import { types } from './records.ts';
import { fingerprint } from './secrets.ts';

/** What may be done only so often: trying passwords, having codes sent. People type secrets anywhere, so none is kept. */
table('attempts', { what: types.text, at: types.text }, 'what, at', 'at');

type At = Pick<Call, 'db' | 'now'>;

export function countAttempt({ db, now }: At, ...what: string[]) {
  db.run`delete from attempts where at < datetime(${now}, '-1 day')`;
  for (const one of what) db.insert('attempts', { what: fingerprint(one), at: now });
}

export const isOverLimit = ({ db, now }: At, what: string, max: number, minutes: number) =>
  db.one`
    select count(*) as count from attempts
    where what = ${fingerprint(what)} and at > datetime(${now}, ${`-${minutes} minutes`})`!.count >= max;
