import type { Call } from './answer.ts';
import { dailyJob } from './jobs.ts';
import { table, types } from './schema.ts';
import { fingerprint } from './secrets.ts';

/** What may be done only so often: trying passwords, having codes sent. People type secrets anywhere, so none is kept. */
export const Attempts = table('attempts', { what: types.text, at: types.text }, { indexes: ['what, at', 'at'] });

type At = Pick<Call, 'db' | 'now'>;

export function countAttempt({ db, now }: At, ...what: string[]) {
  for (const one of what) db.insert(Attempts, { what: fingerprint(one), at: now });
}

export const isOverLimit = ({ db, now }: At, what: string, max: number, minutes: number) =>
  db.value<number>`
    select count(*) from attempts
    where what = ${fingerprint(what)} and at > datetime(${now}, ${`-${minutes} minutes`})`! >= max;

dailyJob('forget old attempts', ({ transaction }) => {
  transaction(({ db, now }) => db.run`delete from attempts where at < datetime(${now}, '-1 day')`);
});
