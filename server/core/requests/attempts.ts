import { table, types } from '../database/schema.ts';
import { fingerprint } from '../secrets.ts';
import type { Call } from './answer.ts';
import { dailyJob } from './jobs.ts';

/** What may be done only so often. People type passwords into any field, so only fingerprints are stored. */
const Attempts = table('attempts', { counter: types.text, at: types.text }, { indexes: ['counter, at'] });

/** How many attempts are allowed within `minutes`, at most a day. What has no maximum is not counted. */
export type Limit = {
  name: string;
  minutes: number;
  /** Tight: stops a guesser without locking out the account's owner, who is elsewhere. */
  perAccountAndAddress?: number;
  /** Loose: only a guesser with many addresses gets there. */
  perAccount: number;
  /** Loose too, because a whole building may share one address. */
  perAddress?: number;
};

/** Work that no request has begun has no address. */
type Context = Pick<Call, 'db' | 'now'> & Partial<Pick<Call, 'address'>>;
/** A person's id, a mobile number, or whatever else the attempts aim at. */
type Account = string | number;

function countersOf({ address = '' }: Context, limit: Limit, account: Account) {
  const counter = (...parts: Account[]) => fingerprint(JSON.stringify([limit.name, ...parts]));
  return [
    { counter: counter('of', account, 'from', address), max: limit.perAccountAndAddress },
    { counter: counter('of', account), max: limit.perAccount },
    { counter: counter('from', address), max: limit.perAddress },
  ].filter(({ max }) => max !== undefined);
}

/** What a clock that was ahead has counted says nothing once it is right. */
export const isOverLimit = (call: Context, limit: Limit, account: Account) =>
  countersOf(call, limit, account).some(
    ({ counter, max }) =>
      call.db.value<number>`
        select count(*) from attempts
        where counter = ${counter} and at <= ${call.now}
          and at > datetime(${call.now}, ${`-${limit.minutes} minutes`})`! >= max!,
  );

/** One attempt, against each of these accounts. Return the Refusal that follows: a thrown one would undo the count. */
export function countAttempt(call: Context, limit: Limit, ...accounts: Account[]) {
  const counters = accounts.flatMap(account => countersOf(call, limit, account).map(({ counter }) => counter));
  for (const counter of new Set(counters)) call.db.insert(Attempts, { counter, at: call.now });
}

/** Forgets the attempts that this address has made against an account, once its owner has proved to be there. */
export function forgetAttempts(call: Context, limit: Limit, account: Account) {
  const [{ counter }] = countersOf(call, limit, account);
  call.db.run`delete from attempts where counter = ${counter}`;
}

dailyJob('forget old attempts', ({ transaction }) => {
  transaction(({ db, now }) => db.run`delete from attempts where at < datetime(${now}, '-1 day')`);
});
